#include "mpi/sapro_output.h"

#include "common/text.h"
#include "trindle/log.h"

#include <algorithm>
#include <map>

namespace gorv::analyzer::mpi {

namespace {

using log::ErrorLog;

// Where the titles of a table stand: three lines behind the name of the benchmark.
bool is_header(Lines lines, std::size_t i) {
    return i >= 3 && contains(lines[i], "#bytes") && contains(lines[i - 3], "Benchmarking");
}

// What two ranks of a group have reached.
struct Test {
    double latency = 0;
    double bandwidth = 0;
    double message_rate = 0;
};
using Groups = std::map<int, Test>; // by number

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

// Group, bytes, repetitions, microseconds and MB/s, from the smallest message on.
Groups read_pingpong_table(Lines lines) {
    Groups groups;
    for (const std::string_view line : lines) {
        const auto numbers = read_numbers(line, 5);
        const auto group = number<int>(line);
        if (numbers.empty() || !group)
            continue;
        const auto [entry, is_smallest] = groups.try_emplace(*group);
        if (is_smallest)
            entry->second.latency = numbers[3];
        else
            entry->second.bandwidth = numbers[4];
    }
    return groups;
}

// Bytes, repetitions, MB/s and messages/s. The first line is of empty messages.
Groups read_uniband_table(Lines lines) {
    Groups groups;
    bool has_begun = false;
    for (const std::string_view line : lines) {
        const auto numbers = read_numbers(line, 4);
        if (numbers.empty())
            continue;
        if (!has_begun)
            has_begun = true;
        else if (const auto [entry, is_smallest] = groups.try_emplace(0); is_smallest)
            entry->second.message_rate = numbers[3];
        else
            entry->second.bandwidth = numbers[2];
    }
    return groups;
}

// The ranks of each group, from lines "# Group 0: 0 1".
std::map<int, std::vector<int>> read_ranks(Lines lines) {
    std::map<int, std::vector<int>> groups;
    for (const std::string_view line : lines) {
        const auto fields = words(after(line, "Group").value_or(""));
        std::vector<int> numbers;
        for (const std::string_view field : fields)
            if (const auto value = number<int>(field))
                numbers.push_back(*value);
        if (!numbers.empty() && numbers.size() == fields.size())
            groups.emplace(numbers.front(), std::vector(numbers.begin() + 1, numbers.end()));
    }
    return groups;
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

// Gives the measured groups their hosts, which the lines in front of the table tell.
PairRun make_run(Lines lines, const Groups& groups) {
    PairRun run;
    run.fabric = parse_fabrics(lines);
    run.provider = parse_fabric_providers(lines, run.fabric);

    const auto hosts = parse_hosts(lines, {"MPI startup()", "Node name", "Pin cpu"});
    if (hosts.size() < 2) {
        ErrorLog(log::DEBUG) << "invalid number of hosts in the test: " << hosts.size()
                             << ", skipping data point";
        return run;
    }
    auto ranks_by_group = read_ranks(lines);
    if (ranks_by_group.empty())
        ranks_by_group[0] = {hosts[0].rank, hosts[1].rank};

    for (const auto& [group, measured] : groups) {
        const std::vector<int>& ranks = ranks_by_group[group];
        if (ranks.size() != 2) {
            ErrorLog(log::DEBUG) << "point-to-point test hosts != 2" << ranks.size();
            continue;
        }
        Pair pair{{}, measured.latency, measured.bandwidth, measured.message_rate};
        for (int i = 0; i < 2; ++i)
            if (const auto host = std::ranges::find(hosts, ranks[i], &Host::rank);
                host != hosts.end())
                pair.hosts[i] = host->name;
            else
                ErrorLog(log::DEBUG) << "could not find host in point-to-point test " << ranks[i];
        if (!pair.hosts[0].empty() && !pair.hosts[1].empty())
            run.pairs.push_back(pair);
    }
    return run;
}

} // namespace

std::vector<Cell> read_tables(Lines lines) {
    std::vector<Cell> cells;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        if (!is_header(lines, i))
            continue;
        const auto titles = words(lines[i]);
        while (++i < lines.size() && !lines[i].empty()) {
            const auto values = words(lines[i]);
            for (std::size_t k = 0; k < std::min(titles.size(), values.size()); ++k)
                cells.push_back({titles[k], values[k]});
        }
    }
    return cells;
}

PairRun read_pingpong(Lines lines) {
    std::size_t header = 0;
    while (header < lines.size() &&
           !(contains(lines[header], "Group") && contains(lines[header], "#bytes")))
        ++header;
    return make_run(lines.first(header), read_pingpong_table(lines.subspan(header)));
}

PairRun read_uniband(Lines lines) {
    std::size_t header = 0;
    while (header < lines.size() && !is_header(lines, header))
        ++header;
    return make_run(lines.first(header), read_uniband_table(lines.subspan(header)));
}

} // namespace gorv::analyzer::mpi
