// How many nodes of the cluster have a role: classes ROLES-application, ROLES-control and
// ROLES-storage, a fact for every node in each. The site's configuration says how many
// there should be.
#include "common/plugin.h"

namespace gorv::analyzer {

class Roles : public Plugin {
public:
    explicit Roles(void* context) : Plugin(context, "roles", {"ROLE_COUNT"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const std::string role : {"application", "control", "storage"}) {
            int count = 0;
            for (const auto& node : *cluster)
                count += int(std::ranges::count(node->roles, role));
            for (const auto& node : *cluster)
                send_with_expected("ROLES-" + role, {{"row-id", 1}, // no row tells the roles
                                                     {"row-db", "gorv_default"},
                                                     {"node_id", node->name},
                                                     {"node-count-" + role, count}});
        }
        return true;
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Roles)
