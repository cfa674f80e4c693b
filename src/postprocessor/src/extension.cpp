#include "postprocessor/extension.h"

#include "postprocessor/string_interface.h"
#include "trindle/strings.h"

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

const std::vector<std::string>&
PostprocessorExtensionData::causes(const std::string& diagnosis_id) const {
    static const std::vector<std::string> none;
    const auto found = mapped_diagnoses->find(str::remove_sub_id(diagnosis_id));
    return found == mapped_diagnoses->end() ? none : found->second;
}

std::string PostprocessorExtensionData::tests_run() const {
    std::vector<std::string> names;
    for (const auto& root : fwd_attributes->fwd_roots)
        names.push_back(StringInterface::get_short_name(root->fwd->name));
    return str::vect_to_str(names, ", ");
}

int PostprocessorExtension::run() {
    return 0;
}

} // namespace gorv::postprocessor
