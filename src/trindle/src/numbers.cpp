#include "trindle/numbers.h"

#include "trindle/log.h"
#include "trindle/strings.h"

#include <algorithm>
#include <climits>
#include <set>
#include <stdexcept>

namespace gorv::str {

std::string get_merged_ints(const std::vector<int>& values, bool& merged, int zeroes) {
    const std::set<int> sorted(values.begin(), values.end());
    const std::string padding(std::max(zeroes, 0), '0');
    merged = sorted.size() > 1;

    std::string text;
    for (auto value = sorted.begin(); value != sorted.end();) {
        const int first = *value;
        int last = first;
        while (++value != sorted.end() && *value - 1 == last)
            last = *value;
        text += (text.empty() ? "" : ",") + padding + std::to_string(first);
        if (last != first)
            text += "-" + padding + std::to_string(last);
    }
    return text;
}

std::vector<int> expand_ranges(const std::string& text) try {
    constexpr std::size_t most = 1'000'000;
    std::set<int> values;
    for (const std::string& piece : split(stripws(text), ',', true)) {
        std::size_t used = 0;
        const unsigned long first = std::stoul(piece, &used);
        unsigned long last = first;
        if (used < piece.size()) {
            const std::string rest = piece.substr(used + 1);
            if (piece[used] != '-')
                return {};
            last = std::stoul(rest, &used);
            if (used < rest.size())
                return {};
        }
        if (last < first || last > INT_MAX || last - first >= most - values.size())
            return {};
        for (unsigned long value = first; value <= last; ++value)
            values.insert(static_cast<int>(value));
    }
    return {values.begin(), values.end()};
} catch (const std::logic_error&) {
    return {};
}

unsigned int get_num_permutations_from_string(const std::string& text, unsigned int current,
                                              const std::string& place) {
    if (text == "all" || text == "ALL")
        return 0;
    try {
        if (const int count = std::stoi(text); count >= 0)
            return count;
    } catch (const std::logic_error&) {
    }
    log::ErrorLog(log::WARNING) << "Invalid value specified for number of nodelist permutations"
                                << " in " << place << ". Valid values are positive integers,"
                                << " they keyword 'all', or the number 0 to represent all";
    return current;
}

void convert_to_selection_helper(const std::string& text, double& value, unsigned long& used) {
    value = std::stod(text, &used);
}

void convert_to_selection_helper(const std::string& text, long double& value, unsigned long& used) {
    value = std::stold(text, &used);
}

void convert_to_selection_helper(const std::string& text, float& value, unsigned long& used) {
    value = std::stof(text, &used);
}

int compare_versions(const std::string& first, const std::string& second, bool& greater) {
    greater = false;
    const std::vector<std::string> left = split(first, '.'), right = split(second, '.');
    try {
        for (std::size_t i = 0; i < std::min(left.size(), right.size()); ++i) {
            const int a = std::stoi(left[i]), b = std::stoi(right[i]);
            if (a != b) {
                greater = a > b;
                break;
            }
        }
    } catch (const std::logic_error&) {
        log::ErrorLog(log::WARNING) << "Unable to parse version.";
    }
    return 1;
}

} // namespace gorv::str
