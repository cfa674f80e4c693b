#include "postprocessor/severity.h"

#include <algorithm>

namespace gorv::postprocessor {

const std::vector<SeverityBand>& severity_bands() {
    static const std::vector<SeverityBand> bands = [] {
        std::vector<SeverityBand> result;
        for (const auto& [name, band] : util::SEVERITY_LEVELS)
            result.push_back({name, std::get<0>(band), std::get<1>(band), std::get<2>(band)});
        std::ranges::sort(result, std::greater(), &SeverityBand::low);
        return result;
    }();
    return bands;
}

const SeverityBand* find_band(int value) {
    for (const SeverityBand& band : severity_bands())
        if (band.contains(value))
            return &band;
    return nullptr;
}

BITMASK_TYPE count_key(bool fails, Type type) {
    return (fails ? 16 : 0) | static_cast<unsigned>(type);
}

BITMASK_TYPE band_key(const SeverityBand& band, Type type, int fail_level) {
    return count_key(band.fails(fail_level), type) | BITMASK_TYPE(unsigned(band.severity));
}

} // namespace gorv::postprocessor
