#include "results.h"

#include "keeve/schema.h"
#include "keeve/select.h"
#include "nodes_told_of.h"
#include "pimmet/command.h"
#include "selection.h"
#include "trindle/log.h"
#include "trindle/strings.h"
#include "wessel/missing_program.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <tuple>
#include <unordered_map>
#include <utility>

namespace gorv::analysis {

namespace {

using datastore::Row;
using datastore::Value;
using Rows = std::vector<Row>;

Rows select(const std::string& sql, const std::vector<Value>& values,
            const std::map<std::string, int>& columns = datastore::colmap) {
    Rows rows;
    if (!datastore::select_data(sql, values, rows, columns))
        throw log::AlreadyLogged();
    return rows;
}

time_t oldest_that_counts(const Config& config) {
    const std::string time = "(Unique_timestamp) FROM " + datastore::table_view;
    const Rows ends = select("SELECT (SELECT MIN" + time + "), (SELECT MAX" + time + ")", {},
                             {{"Timestamp", 0}, {"Unique_timestamp", 1}});
    time_t first = 0, last = 0;
    for (const Row& row : ends) {
        first = first == 0 ? row.timestamp : std::min(first, row.timestamp);
        last = std::max(last, row.unique_timestamp);
    }
    const time_t oldest = last - config.a_opts.data_age_threshold;
    if (first < oldest)
        log::ErrorLog(log::WARNING) << "Some stored results are too old to be analyzed";
    return oldest;
}

// Some providers' results since a time. A year of them has millions of rows, and each holds an
// output: what is said here of `stored` is answered from an index, by one look-up for each host and
// provider.
struct Query {
    Query(const std::set<std::string>& providers, time_t oldest) {
        std::string places;
        for (const std::string& provider : providers) {
            places += places.empty() ? "?" : ", ?";
            values.emplace_back(provider);
        }
        values.emplace_back(std::int64_t(oldest));
        stored = " FROM host CROSS JOIN " + view +
                 " stored WHERE stored.Hostname = host.name AND stored.Provider IN (" + places +
                 ") AND stored.Unique_timestamp >= ? ";
    }

    const std::string& view = datastore::table_view;
    std::string stored;
    std::vector<Value> values;
};

// What each provider, host and option set has stored last.
Rows read_last(const std::set<std::string>& providers, time_t oldest) {
    const Query query(providers, oldest);
    return select(datastore::with_hosts +
                      "SELECT v.* FROM (SELECT stored.Provider, stored.Hostname, stored.OptionID, "
                      "MAX(stored.Unique_timestamp) AS run" +
                      query.stored +
                      "GROUP BY stored.Provider, stored.Hostname, stored.OptionID) last "
                      "JOIN " +
                      query.view +
                      " v ON v.Provider = last.Provider AND v.Hostname = last.Hostname "
                      "AND v.Unique_timestamp = last.run AND v.OptionID = last.OptionID",
                  query.values);
}

// Calls the hosts of results as the node list does. A run across a thousand nodes has a million
// names, so each is looked up once.
class Names {
public:
    explicit Names(const NsCluster::Cluster& list) : list_(list) {}

    void set(Row& row) {
        set(row.hostname);
        if (row.node_names.size() < 2) // a node alone, as its launcher has called it
            row.node_names.clear();
        for (std::string& host : row.node_names)
            set(host);
        if (std::ranges::find(row.node_names, row.hostname) == row.node_names.end())
            row.node_names.push_back(row.hostname); // whoever has started the run
    }

private:
    void set(std::string& host) {
        const auto [name, is_new] = names_.try_emplace(host, host);
        if (const std::string known = is_new ? list_.name_of(host) : ""; !known.empty())
            name->second = known;
        host = name->second;
    }

