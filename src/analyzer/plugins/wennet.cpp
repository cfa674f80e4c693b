// The services of each node: provider "systemctl_status" (a list of units, then those that are
// started at boot) to class SYSCTL_STATUS.
#include "common/plugin.h"
#include "trindle/strings.h"

#include <algorithm>
#include <map>
#include <set>

namespace gorv::analyzer {

namespace {

// A line of the list of units.
struct SystemCtlData {
    std::string name, load, active, sub, description;

    // Between two attempts the manager calls a service that ends at once "activating auto-restart".
    bool has_failed() const {
        return active == "failed" || sub.starts_with("auto-restart") || load == "bad-setting" ||
               load == "error";
    }
    bool is_changing() const { return active.ends_with("ing"); } // activating, reloading ...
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

// A line "cron.service wanted" below the list.
void add_boot_unit(std::string_view line, std::map<std::string, std::string>& boot_units) {
    const auto fields = words(line);
    if (fields.size() == 2 &&
        (fields[1] == "wanted" || fields[1] == "skipped" || fields[1] == "restarting"))
        boot_units[std::string(fields[0])] = fields[1];
}

} // namespace

class Wennet : public Plugin {
public:
    explicit Wennet(void* context) : Plugin(context, "wennet") {}

    bool parse() override {
        if (!cluster)
            return false;

        std::map<std::string, Services> services_by_node;
        for (const Row& row : rows("systemctl_status"))
            if (const Node* node = find_node(row.hostname)) {
                Services& services = services_by_node[node->name];
                services.node = node;
                services.last_row = &row;
                add_units(row.stdout, services.units);
                for (const std::string_view line : lines(row.stdout))
                    add_boot_unit(line, services.boot_units);
                for (const auto& [unit, state] : services.boot_units)
                    add_wanted(unit);
            }

        for (const auto& [name, services] : services_by_node) {
            const auto column = [&units = services.units](std::string SystemCtlData::*field) {
                return list(units,
                            [field](const SystemCtlData& unit) { return quoted(unit.*field); });
            };
            const auto health = [&](auto& unit) { return health_of(unit, services); };
            const auto boot_state = [&](auto& unit) { return boot_state_of(unit, services); };
            if (services.last_row->timestamp > 0)
                send("SYSCTL_STATUS", *services.last_row,
                     {{"subcluster", services.node->subcluster},
                      {"architecture", services.node->architecture},
                      {"role", list(services.node->roles)},
                      {"service-names", column(&SystemCtlData::name)},
                      {"load-statuses", column(&SystemCtlData::load)},
                      {"active-states", column(&SystemCtlData::active)},
                      {"sub-states", column(&SystemCtlData::sub)},
                      {"descriptions", column(&SystemCtlData::description)},
                      {"health", list(services.units, health)},
                      {"boot-states", list(services.units, boot_state)}});
        }
        return !rows("systemctl_status").empty();
    }

private:
    struct Services {
        const Node* node;
        const Row* last_row;
        std::vector<SystemCtlData> units;
        std::map<std::string, std::string> boot_units; // with their state

        bool is_told(const SystemCtlData& unit, const char* state) const {
            const auto found = boot_units.find(unit.name);
            return found != boot_units.end() && found->second == state;
        }

        // A service may end while nobody needs it, where its socket starts it again.
        bool is_on_demand(const SystemCtlData& service) const {
            const std::string socket = service.name.substr(0, service.name.rfind('.')) + ".socket";
            return std::ranges::any_of(units, [&](const SystemCtlData& unit) {
                return unit.name == socket && unit.active == "active";
            });
        }
    };

    // A folder that is mounted on demand is wanted too.
    void add_wanted(const std::string& unit) {
        constexpr std::string_view on_demand = ".automount";
        wanted_.insert(unit);
        if (unit.ends_with(on_demand))
            wanted_.insert(unit.substr(0, unit.size() - on_demand.size()) + ".mount");
    }

    static const char* health_of(const SystemCtlData& unit, const Services& services) {
        return unit.has_failed() || services.is_told(unit, "restarting") ? "failed" : "ok";
    }

    // What nobody wants at boot comes and goes with its users. Older results don't tell it.
    const char* boot_state_of(const SystemCtlData& unit, const Services& services) const {
        if (!wanted_.empty() && !wanted_.contains(unit.name))
            return "unwanted";
        if (unit.active == "active" || unit.has_failed())
            return "active";
        return unit.is_changing() || services.is_told(unit, "skipped") ||
                       services.is_on_demand(unit)
                   ? "any"
                   : "inactive";
    }

    std::set<std::string> wanted_; // at boot, on some node
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Wennet)
