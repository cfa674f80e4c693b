#include "node_facts.h"

#include "instance.h"
#include "pimmet/nodelist.h"
#include "run_times.h"
#include "stored_rows.h"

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

} // namespace

void make_node_facts(const Group& group, const FailedChecks& failed, const Config& config,
                     void* clips_env) {
    make_time_facts(clips_env, group);
    std::map<std::string, std::set<std::string>> printed, without_program; // providers, by node
    for (const auto& data : {group.rows, group.guest_rows})
        for (const auto& [provider, rows] : *data)
            for (const datastore::Row& row : rows) {
                const auto add_to = [&](auto& lists) {
                    if (is_pair(row, config)) // the other node starts runs of its own
                        lists[row.hostname].insert(provider);
                    else
                        for (const std::string& node : group.nodes_of(row))
                            lists[node].insert(provider);
                };
                if (!row.stdout.empty())
                    add_to(printed);
                if (lacks_program(row))
                    add_to(without_program);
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
