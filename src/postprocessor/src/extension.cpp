#include "postprocessor/extension.h"

namespace gorv::postprocessor {

const issue_list& PostprocessorExtensionData::issues(const SeverityBand& band, Type type) const {
    static const issue_list none;
    if (!collapsed_issues)
        return none;
    const auto found = collapsed_issues->find(band_key(band, type, fail_level));
    return found == collapsed_issues->end() ? none : found->second;
}

} // namespace gorv::postprocessor
