#include "mpi/sapro_output.h"

#include "common/mpi_runtime.h"
#include "common/text.h"
#include "mpi/startup.h"
#include "trindle/log.h"
#include "wessel/missing_program.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <utility>

namespace gorv::analyzer::mpi {

namespace {

using log::ErrorLog;

// Where the titles of a table stand: three lines behind the name of the benchmark.
bool is_header(Lines lines, std::size_t i) {
    return i >= 3 && contains(lines[i], "#bytes") && contains(lines[i - 3], "Benchmarking");
}

std::vector<std::shared_ptr<SaproBenchmarkData>> read_tables(Lines lines) {
    std::vector<std::shared_ptr<SaproBenchmarkData>> table_lines;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        if (!is_header(lines, i))
            continue;
        const auto titles = words(lines[i]);
        while (++i < lines.size() && !lines[i].empty()) {
            const auto values = words(lines[i]);
            const std::size_t count = std::min(titles.size(), values.size());
            SaproBenchmarkData& line =
                *table_lines.emplace_back(std::make_shared<SaproBenchmarkData>());
            line.header.assign(titles.begin(), titles.begin() + count);
            line.values.assign(values.begin(), values.begin() + count);
        }
    }
    return table_lines;
}

// The first numbers of a table's line; empty for any other line.
std::vector<double> read_numbers(std::string_view line, std::size_t count) {
    const auto fields = words(line);
    std::vector<double> numbers;
    if (fields.size() < count || fields[0].find_first_of("0123456789") != 0)
        return numbers;
    for (std::size_t i = 0; i < count; ++i)
        if (const auto value = number<double>(fields[i]))
            numbers.push_back(*value);
        else
            return {};
    return numbers;
}

// Of a size or a count, which a table may hold beyond any reason.
std::int32_t whole(double value) {
    return std::int32_t(std::clamp<double>(value, INT32_MIN, INT32_MAX));
}

// The lines of a table, from the smallest message on. Those of PINGPONG hold group, bytes,
// repetitions, microseconds and MB/s; those of UNIBAND bytes, repetitions, MB/s and messages/s,
// and its first one is of empty messages.
void parse_tests(Lines lines, Data& run, TestTypes type) {
    const bool is_pingpong = type == PINGPONG;
    bool has_begun = is_pingpong;
    std::map<std::int32_t, Test> tests; // by group
    for (const std::string_view line : lines) {
        const auto n = read_numbers(line, is_pingpong ? 5 : 4);
        const auto group = is_pingpong ? number<std::int32_t>(line) : 0;
        if (n.empty() || !group || !std::exchange(has_begun, true))
            continue;
        if (const auto test = tests.find(*group); test != tests.end())
            test->second.bandwidth = n[is_pingpong ? 4 : 2];
        else if (is_pingpong)
            tests[*group] = {
                .group = *group, .bytes = whole(n[1]), .repetitions = whole(n[2]), .latency = n[3]};
        else
            tests[*group] = {
                .bytes = whole(n[0]), .repetitions = whole(n[1]), .message_rate = n[3]};
    }
    for (const auto& [group, test] : tests)
        run.tests.push_back(test);
}

// Adds the group of a line "# Group 0: 0 1"; any other line adds none.
void parse_group(std::string_view line, Data& run) {
    const auto fields = words(after(line, "Group").value_or(""));
    std::vector<std::int32_t> numbers;
    for (const std::string_view field : fields)
        if (const auto value = number<std::int32_t>(field))
            numbers.push_back(*value);
    if (!numbers.empty() && numbers.size() == fields.size())
        run.groups.push_back({numbers.front(), {numbers.begin() + 1, numbers.end()}});
}

std::string parse_fabrics(Lines lines) {
    for (const std::string_view line : lines)
        if (contains(line, "data transfer mode"))
            if (const std::string fabric = get_fabric(line); !fabric.empty())
                return fabric;
    return "";
}

// What serves the fabric; "auto" only when nothing else is named.
std::string parse_fabric_providers(Lines lines, std::string& fabric) {
    std::string provider;
    for (const std::string_view line : lines)
        if (const std::string named = get_provider(line, fabric); !named.empty()) {
            provider = named;
            if (named != "auto")
                break;
        }
    return provider;
}

// The line with the titles of a table of pairs; the end when there is none.
std::size_t find_header(Lines lines, TestTypes type) {
    for (std::size_t i = 0; i < lines.size(); ++i)
        if (type == PINGPONG ? contains(lines[i], "Group") && contains(lines[i], "#bytes")
                             : is_header(lines, i))
            return i;
    return lines.size();
}

} // namespace

