#include "postprocessor/extension.h"

#include <algorithm>
#include <iterator>

namespace gorv::postprocessor {

issue_list PostprocessorExtensionData::issues(const SeverityBand& band, Type type) const {
    if (type == Type::OBSERVATION) {
        issue_list signs = issues(band, Type::DIAGNOSED_SIGN);
        std::ranges::copy(issues(band, Type::UNDIAGNOSED_SIGN), std::back_inserter(signs));
        return signs;
    }
    if (!collapsed_issues)
        return {};
    const auto found = collapsed_issues->find(band_key(band, type, fail_level));
    return found == collapsed_issues->end() ? issue_list() : found->second;
}

int PostprocessorExtensionData::count_issues(bool fails) const {
    return issue_counts.at(count_key(fails, Type::DIAGNOSIS)) +
           issue_counts.at(count_key(fails, Type::OBSERVATION));
}

} // namespace gorv::postprocessor
