#include "common/units.h"

#include <algorithm>
#include <set>
#include <unordered_map>
#include <utility>

namespace gorv::analyzer {

namespace {

double seconds(std::string_view microseconds) {
    return number<double>(microseconds).value_or(0) / 1e6;
}

bool is_header(const std::vector<std::string_view>& words) {
    return words[0] == "UNIT" && words[1] == "LOAD" && words[2] == "ACTIVE" && words[3] == "SUB" &&
           contains(words.back(), "DESCRIPTION");
}

// Below the list the properties of each unit stand together, and before them the time.
void add_properties(std::string_view output, std::vector<Unit>& units) {
    std::unordered_map<std::string_view, Unit*> by_name;
    for (Unit& unit : units)
        by_name.emplace(unit.name, &unit);
    Unit shown;
    const auto end_unit = [&] {
        if (const auto unit = by_name.find(shown.property("Id")); unit != by_name.end()) {
            unit->second->properties = std::move(shown.properties);
            unit->second->boot = shown.boot;
            unit->second->now = shown.now;
        } else if (const auto now = number<double>(shown.property("Uptime"))) {
            shown.boot = seconds(shown.property("UserspaceTimestampMonotonic"));
            shown.now = *now;
        }
        shown.properties.clear();
    };
    for (const std::string_view line : lines(output))
        if (line.empty())
            end_unit();
        else if (const auto property = assignment(line))
            shown.properties.push_back(*property);
    end_unit();
}

// What is masked is meant to be off. Its other names can't be loaded.
bool is_masked(const Unit& unit) {
    return unit.load == "masked" || unit.property("UnitFileState").starts_with("masked");
}

bool waits_to_restart(const Unit& unit) {
    return unit.sub.starts_with("auto-restart");
}

// A login prompt ends with each login. What is always started anew, but a minute later at the
// earliest, is a task that is repeated.
bool is_meant_to_end(const Unit& unit) {
    const std::string_view restart = unit.property("Restart"), pause = unit.property("RestartUSec");
    const bool is_short = pause == "0" || pause.substr(0, pause.find(' ')).ends_with("s"); // or ms
    return !unit.property("UtmpIdentifier").empty() ||
           (!is_short && (restart == "always" || restart == "on-success"));
}

// Some start a few times at boot until what they need is there, and then stay.
bool has_settled(const Unit& unit, double restarts) {
    const double start = seconds(unit.property("ActiveEnterTimestampMonotonic"));
    const double age = unit.now - start, usual_age = (start - unit.boot) / restarts;
    return unit.active == "active" && (age > 180 || age > 2 * usual_age);
}

bool ends_again_and_again(const Unit& unit) {
    if (waits_to_restart(unit) && unit.property("Result") != "success")
        return true;
    const double restarts = number<double>(unit.property("NRestarts")).value_or(0);
    return restarts > 2 && (unit.active == "active" || unit.active == "activating") &&
           !has_settled(unit, restarts) && !is_meant_to_end(unit);
}

// A task counts as starting until it is done, which others wait for only where boot starts it.
bool hangs(const Unit& unit) {
    if (!unit.active.ends_with("activating") || waits_to_restart(unit))
        return false;
    const bool is_task = unit.active == "activating" && unit.property("Type") == "oneshot";
    if (is_task && unit.property("UnitFileState") != "enabled")
        return false;
    const double since = seconds(unit.property("StateChangeTimestampMonotonic"));
    return unit.now - since > (is_task ? 600 : 90);
}

bool is_running(const Unit& unit) {
    return unit.active == "active" && (unit.sub == "running" || !unit.name.ends_with(".service"));
}

using Targets = std::set<std::string_view>;

bool is_for(const Targets& targets, const Unit& unit) {
    const auto names_one = [&](const char* property) {
        return std::ranges::any_of(words(unit.property(property)),
                                   [&](std::string_view name) { return targets.contains(name); });
    };
    return names_one("WantedBy") || names_one("RequiredBy");
}

// The active ones, and those that they want: local-fs.target stops with each mount that it
// requires.
Targets boot_targets(const std::vector<Unit>& units) {
    Targets active, all;
    for (const Unit& unit : units)
        if (unit.name.ends_with(".target") && unit.active == "active")
            active.insert(unit.name);
    for (const Unit& unit : units)
        if (unit.name.ends_with(".target") && is_for(active, unit))
            all.insert(unit.name);
    all.merge(active);
    return all;
}

bool is_for_boot(const Unit& unit, const Targets& targets) {
    if (unit.properties.empty()) // what runs counts, but not what comes with a user or a device
        return !contains(unit.name, "@") && !unit.name.starts_with("run-user-");
    // An image is the version of a package, which nodes refresh in turn.
    return is_for(targets, unit) && unit.property("Type") != "squashfs";
}

// A socket, for example, starts it when it is needed. And units of the system itself are left out
// where their condition isn't met, as a file system whose module isn't loaded.
bool may_be_off(const Unit& unit, const std::vector<Unit>& units) {
    const auto triggers = words(unit.property("TriggeredBy"));
    return !is_masked(unit) && ((unit.property("UnitFileState") == "static" &&
                                 unit.property("ConditionResult") != "yes") ||
                                std::ranges::any_of(units, [&](const Unit& other) {
                                    return other.active == "active" &&
                                           containers::in(triggers, other.name);
                                }));
}

// What a node has of a service or a mount. The last: it needn't run, or has a fault that is told
// already.
struct Presence {
    bool runs_for_boot = false, is_running = false, may_rest = false;
};

// A folder that is mounted on demand counts as mounted.
std::map<std::string, Presence> presences(const std::vector<Unit>& units) {
    const Targets targets = boot_targets(units);
    std::map<std::string, Presence> found;
    for (const Unit& unit : units) {
        const std::string_view type = unit.name.substr(unit.name.rfind('.'));
        if (type != ".service" && type != ".mount" && type != ".automount")
            continue;
        const std::string_view stem = unit.name.substr(0, unit.name.size() - type.size());
        Presence& here = found[std::string(stem) + (type == ".service" ? ".service" : ".mount")];
        here.runs_for_boot |= is_running(unit) && is_for_boot(unit, targets);
        here.is_running |= is_running(unit);
        here.may_rest |= unit.has_job || unit.active.ends_with("ing") || // it is changing
                         health(unit) != std::string_view("ok") ||
                         (unit.active != "active" && may_be_off(unit, units));
    }
    return found;
}

} // namespace

std::string_view Unit::property(std::string_view name) const {
    const auto found = std::ranges::find(properties, name, &Assignment::name);
    return found == properties.end() ? std::string_view() : found->value;
}

std::optional<std::vector<Unit>> read_units(std::string_view output) {
    std::optional<std::vector<Unit>> units;
    std::size_t job_column = 0; // 0 without one
    for (const std::string_view line : lines(output)) {
        auto columns = words(line);
        if (!columns.empty() && columns[0] == "*") // older managers mark some units
            columns.erase(columns.begin());
        if (columns.size() < 5)
            continue;
        if (is_header(columns)) {
            units.emplace();
            job_column = line.find(" JOB ") + 1;
        } else if (units && contains(columns[0], ".") && !contains(columns[0], "=")) {
            Unit& unit =
                units->emplace_back(Unit{columns[0], columns[1], columns[2], columns[3], {}});
            // While a unit waits for a job, "start" or "stop" stands before its description.
            unit.has_job = job_column > 0 && job_column < line.size() && line[job_column] != ' ';
            for (std::size_t i = unit.has_job ? 5 : 4; i < columns.size(); ++i)
                unit.description.append(unit.description.empty() ? "" : " ").append(columns[i]);
        }
    }
    if (units)
        add_properties(output, *units);
    return units;
}

const char* health(const Unit& unit) {
    if (is_masked(unit))
        return "ok";
    if (unit.load == "bad-setting" || unit.load == "error")
        return "unreadable";
    if (unit.active == "failed")
        return "failed";
    if (ends_again_and_again(unit))
        return "restarting";
    return hangs(unit) ? "hanging" : "ok";
}

void AlikeNodes::add(const std::vector<Unit>& units) {
    nodes_ += !units.empty();
    for (const auto& [name, here] : presences(units))
        counts_[name] += here.runs_for_boot;
}

std::vector<std::string> AlikeNodes::missing(const std::vector<Unit>& units) const {
    std::vector<std::string> missing;
    auto here = presences(units);
    for (const auto& [name, count] : counts_)
        if (2 * count >= nodes_ && !units.empty() && !here[name].is_running && !here[name].may_rest)
            missing.push_back(name);
    return missing;
}

} // namespace gorv::analyzer
