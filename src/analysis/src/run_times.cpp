#include "run_times.h"

#include "instance.h"
#include "wessel/clips.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace gorv::analysis {

namespace {

using datastore::Row;
using Rows = std::vector<const Row*>;

// The newest results of runs across nodes, by provider, in the order of time.
std::map<std::string, Rows> find_runs(const Group& group) {
    std::map<std::string, Rows> runs;
    for (const auto& data : {group.rows, group.guest_rows})
        for (const auto& [provider, rows] : *data)
            for (const Row& row : rows)
                if (row.num_nodes > 1) // some of whose nodes may have newer results
                    runs[provider].push_back(&row);
    for (auto& [provider, rows] : runs)
        std::ranges::sort(
            rows, {}, [](const Row* row) { return std::pair(row->unique_timestamp, row->row_id); });
    return runs;
}

// Those that nodes have told together have the same number, and later ones a higher one. Two runs
// may begin in the same second. Their nodes stand in another order in each result.
std::map<const Row*, long> number_runs(const Rows& rows, long& last) {
    std::map<std::pair<time_t, std::size_t>, long> numbers;
    std::map<const Row*, long> found;
    for (const Row* row : rows) {
        std::size_t nodes = 0;
        for (const std::string& name : row->node_names)
            nodes += std::hash<std::string>()(name);
        const auto [run, is_new] = numbers.try_emplace({row->unique_timestamp, nodes}, last + 1);
        last += is_new;
        found[row] = run->second;
    }
    return found;
}

// Clocks of nodes differ: a new round of a provider begins where a node runs again with the same
// options, and with the next subcluster, for these may run one after the other.
std::map<const Row*, long> number_rounds(const Rows& rows, const Group& group, long& last) {
    const auto subcluster_of = [&](const Row& row) {
        const auto found = group.run.find(row.hostname);
        return is_valid(found) ? get_node(found).subcluster : std::string();
    };
    std::map<const Row*, long> rounds;
    std::set<std::pair<std::string, std::string>> busy; // nodes with their options
    std::set<std::string> subclusters;
    const Row* previous = nullptr;
    for (const Row* row : rows) {
        const auto has_run = [&](const std::string& node) {
            return busy.contains({node, row->OptionID});
        };
        if (previous && row->unique_timestamp != previous->unique_timestamp)
            subclusters.clear();
        if (subclusters.insert(subcluster_of(*row)).second ||
            (row->row_id != previous->row_id && std::ranges::any_of(row->node_names, has_run))) {
            busy.clear();
            ++last;
        }
        for (const std::string& node : row->node_names)
            busy.emplace(node, row->OptionID);
        rounds[row] = last;
        previous = row;
    }
    return rounds;
}

// When MPI was last checked on each node alone, which is done beside its run across nodes.
std::map<std::string, time_t> find_mpi_checks(const Group& group) {
    std::map<std::string, time_t> checks;
    for (const auto& data : {group.rows, group.guest_rows})
        if (const auto rows = data->find("quarrant"); rows != data->end())
            for (const Row& row : rows->second)
                checks[row.hostname] = std::max(checks[row.hostname], row.unique_timestamp);
    return checks;
}

// Whether a node of the run has a newer result without the others, or is gone.
bool has_changed(const Row& row, const Group& group,
                 const std::map<std::string, time_t>& mpi_checks) {
    const auto is_checked_since = [&](const std::string& node) {
        const auto check = mpi_checks.find(node);
        return row.provider == "pennick" && check != mpi_checks.end() &&
               check->second > row.unique_timestamp;
    };
    return std::cmp_less(row.node_names.size(), row.num_nodes) ||
           std::ranges::any_of(row.node_names, [&](const std::string& node) {
               return !is_valid(group.run.find(node)) || is_checked_since(node);
           });
}

} // namespace

void make_time_facts(void* clips_env, const Group& group) {
    const auto mpi_checks = find_mpi_checks(group);
    std::map<std::string, long> databases; // a name becomes a part of CLIPS code, a path can't
    long last_run = 0, last_round = 0;
    for (const auto& [provider, rows] : find_runs(group)) {
        const auto runs = number_runs(rows, last_run);
        const auto rounds = number_rounds(rows, group, last_round);
        for (const Row* row : rows) {
            const long number = databases.emplace(row->row_db, databases.size() + 1).first->second;
            make_fact(clips_env, "RUN_TIME",
                      {{"collection", row->unique_timestamp},
                       {"run", runs.at(row)},
                       {"round", rounds.at(row)},
                       {"has-changed", bool_to_str(has_changed(*row, group, mpi_checks))}},
                      "run/" + std::to_string(number) + "/" + std::to_string(row->row_id));
        }
    }
    for (const auto& [path, number] : databases)
        make_fact(clips_env, "DATABASE", {{"path", path}, {"number", number}});
}

} // namespace gorv::analysis
