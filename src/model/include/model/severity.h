// The bands of severity. Findings have severities from 0 to 100.
#pragma once

#include "model/constants.h"

#include <algorithm>
#include <functional>
#include <string>
#include <tuple>
#include <vector>

namespace gorv::postprocessor {

struct SeverityBand {
    std::string name;
    int low;
    int high;
    Severity severity;

    bool contains(int value) const { return value >= low && value <= high; }
    // Whether the findings of the band fail a run with that level, all or none of them.
    bool fails(int fail_level) const { return high >= fail_level; }
};

// The level of a run that was given none: warnings.
inline constexpr int default_fail_level = 25;

// Critical, warning, informational.
inline const std::vector<SeverityBand>& severity_bands() {
    static const std::vector<SeverityBand> bands = [] {
        std::vector<SeverityBand> result;
        for (const auto& [name, band] : util::SEVERITY_LEVELS)
            result.push_back({name, std::get<0>(band), std::get<1>(band), std::get<2>(band)});
        std::ranges::sort(result, std::greater(), &SeverityBand::low);
        return result;
    }();
    return bands;
}

// The band that holds the value; null for one outside 0 to 100.
inline const SeverityBand* find_band(int value) {
    for (const SeverityBand& band : severity_bands())
        if (band.contains(value))
            return &band;
    return nullptr;
}

} // namespace gorv::postprocessor
