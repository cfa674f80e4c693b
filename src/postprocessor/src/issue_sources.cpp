#include "issue_sources.h"

#include "trindle/strings.h"

namespace gorv::postprocessor {

IssueSources::IssueSources(const PostprocessorExtensionData& data)
    : mapped_diagnoses_(data.mapped_diagnoses), mapped_signs_(data.mapped_signs) {
    for (const auto& [name, fwd] : data.fwd_attributes->fwds)
        for (const Rule& rule : fwd->rule_list)
            fwds_by_rule_[rule.name].insert(fwd->full_path);
    for (const SeverityBand& band : severity_bands())
        for (const auto& sign : data.issues(band, Type::DIAGNOSED_SIGN))
            diagnosed_signs_.insert(str::remove_sub_id(sign->get_id()));
}

std::set<std::string> IssueSources::GetOutputFWD(const std::string& id) const {
    const std::string usable_id = str::remove_sub_id(id);
    const auto diagnosis = mapped_diagnoses_->find(usable_id);
    if (diagnosis == mapped_diagnoses_->end())
        return of_sign(usable_id);
    std::set<std::string> paths;
    for (const std::string& cause : diagnosis->second)
        if (diagnosed_signs_.contains(cause))
            paths.merge(of_sign(cause));
    return paths;
}

std::set<std::string> IssueSources::of_sign(const std::string& id) const {
    std::set<std::string> paths;
    if (const auto rules = mapped_signs_->find(id); rules != mapped_signs_->end())
        for (const std::string& rule : rules->second)
            if (const auto fwds = fwds_by_rule_.find(rule); fwds != fwds_by_rule_.end())
                paths.insert(fwds->second.begin(), fwds->second.end());
    return paths;
}

} // namespace gorv::postprocessor
