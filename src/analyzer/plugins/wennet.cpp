// The services of each node: provider "systemctl_status" (a list of units, then those that are
// started at boot) to class SYSCTL_STATUS.
#include "common/plugin.h"
#include "trindle/hosts.h"
#include "trindle/strings.h"

#include <algorithm>
#include <map>
#include <set>

namespace gorv::analyzer {

namespace {

// A line of the list of units.
struct SystemCtlData {
    std::string name, load, active, sub, description;
    bool has_job = false; // it is about to start or to stop

    bool is_changing() const { return has_job || active.ends_with("ing"); } // activating ...
    bool is_repeated() const { return sub.starts_with("auto-restart"); }    // it waits for that
};

// The first four words and the rest of a line, with single blanks. Older managers mark some units.
std::optional<SystemCtlData> split_unit_line(std::string_view line) {
    auto words = str::split(str::stripws(std::string(line)), ' ', true);
    if (!words.empty() && words[0] == "*")
        words.erase(words.begin());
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

bool has_list(std::string_view output) {
    return std::ranges::any_of(lines(output), [](std::string_view line) {
        const auto unit = split_unit_line(line);
        return unit && is_header(*unit);
    });
}

// While a unit waits for a job, "start" or "stop" stands in a column before the descriptions.
void take_job(SystemCtlData& unit, std::string_view line, std::size_t job_column) {
    if (job_column >= line.size() || line[job_column] == ' ')
        return;
    unit.has_job = true;
    unit.description.erase(0, unit.description.find(' ') + 1);
}

void add_units(std::string_view output, std::vector<SystemCtlData>& units) {
    bool in_list = false;
    std::size_t job_column = 0;
    for (const std::string_view line : lines(output)) {
        auto unit = split_unit_line(line);
        if (unit && is_header(*unit)) {
            in_list = true;
            job_column = line.find(" JOB ") + 1; // 0 without one
        } else if (unit && in_list && !is_legend(*unit)) {
            if (job_column > 0)
                take_job(*unit, line, job_column);
            units.push_back(*unit);
        }
    }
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
                if (!row.stdout.empty() && !has_list(row.stdout))
                    add_unreadable(row);
                Services& services = services_by_node[node->name];
                services.node = node;
                services.peers = &peers_[{node->subcluster, node->architecture, node->roles}];
                services.last_row = &row;
                add_units(row.stdout, services.units);
                for (const std::string_view line : lines(row.stdout))
                    if (const auto fields = words(line); fields.size() == 2)
                        services.told.emplace(fields[0], fields[1]);
            }
        for (const auto& [name, services] : services_by_node) {
            Peers& peers = *services.peers;
            for (const auto& [unit, word] : services.told)
                if (word == "wanted")
                    peers.add_wanted(unit);
                else if (word == "needed")
                    peers.needed.insert(unit);
            for (const SystemCtlData& unit : services.units)
                if (unit.sub == "running") {
                    peers.running.insert(unit.name);
                    if (!services.is_told(unit, "young"))
                        peers.lasting.insert(unit.name);
                    if (const std::size_t at = unit.name.find('@');
                        at != unit.name.npos && services.runs(unit.name.substr(0, at) + ".service"))
                        peers.beside_plain.insert(unit.name);
                }
        }

        for (auto& [name, services] : services_by_node) {
            const auto list_too = [&units = services.units](const std::string& unit) {
                if (std::ranges::find(units, unit, &SystemCtlData::name) == units.end())
                    units.push_back({unit, "not-found", "inactive", "dead", ""});
            };
            for (const std::string& unit : services.peers->wanted) // what isn't known isn't listed
                if (is_replaced(unit, services))
                    list_too(unit);
            for (const std::string& unit : services.peers->needed)
                list_too(unit);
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
    // Units of the nodes of the same kind, which are compared. Another kind may need other ones.
    struct Peers {
        std::set<std::string> wanted;       // at boot, on some node
        std::set<std::string> needed;       // the same, but by another unit, which not all may have
        std::set<std::string> running;      // on some node
        std::set<std::string> lasting;      // those that have run there for long
        std::set<std::string> beside_plain; // instances that run there beside the plain unit

        // A folder that is mounted on demand is wanted too.
        void add_wanted(const std::string& unit) {
            constexpr std::string_view on_demand = ".automount";
            wanted.insert(unit);
            if (unit.ends_with(on_demand))
                wanted.insert(unit.substr(0, unit.size() - on_demand.size()) + ".mount");
        }
    };

    struct Services {
        const Node* node;
        Peers* peers;
        const Row* last_row;
        std::vector<SystemCtlData> units;
        std::set<std::pair<std::string, std::string>> told; // words of units, below the list

        bool is_told(const SystemCtlData& unit, const char* word) const {
            return told.contains({unit.name, word});
        }

        // A service may end while nobody needs it, where its socket starts it again.
        bool is_on_demand(const SystemCtlData& service) const {
            const std::string socket = service.name.substr(0, service.name.rfind('.')) + ".socket";
            return std::ranges::any_of(units, [&](const SystemCtlData& unit) {
                return unit.name == socket && unit.active == "active";
            });
        }

        bool runs(const std::string& name) const {
            return std::ranges::any_of(units, [&](const SystemCtlData& unit) {
                return unit.name == name && unit.sub == "running";
            });
        }
    };

    // Between two runs the manager calls a service "activating auto-restart", also one that ends
    // well and is repeated. Where nothing is told, it counts as one that fails. What is masked is
    // meant to be off.
    static const char* health_of(const SystemCtlData& unit, const Services& services) {
        if (unit.load == "masked" || services.is_told(unit, "masked"))
            return "ok";
        if (unit.load == "bad-setting" || unit.load == "error")
            return "unreadable";
        if (unit.active == "failed" || services.is_told(unit, "refused"))
            return "failed";
        if (services.is_told(unit, "restarting") || (services.told.empty() && unit.is_repeated()))
            return "restarting";
        return services.is_told(unit, "hanging") ? "hanging" : "ok";
    }

    // What nobody wants at boot comes and goes with its users, as user@1000.service does. Where
    // that isn't told, the name must do.
    static bool is_wanted(const SystemCtlData& unit, const Services& services) {
        const Peers& peers = *services.peers;
        return peers.wanted.empty()
                   ? !contains(unit.name, "@") && !unit.name.starts_with("run-user-")
                   : peers.wanted.contains(unit.name) || peers.needed.contains(unit.name);
    }

    static const char* boot_state_of(const SystemCtlData& unit, const Services& services) {
        if (!is_wanted(unit, services))
            return "unwanted";
        if (health_of(unit, services) != std::string_view("ok"))
            return "any"; // that has a finding of its own
        if (services.is_told(unit, "removed"))
            return "inactive";
        if (services.is_told(unit, "emptied") && services.peers->lasting.contains(unit.name) &&
            !is_of_many(unit.name))
            return "inactive";
        if (unit.active == "active" || unit.is_repeated())
            return is_named_after(unit.name, *services.node) ? "any" : "active";
        if (services.peers->needed.contains(unit.name) && !services.is_told(unit, "needed") &&
            !services.is_told(unit, "wanted"))
            return "any";
        if (unit.load == "masked") // its socket can't start it either
            return "inactive";
        return unit.is_changing() || is_done(unit, services) || services.is_on_demand(unit) ||
                       is_replaced(unit.name, services)
                   ? "any"
                   : "inactive";
    }

    // Scripts that start whatever a node wants: they run on while any of that does.
    static bool is_of_many(const std::string& unit) {
        return unit == "rc-local.service" || unit == "network.service";
    }

    // Such as tunnel@n1.service or scratch-n1.mount, which the others needn't have.
    static bool is_named_after(const std::string& unit, const Node& node) {
        const std::string host = node.name.substr(0, node.name.find('.'));
        return find_host(str::replace(unit, "\\x2d", "-"), host) != unit.npos;
    }

    // Versions of a package may run x@-.service, or x.service itself, but none runs both.
    static bool is_replaced(const std::string& instance, const Services& services) {
        const std::string plain = instance.substr(0, instance.find('@')) + ".service";
        return plain.size() < instance.size() && services.runs(plain) &&
               !services.peers->beside_plain.contains(instance);
    }

    // Conditions keep tasks from being done twice. A daemon that runs elsewhere lacks something
    // here. A task of minutes may be done here, but not yet elsewhere. A daemon that has ended
    // without an error looks the same, until others have run it for longer.
    static bool is_done(const SystemCtlData& unit, const Services& services) {
        return (services.is_told(unit, "skipped") &&
                !services.peers->running.contains(unit.name)) ||
               (services.is_told(unit, "ended") && !services.peers->lasting.contains(unit.name));
    }

    // By subcluster, architecture and roles.
    std::map<std::tuple<std::string, std::string, std::vector<std::string>>, Peers> peers_;
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Wennet)
