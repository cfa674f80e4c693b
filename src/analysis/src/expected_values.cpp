#include "expected_values.h"

#include "trindle/log.h"
#include "trindle/strings.h"
#include "wessel/clips.h"

#include <algorithm>
#include <cstdlib>
#include <set>

#include "clips_api.h"

namespace gorv::analysis {

namespace {

const std::string prefix = "expected-", without_condition = "default";

// Whether a slot has the value that the configuration writes: 2.5 may stand there as 2.50.
bool holds(const DataPt& slot, const std::string& value) {
    const double number = to_number(slot);
    return str::in_vect(to_texts(slot), value) ||
           (number != 0 && number == std::strtod(value.c_str(), nullptr));
}

bool is_number(const std::string& text) {
    const std::string number = str::stripws(text);
    char* end = nullptr;
    std::strtod(number.c_str(), &end);
    return !number.empty() && *end == '\0';
}

// Of "25 Gbit/s" a slot for numbers takes 25.
bool has_lost_text(const DataPt& slot, const std::string& value) {
    return (slot.tag == DataPt::Type::TYPE_LONG || slot.tag == DataPt::Type::TYPE_DOUBLE) &&
           !is_number(value);
}

} // namespace

void ExpectedValues::look_at_facts(void* clips_env, FailedChecks& failed) {
    std::set<std::string> mistakes;
    for (const auto& [class_name, solution] : expected_) {
        void* defclass = EnvFindDefclass(clips_env, class_name.c_str());
        if (!defclass) {
            mistakes.insert("there is no class " + class_name);
            continue;
        }
        const auto has = [&](const std::string& slot) {
            return EnvSlotExistP(clips_env, defclass, slot.c_str(), TRUE);
        };
        const auto facts = get_instances(clips_env, class_name);
        for (const auto& [slot, conditions] : solution.slots) {
            const std::string name = slot.substr(prefix.size());
            if (!has(slot)) {
                mistakes.insert("the class " + class_name + " takes no expected " + name);
                continue;
            }
            for (const auto& [condition, values] : conditions) {
                const bool is_general = condition == without_condition;
                if (!is_general && !has(condition)) {
                    mistakes.insert("the class " + class_name + " has no slot " + condition);
                    continue;
                }
                for (const auto& [wanted, value] : values) {
                    if (std::ranges::any_of(facts, [&](void* fact) {
                            return has_lost_text(read_slot(clips_env, fact, slot), value);
                        }))
                        mistakes.insert("the expected " + name + " is no number: " + value);
                    const auto takes_it = [&](void* fact) {
                        return holds(read_slot(clips_env, fact, slot), value) &&
                               (is_general ||
                                str::in_vect(to_texts(read_slot(clips_env, fact, condition)),
                                             wanted));
                    };
                    is_used_[class_name + ", " + name +
                             (is_general ? "" : " where " + condition + " is " + wanted)] |=
                        std::ranges::any_of(facts, takes_it);
                }
            }
        }
    }
    forget_errors(clips_env);
    for (const std::string& mistake : mistakes)
        failed.add_expected_values(mistake);
}

void ExpectedValues::log_unused() const {
    for (const auto& [value, is_used] : is_used_)
        if (!is_used)
            log::ErrorLog(log::ERROR) << "An expected value is judged on no node: " << value;
}

} // namespace gorv::analysis
