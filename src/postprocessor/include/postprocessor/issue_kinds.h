// The kinds of issue, and the keys under which reports file and count issues by kind and
// band of severity.
#pragma once

#include "model/fwd.h"
#include "model/severity.h"

#include <cstdint>

namespace gorv::postprocessor {

// Signs are what rules observe. OBSERVATION stands for both kinds of them.
enum class Type : std::int32_t { DIAGNOSIS, DIAGNOSED_SIGN, UNDIAGNOSED_SIGN, OBSERVATION };

// The key of the issue counts: issues that fail the run, or the others.
BITMASK_TYPE count_key(bool fails, Type type);

// The key of a band's issues of one kind, or of their count in a definition.
BITMASK_TYPE band_key(const SeverityBand& band, Type type, int fail_level);

} // namespace gorv::postprocessor
