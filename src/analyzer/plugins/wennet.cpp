// The services of each node: provider "systemctl_status" (a list of units) to class
// SYSCTL_STATUS.
#include "common/plugin.h"
#include "trindle/strings.h"

#include <array>
#include <map>

namespace gorv::analyzer {

namespace {

// Name, load state, active state, sub-state and description.
using Unit = std::array<std::string, 5>;

// The first four words and the rest of a line, with single blanks.
std::optional<Unit> read_unit(std::string_view line) {
    const auto words = str::split(str::stripws(std::string(line)), ' ', true);
    if (words.size() < 5)
        return std::nullopt;
    const std::vector<std::string> description(words.begin() + 4, words.end());
    return Unit{words[0], words[1], words[2], words[3], str::vect_to_str(description, " ")};
}

bool is_header(const Unit& unit) {
    return unit[0] == "UNIT" && unit[1] == "LOAD" && unit[2] == "ACTIVE" && unit[3] == "SUB" &&
           contains(unit[4], "DESCRIPTION");
}

// The explanations below the list.
bool is_legend(const Unit& unit) {
    static const std::string beginnings[] = {"UNIT", "LOAD", "SUB", "To", "ACTIVE", "Legend:"};
    return containers::in(beginnings, unit[0]) || unit[3] == "listed";
}

void add_units(std::string_view output, std::vector<Unit>& units) {
    bool in_list = false;
    for (const std::string_view line : lines(output)) {
        const auto unit = read_unit(line);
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
            std::vector<Unit> units;
        };
        std::map<std::string, Services> services_by_node;
        for (const Row& row : rows("systemctl_status"))
            if (const Node* node = node_of(row)) {
                Services& services = services_by_node[node->name];
                services.node = node;
                services.last_row = &row;
                add_units(row.stdout, services.units);
            }

        for (const auto& [name, services] : services_by_node) {
            const auto column = [&units = services.units](std::size_t field) {
                return list(units, [field](const Unit& unit) { return quoted(unit[field]); });
            };
            if (services.last_row->timestamp > 0)
                send("SYSCTL_STATUS", *services.last_row,
                     {{"subcluster", services.node->subcluster},
                      {"architecture", services.node->architecture},
                      {"role", list(services.node->roles)},
                      {"service-names", column(0)},
                      {"load-statuses", column(1)},
                      {"active-states", column(2)},
                      {"sub-states", column(3)},
                      {"descriptions", column(4)}});
        }
        return !rows("systemctl_status").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Wennet)
