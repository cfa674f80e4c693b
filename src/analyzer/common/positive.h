// For plug-ins that let only measured values through to the rules.
#pragma once

#include "trindle/log.h"
#include "trindle/numbers.h"

#include <cmath>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

namespace gorv::analyzer {

// Whether the whole text is a positive number that the type holds.
template <class Number>
bool is_positive(const std::string& text) try {
    Number value = 0;
    unsigned long used = 0;
    str::convert_to_selection_helper(text, value, used);
    return used == text.size() && std::isfinite(value) && value > 0;
} catch (const std::logic_error&) {
    return false;
}

// The same of all values of a slot, if it is among these. The first other one leaves a
// warning.
template <class Number>
bool are_positive(const std::string& slot,
                  const std::map<std::string, std::vector<std::string>>& values) {
    const auto found = values.find(slot);
    if (found == values.end())
        return true;
    for (const std::string& text : found->second)
        if (!is_positive<Number>(text)) {
            log::ErrorLog(log::WARNING) << "Invalid value for " << slot << " " << text;
            return false;
        }
    return true;
}

} // namespace gorv::analyzer
