#include "issue_links.h"

#include "trindle/strings.h"

#include <iostream>

namespace gorv::postprocessor {

namespace {

// What a diagnosis rests on, without sub-ids; null for a sign or an unknown diagnosis.
const std::vector<std::string>* causes(const CollapsedAnalysisOutput& issue,
                                       const PostprocessorExtensionData& data) {
    if (issue.type != Type::DIAGNOSIS)
        return nullptr;
    const auto found = data.mapped_diagnoses->find(str::remove_sub_id(issue.get_id()));
    return found == data.mapped_diagnoses->end() ? nullptr : &found->second;
}

// Names each unknown id once.
bool check_ids(const PostprocessorExtensionData& data) {
    std::set<std::string> unknown;
    for (const auto& [key, issues] : *data.collapsed_issues) {
        for (const auto& issue : issues) {
            const std::string& id = issue->get_id();
            const bool diagnosis = issue->type == Type::DIAGNOSIS;
            const auto& known = diagnosis ? data.mapped_diagnoses : data.mapped_signs;
            if (known->contains(str::remove_sub_id(id)) || !unknown.insert(id).second)
                continue;
            if (diagnosis)
                std::cerr << "Error mapping diagnosis " << id
                          << " to the signs that triggered it.\n";
            else
                std::cerr << "Error mapping observation" << id
                          << " to the rule/Framework Definition that triggered it.\n";
        }
    }
    return unknown.empty();
}

} // namespace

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

bool link_issues(const PostprocessorExtensionData& data) {
    const IssueSources sources(data);
    // By id without sub-id: the full ids found in this run, and the diagnoses that rest
    // on it. Links are made of these, as there can be thousands of issues of one id.
    std::map<std::string, std::map<Type, std::set<std::string>>> found;
    std::map<std::string, std::set<std::string>> resting_on;
    issue_list linked;
    for (const auto& [key, issues] : *data.collapsed_issues) {
        for (const auto& issue : issues) {
            issue->fwd_paths = sources.GetOutputFWD(issue->get_id());
            if (issue->type == Type::UNDIAGNOSED_SIGN)
                continue;
            linked.push_back(issue);
            found[str::remove_sub_id(issue->get_id())][issue->type].insert(issue->get_id());
            if (const auto* ids = causes(*issue, data))
                for (const std::string& id : *ids)
                    resting_on[id].insert(issue->get_id());
        }
    }
    for (const auto& issue : linked) {
        const std::set<std::string>& diagnoses = resting_on[str::remove_sub_id(issue->get_id())];
        if (issue->type == Type::DIAGNOSIS)
            issue->derived_diagnoses = diagnoses;
        else
            issue->related[Type::DIAGNOSIS] = diagnoses;
        if (const auto* ids = causes(*issue, data))
            for (const std::string& id : *ids)
                for (const auto& [type, full_ids] : found[id])
                    issue->related[type].insert(full_ids.begin(), full_ids.end());
    }
    return check_ids(data);
}

} // namespace gorv::postprocessor