SaproData parse_sapro_benchmark_run_info(const datastore::Row& row, const Node& node) {
    std::string error = missing_runtime(row);
    if (error.empty() && analysis::missing_program(row))
        error = analysis::NOT_FOUND;
    const char* const status = !error.empty() ? "ERROR" : row.exit_status == 0 ? "PASS" : "FAIL";
    return {.node = std::make_shared<NodeData>(row, node, error),
            .base = std::make_shared<SaproBaseData>(SaproBaseData{"", status}),
            .benchmarks = read_tables(lines(row.stdout))};
}

std::set<std::string> hosts_of_run(const datastore::Row& row) {
    if (!row.node_names.empty() && std::cmp_less(row.node_names.size(), row.num_nodes))
        return {row.node_names.begin(), row.node_names.end()};
    std::set<std::string> hosts;
    for (const Host& host :
         parse_hosts(lines(row.stdout), {"MPI startup(): Rank", "Pid", "Node name", "Pin cpu"}))
        hosts.insert(host.name);
    if (hosts.empty())
        hosts.insert(row.node_names.begin(), row.node_names.end());
    return hosts;
}

Data read_pairs(const datastore::Row& row, TestTypes type) {
    Data run;
    run.timestamp = row.timestamp;
    run.hostname = row.hostname;
    run.option_id = row.OptionID;
    run.row_id = row.row_id;
    run.row_db = row.row_db;

    // All but the figures stands in front of the table.
    const auto output = lines(row.stdout);
    const Lines front = Lines(output).first(find_header(output, type));
    run.fabric = parse_fabrics(front);
    run.provider = parse_fabric_providers(front, run.fabric);
    run.hosts = parse_hosts(front, {"MPI startup()", "Node name", "Pin cpu"});
    if (run.hosts.size() < 2) {
        ErrorLog(log::DEBUG) << "invalid number of hosts in the test: " << run.hosts.size()
                             << ", skipping data point";
        return run;
    }
    for (const std::string_view line : front)
        parse_group(line, run);
    if (run.groups.empty())
        run.groups.push_back({0, {run.hosts[0].rank, run.hosts[1].rank}});
    parse_tests(Lines(output).subspan(front.size()), run, type);
    return run;
}

std::vector<Pair> pairs_of(const Data& run) {
    // Of what is named twice the first counts.
    std::map<std::int32_t, std::vector<std::int32_t>> ranks_by_group;
    for (const Group& group : run.groups)
        ranks_by_group.emplace(group.id, group.ranks);
    std::map<std::int32_t, std::string> host_by_rank;
    for (const Host& host : run.hosts)
        host_by_rank.emplace(host.rank, host.name);

    std::vector<Pair> pairs;
    for (const Test& test : run.tests) {
        const std::vector<std::int32_t>& ranks = ranks_by_group[test.group];
        if (ranks.size() != 2) {
            ErrorLog(log::DEBUG) << "point-to-point test hosts != 2" << ranks.size();
            continue;
        }
        for (const std::int32_t rank : ranks)
            if (!host_by_rank.contains(rank))
                ErrorLog(log::DEBUG) << "could not find host in point-to-point test " << rank;
        if (host_by_rank.contains(ranks[0]) && host_by_rank.contains(ranks[1]))
            pairs.push_back({&run, &test, {host_by_rank[ranks[0]], host_by_rank[ranks[1]]}});
    }
    return pairs;
}

} // namespace gorv::analyzer::mpi
