#include "common/units.h"

#include <algorithm>
#include <set>
#include <unordered_map>
#include <unordered_set>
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

// What a node has of a service, a mount or a target.
struct Presence {
    // The active targets that it runs for, each with 1. A guess is worth less: no tie proves it.
    std::map<std::string_view, double> targets = {};
    bool is_missed = true; // where others run it
};

// A folder that is mounted on demand counts as mounted.
std::map<std::string, Presence> presences(const std::vector<Unit>& units) {
    std::unordered_set<std::string_view> active{"multi-user.target"}; // as the node answers
    for (const Unit& unit : units)
        if (unit.active == "active")
            active.insert(unit.name);
    const auto is_active = [&active](std::string_view name) { return active.contains(name); };
    // A target that was stopped counts too: local-fs.target stops with any mount that it requires.
    for (const Unit& unit : units)
        if (unit.name.ends_with(".target") &&
            std::ranges::any_of(words(unit.property("WantedBy")), is_active))
            active.insert(unit.name);

    std::map<std::string, Presence> found;
    for (const std::string_view name : active)
        found[std::string(name)].is_missed = !name.ends_with(".target");
    for (const Unit& unit : units) {
        std::string name(unit.name);
        if (name.ends_with(".automount"))
            name.erase(name.size() - 9, 4);
        if (!name.ends_with(".service") && !name.ends_with(".mount"))
            continue;
        Presence& here = found[name];
        if (unit.active == "active" && (unit.sub == "running" || !name.ends_with(".service"))) {
            here.is_missed = false;
            for (const auto property : {"WantedBy", "RequiredBy"})
                for (const std::string_view target : words(unit.property(property)))
                    if (target.ends_with(".target") && is_active(target) &&
                        unit.property("Type") != "squashfs") // the version of a package
                        here.targets[target] = 1;
            // Older results only list the units. Some come with a user or a device.
            if (unit.properties.empty() && !contains(name, "@") && !name.starts_with("run-user-"))
                here.targets["multi-user.target"] = 0.9;
        } else if (unit.has_job || unit.active.ends_with("ing") || // it is changing
                   health(unit) != std::string_view("ok"))         // which is told already
            here.is_missed = false;
        else if (unit.active != "active" && !is_masked(unit))
            // A socket, for example, starts it when it is needed, or the system itself leaves it
            // out, as a file system whose module isn't loaded.
            here.is_missed &=
                !std::ranges::any_of(words(unit.property("TriggeredBy")), is_active) &&
                (unit.property("UnitFileState") != "static" ||
                 unit.property("ConditionResult") == "yes");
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
        for (const auto& [target, weight] : here.targets)
            counts_[{name, std::string(target)}] += weight;
}

std::vector<std::string> AlikeNodes::missing(const std::vector<Unit>& units) const {
    std::set<std::string> missing;
    auto here = presences(units);
    for (const auto& [unit_and_target, count] : counts_)
        if (const auto& [unit, target] = unit_and_target; 2 * count >= nodes_ && !units.empty() &&
                                                          here[unit].is_missed &&
                                                          !here[target].is_missed)
            missing.insert(unit);
    return {missing.begin(), missing.end()};
}

} // namespace gorv::analyzer
