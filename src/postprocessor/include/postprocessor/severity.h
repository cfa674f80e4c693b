// How issues are ranked: the bands of severity, the kinds of issue, and the keys
// under which reports file and count both.
#pragma once

#include "model/constants.h"
#include "model/fwd.h"

#include <cstdint>
#include <string>
#include <vector>

namespace gorv::postprocessor {

// Signs are what rules observe. OBSERVATION stands for both kinds of them.
enum class Type : std::int32_t { DIAGNOSIS, DIAGNOSED_SIGN, UNDIAGNOSED_SIGN, OBSERVATION };

struct SeverityBand {
    std::string name;
    int low;
    int high;
    Severity severity;

    bool contains(int value) const { return value >= low && value <= high; }
    // Whether the issues of the band fail a run with that level.
    bool fails(int fail_level) const { return high >= fail_level; }
};

// Critical, warning, informational.
const std::vector<SeverityBand>& severity_bands();
// The band that holds the value; null for one outside 0 to 100.
const SeverityBand* find_band(int value);

// The key of the issue counts: issues that fail the run, or the others.
BITMASK_TYPE count_key(bool fails, Type type);

// The key of a band's issues of one kind, or of their count in a definition.
BITMASK_TYPE band_key(const SeverityBand& band, Type type, int fail_level);

} // namespace gorv::postprocessor