    const NsCluster::Cluster& list_;
    std::unordered_map<std::string, std::string> names_;
};

// Takes it from the line "machine: x86_64", if there is one.
void read_architecture(const std::string& uname, std::string& architecture) {
    static const std::string label = "machine: ";
    const std::size_t found = uname.find(label);
    if (found == uname.npos)
        return;
    const std::size_t begin = found + label.size();
    architecture = uname.substr(begin, uname.find_first_of(" \t\r\n", begin) - begin);
}

void set_architectures(const Rows& rows, const Nodes& nodes) {
    std::unordered_map<std::string, Node*> by_name;
    for (const auto& node : nodes)
        by_name.emplace(node->name, node.get());
    std::set<std::string> known;
    for (const Row& row : rows)
        if (row.provider == "uname") {
            std::string& architecture = by_name.at(row.hostname)->architecture;
            read_architecture(row.stdout, architecture);
            known.insert(architecture);
        }
    known.erase("");
    // What isn't known of a node is no difference: it takes what all others have.
    if (known.size() == 1)
        for (const auto& node : nodes)
            node->architecture = *known.begin();
}

Result make_result(Row row, const provider_config& provider, const Selection& selection) {
    Result result;
    result.has_output = !row.stdout.empty();
    result.missing_program = missing_program(row);
    result.nodes = nodes_told_of(row, provider, result.missing_program.has_value());
    if (!provider.success_codes.contains(row.exit_status))
        result.failure = row.exit_status == util::cmd::TIMED_OUT
                             ? "it ran out of time"
                             : "exit status: " + std::to_string(row.exit_status);
    for (const std::string& subject : selection.subjects_of(row))
        result.collections.emplace_back(row.provider, row.OptionID, row.unique_timestamp, subject);
    result.row = std::move(row);
    return result;
}

// Where a tool is missing that only looks at a node, that one may have anything. Where it finds
// nothing on any node of that kind, there is nothing to be found. That another program is missing
// is an answer.
void find_missing_tools(std::vector<Result>& results, const NsCluster::Cluster& list) {
    static const std::set<std::string> tools = {"systemctl", "sysctl",       "lsmod",
                                                "modinfo",   "ldconfig",     "lspci",
                                                "tavish",    "tarnsmaquery", "tarnhfirev"};
    const auto subject_of = [&](const Result& result) {
        return std::pair(result.row.provider, kind_of(get_node(list.find(result.row.hostname))));
    };
    const auto lacks_tool = [&](const Result& result) {
        return result.missing_program && tools.contains(*result.missing_program);
    };
    std::set<decltype(subject_of(results.front()))> found;
    for (const Result& result : results)
        if (result.failure.empty() && !lacks_tool(result) &&
            (result.has_output || !result.row.stderr.empty()))
            found.insert(subject_of(result));
    for (Result& result : results)
        if (result.failure.empty() && lacks_tool(result) && found.contains(subject_of(result)))
            result.failure = "the tool " + *result.missing_program + " is missing";
}

// Where a node has left the list, the others of its collection may all be as slow as it was.
void leave_out_incomplete_collections(std::vector<Result>& results,
                                      const NsCluster::Cluster& list) {
    const auto is_gone = [&](const std::string& node) { return !is_valid(list.find(node)); };
    std::set<Result::Collection> incomplete;
    for (const Result& result : results)
        if (std::ranges::any_of(result.row.node_names, is_gone))
            incomplete.insert(result.collections.begin(), result.collections.end());
    std::erase_if(results, [&](const Result& result) {
        return std::ranges::any_of(result.collections, [&](const Result::Collection& collection) {
            return incomplete.contains(collection);
        });
    });
}

// Results of the same run have the same nodes, in any order. Two collections may begin in the same
// second.
void number_runs(std::vector<Result>& results) {
    std::map<std::tuple<std::string, std::string, time_t, std::size_t>, long> numbers;
    for (Result& result : results) {
        const Row& row = result.row;
        std::size_t nodes = 0;
        for (const std::string& name : row.node_names)
            nodes += std::hash<std::string>()(name);
        if (row.node_names.size() > 1)
            result.run = numbers
                             .try_emplace({row.provider, row.OptionID, row.unique_timestamp, nodes},
                                          numbers.size() + 1)
                             .first->second;
    }
}

} // namespace

std::vector<Result> read_results(const Config& config, const Nodes& nodes) {
    const ProviderConfigs& descriptions = config.common_opts.m_provider_configs;
    std::set<std::string> providers{"uname"}; // which tells a node's architecture
    for (const auto& [name, provider] : descriptions)
        providers.insert(name);
    Rows rows = read_last(providers, oldest_that_counts(config));

    const NsCluster::Cluster list({nodes.begin(), nodes.end()});
    Names names(list);
    for (Row& row : rows)
        names.set(row);
    const Selection selection(config, list, rows);
    std::erase_if(rows, [&](const Row& row) { return !selection.counts(row); });
    // Row ids count within one datastore only.
    std::ranges::sort(rows, {},
                      [](const Row& row) { return std::pair(row.unique_timestamp, row.row_id); });
    set_architectures(rows, nodes);

    std::vector<Result> results;
    for (Row& row : rows)
        if (const auto provider = descriptions.find(row.provider); provider != descriptions.end())
            results.push_back(make_result(std::move(row), *provider->second, selection));
    leave_out_incomplete_collections(results, list);
    clear_nodes_that_are_well(results);
    find_missing_tools(results, list);
    number_runs(results);
    return results;
}

} // namespace gorv::analysis
