#include "node_facts.h"

#include "instance.h"
#include "pimmet/nodelist.h"

#include <map>
#include <set>
#include <string>

namespace gorv::analysis {

void make_node_facts(const Group& group, void* clips_env) {
    std::map<std::string, DpMulti> providers;
    for (const auto& [provider, rows] : *group.rows) {
        std::set<std::string> hosts;
        for (const datastore::Row& row : rows)
            if (!row.stdout.empty() && hosts.insert(row.hostname).second)
                providers[row.hostname].append(provider);
    }
    for (const auto& node : group.nodes) {
        // The name becomes a part of CLIPS code, and may be that of a stored result.
        if (!node::Nodelist::hostname_valid(node->name))
            continue;
        DpMulti roles;
        for (const std::string& role : node->roles)
            roles.append(role);
        const std::pair<std::string, DataPt> values[] = {{"node_id", node->name},
                                                         {"subcluster", node->subcluster},
                                                         {"architecture", node->architecture},
                                                         {"role", roles},
                                                         {"providers", providers[node->name]}};
        SlotValues slots;
        for (const auto& [slot, value] : values)
            slots.emplace_back(slot, &value);
        make_instance(clips_env, "NODE", slots, {}, node->name);
    }
}

} // namespace gorv::analysis
