// The services of each node: provider "systemctl_status" to class SYSCTL_STATUS.
#include "common/plugin.h"
#include "common/units.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <utility>

namespace gorv::analyzer {

class Wennet : public Plugin {
public:
    explicit Wennet(void* context) : Plugin(context, "wennet", {"SYSCTL_STATUS"}) {}

    bool parse() override {
        if (!cluster)
            return false;

        std::map<std::string, Services> services_by_node;
        for (const Row& row : rows("systemctl_status"))
            if (const Node* node = find_node(row.hostname)) {
                auto units = read_units(row.stdout);
                if (!units && !row.stdout.empty())
                    add_unreadable(row);
                Services& services = services_by_node[node->name];
                services.node = node;
                services.last_row = &row;
                if (units)
                    std::ranges::move(*units, std::back_inserter(services.units));
            }

        std::map<decltype(kind_of(Node())), AlikeNodes> alike;
        for (const auto& [name, services] : services_by_node)
            alike[kind_of(*services.node)].add(services.units);
        for (const auto& [name, services] : services_by_node)
            if (services.last_row->timestamp > 0)
                send_units(services, alike[kind_of(*services.node)].missing(services.units));
        return !rows("systemctl_status").empty();
    }

private:
    struct Services {
        const Node* node = nullptr;
        const Row* last_row = nullptr;
        std::vector<Unit> units = {};
    };

    void send_units(const Services& services, const std::vector<std::string>& missing) {
        const auto column = [&services](auto Unit::*field) {
            return list(services.units, [field](const Unit& unit) { return quoted(unit.*field); });
        };
        send("SYSCTL_STATUS", *services.last_row,
             {{"subcluster", services.node->subcluster},
              {"architecture", services.node->architecture},
              {"role", list(services.node->roles)},
              {"service-names", column(&Unit::name)},
              {"load-statuses", column(&Unit::load)},
              {"active-states", column(&Unit::active)},
              {"sub-states", column(&Unit::sub)},
              {"descriptions", column(&Unit::description)},
              {"health", list(services.units, health)},
              {"missing", list(missing, quoted)}});
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Wennet)
