// The services of each node: provider "systemctl_status" (a list of units) to class
// SYSCTL_STATUS.
#include "common/plugin.h"
#include "trindle/strings.h"

#include <map>

namespace gorv::analyzer {

namespace {

// A line of the list of units.
struct SystemCtlData {
    std::string name, load, active, sub, description;
};

// The first four words and the rest of a line, with single blanks.
std::optional<SystemCtlData> split_unit_line(std::string_view line) {
    const auto words = str::split(str::stripws(std::string(line)), ' ', true);
    if (words.size() < 5)
        return std::nullopt;
    const std::vector<std::string> description(words.begin() + 4, words.end());
    return SystemCtlData{words[0], words[1], words[2], words[3],
                         str::vect_to_str(description, " ")};
}

bool is_header(const SystemCtlData& unit) {
    return unit.name == "UNIT" && unit.load == "LOAD" && unit.active == "ACTIVE" &&
           unit.sub == "SUB" && contains(unit.description, "DESCRIPTION");
}

// The explanations below the list.
bool is_legend(const SystemCtlData& unit) {
    static const std::string beginnings[] = {"UNIT", "LOAD", "SUB", "To", "ACTIVE", "Legend:"};
    return containers::in(beginnings, unit.name) || unit.sub == "listed";
}

void add_units(std::string_view output, std::vector<SystemCtlData>& units) {
    bool in_list = false;
    for (const std::string_view line : lines(output)) {
        const auto unit = split_unit_line(line);
        if (unit && is_header(*unit))
            in_list = true;
        else if (unit && in_list && !is_legend(*unit))
            units.push_back(*unit);
    }
}

} // namespace

class Wennet : public Plugin {
public:
    explicit Wennet(void* context) : Plugin(context, "wennet") {}

    bool parse() override {
        if (!cluster)
            return false;

        struct Services {
            const Node* node;
            const Row* last_row;
            std::vector<SystemCtlData> units;
        };
        std::map<std::string, Services> services_by_node;
        for (const Row& row : rows("systemctl_status"))
            if (const Node* node = find_node(row.hostname)) {
                Services& services = services_by_node[node->name];
                services.node = node;
                services.last_row = &row;
                add_units(row.stdout, services.units);
            }

        for (const auto& [name, services] : services_by_node) {
            const auto column = [&units = services.units](std::string SystemCtlData::*field) {
                return list(units,
                            [field](const SystemCtlData& unit) { return quoted(unit.*field); });
            };
            if (services.last_row->timestamp > 0)
                send("SYSCTL_STATUS", *services.last_row,
                     {{"subcluster", services.node->subcluster},
                      {"architecture", services.node->architecture},
                      {"role", list(services.node->roles)},
                      {"service-names", column(&SystemCtlData::name)},
                      {"load-statuses", column(&SystemCtlData::load)},
                      {"active-states", column(&SystemCtlData::active)},
                      {"sub-states", column(&SystemCtlData::sub)},
                      {"descriptions", column(&SystemCtlData::description)}});
        }
        return !rows("systemctl_status").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Wennet)
