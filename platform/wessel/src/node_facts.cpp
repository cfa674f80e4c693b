#include "node_facts.h"

#include "instance.h"
#include "pimmet/nodelist.h"
#include "stored_rows.h"

#include <algorithm>
#include <initializer_list>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace gorv::analysis {

namespace {

template <class Texts>
DpMulti list(const Texts& texts) {
    DpMulti values;
    for (const std::string& text : texts)
        values.append(text);
    return values;
}

void make_fact(void* clips_env, const std::string& class_name,
               std::initializer_list<std::pair<std::string, DataPt>> values,
               const std::string& name = "") {
    SlotValues slots;
    for (const auto& [slot, value] : values)
        slots.emplace_back(slot, &value);
    make_instance(clips_env, class_name, slots, {}, name);
}

// Nodes that ran together are judged by what others told at the same time. Clocks of nodes differ:
// a new round of a provider begins where a node runs again with the same options, and with the next
// subcluster, for these run one after the other. The copy of a datastore tells of the same runs.
void make_time_facts(void* clips_env, const Group& group) {
    std::map<std::string, std::vector<const datastore::Row*>> runs; // by provider
    for (const auto& data : {group.rows, group.guest_rows})
        for (const auto& [provider, rows] : *data)
            for (const datastore::Row& row : rows)
                if (row.num_nodes > 1) // some of whose nodes may have newer results
                    runs[provider].push_back(&row);
    const auto moment_of = [](const datastore::Row* row) {
        return std::pair(row->unique_timestamp, row->row_id);
    };
    const auto subcluster_of = [&](const datastore::Row& row) {
        const auto found = group.run.find(row.hostname);
        return is_valid(found) ? get_node(found).subcluster : std::string();
    };
    std::map<std::string, long> databases; // a name becomes a part of CLIPS code, a path can't
    long round = 0;
    for (auto& [provider, rows] : runs) {
        std::ranges::sort(rows, {}, moment_of);
        std::set<std::pair<std::string, std::string>> busy; // nodes with their options
        const datastore::Row* last = nullptr;
        std::string subcluster;
        for (const datastore::Row* row : rows) {
            const auto has_run = [&](const std::string& node) {
                return busy.contains({node, row->OptionID});
            };
            const std::string previous = std::exchange(subcluster, subcluster_of(*row));
            if (!last || row->unique_timestamp != last->unique_timestamp ||
                subcluster != previous ||
                (row->row_id != last->row_id && std::ranges::any_of(row->node_names, has_run))) {
                busy.clear();
                ++round;
            }
            for (const std::string& node : row->node_names)
                busy.emplace(node, row->OptionID);
            last = row;
            const long number = databases.emplace(row->row_db, databases.size() + 1).first->second;
            make_fact(clips_env, "RUN_TIME",
                      {{"collection", row->unique_timestamp}, {"round", round}},
                      "run/" + std::to_string(number) + "/" + std::to_string(row->row_id));
        }
    }
    for (const auto& [path, number] : databases)
        make_fact(clips_env, "DATABASE", {{"path", path}, {"number", number}});
}

} // namespace

void make_node_facts(const Group& group, const FailedChecks& failed, const Config& config,
                     void* clips_env) {
    make_time_facts(clips_env, group);
    std::map<std::string, std::set<std::string>> printed, without_program; // providers, by node
    for (const auto& data : {group.rows, group.guest_rows})
        for (const auto& [provider, rows] : *data)
            for (const datastore::Row& row : rows) {
                if (!row.stdout.empty())
                    printed[row.hostname].insert(provider);
                if (!lacks_program(row))
                    continue;
                if (is_pair(row, config)) // the other node starts runs of its own
                    without_program[row.hostname].insert(provider);
                else
                    for (const std::string& node : group.nodes_of(row))
                        without_program[node].insert(provider);
            }
    const auto add = [&](const std::string& class_name, const auto& nodes) {
        for (const auto& node : nodes)
            // The name becomes a part of CLIPS code, and may be that of a stored result.
            if (node::Nodelist::hostname_valid(node->name))
                make_fact(clips_env, class_name,
                          {{"node_id", node->name},
                           {"alias", list(node->aliases)},
                           {"subcluster", node->subcluster},
                           {"architecture", node->architecture},
                           {"role", list(node->roles)},
                           {"providers", list(printed[node->name])},
                           {"without-program", list(without_program[node->name])},
                           {"unknown", list(failed.unknown_on(node->name))}},
                          node->name);
    };
    add("NODE", group.nodes);
    add("HOST", group.others);
    for (const datastore::Row* row : failed.rows())
        make_fact(clips_env, "FAILED_RUN",
                  {{"node_id", row->node_names.empty() ? list(std::vector{row->hostname})
                                                       : list(row->node_names)},
                   {"provider", row->provider},
                   {"option-id", row->OptionID},
                   {"exit-code", row->exit_status},
                   {"row-id", row->row_id},
                   {"row-db", row->row_db}});
}

} // namespace gorv::analysis
