#include "postprocessor/issue_kinds.h"

namespace gorv::postprocessor {

BITMASK_TYPE count_key(bool fails, Type type) {
    return (fails ? 16 : 0) | static_cast<unsigned>(type);
}

BITMASK_TYPE band_key(const SeverityBand& band, Type type, int fail_level) {
    return count_key(band.fails(fail_level), type) | BITMASK_TYPE(unsigned(band.severity));
}

} // namespace gorv::postprocessor
