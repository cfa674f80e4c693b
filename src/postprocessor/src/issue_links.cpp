#include "issue_links.h"

#include "trindle/log.h"
#include "trindle/strings.h"

namespace gorv::postprocessor {

namespace {

// Links are made id by id and not issue by issue, as there can be thousands of issues of one id.
class IssueLinks {
public:
    explicit IssueLinks(const PostprocessorExtensionData& data) : data_(data) {
        for (const SeverityBand& band : severity_bands()) {
            for (const auto& sign : data.issues(band, Type::DIAGNOSED_SIGN))
                add_found(*sign);
            for (const auto& diagnosis : data.issues(band, Type::DIAGNOSIS)) {
                add_found(*diagnosis);
                for (const std::string& cause : data.causes(diagnosis->get_id()))
                    resting_on_[cause].insert(diagnosis->get_id());
            }
        }
    }

    void PopulateCollapsedOutput(CollapsedAnalysisOutput& issue) {
        const id_set& diagnoses = resting_on_[str::remove_sub_id(issue.get_id())];
        if (issue.type == Type::DIAGNOSED_SIGN) {
            issue.related[Type::DIAGNOSIS] = diagnoses;
        } else if (issue.type == Type::DIAGNOSIS) {
            issue.derived_diagnoses = diagnoses;
            for (const std::string& cause : data_.causes(issue.get_id()))
                for (const auto& [type, ids] : found_[cause])
                    issue.related[type].insert(ids.begin(), ids.end());
        }
    }

private:
    using id_set = std::set<std::string>; // with sub-ids

    void add_found(const CollapsedAnalysisOutput& issue) {
        found_[str::remove_sub_id(issue.get_id())][issue.type].insert(issue.get_id());
    }

    const PostprocessorExtensionData& data_;
    // By id without sub-id: the issues of this run, and the diagnoses that rest on them.
    std::map<std::string, std::map<Type, id_set>> found_;
    std::map<std::string, id_set> resting_on_;
};

// Names each unknown id once.
bool check_ids(const PostprocessorExtensionData& data) {
    std::set<std::string> unknown;
    for (const auto& [key, issues] : *data.collapsed_issues) {
        for (const auto& issue : issues) {
            const std::string& id = issue->get_id();
            const std::string usable_id = str::remove_sub_id(id);
            const bool diagnosis = issue->type == Type::DIAGNOSIS;
            if (data.mapped_signs->contains(usable_id) || // also of a diagnosis in a site's rules
                (diagnosis && data.mapped_diagnoses->contains(usable_id)) ||
                !unknown.insert(id).second)
                continue;
            if (diagnosis)
                log::tell("Error mapping diagnosis " + id + " to the signs that triggered it.");
            else
                log::tell("Error mapping observation" + id +
                          " to the rule/Framework Definition that triggered it.");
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
    std::set<std::string> paths, possible, known = {usable_id};
    std::vector<std::string> ids = {usable_id};
    for (std::size_t i = 0; i < ids.size(); ++i) {
        const std::string sign = ids[i];
        const auto diagnosis = mapped_diagnoses_->find(sign);
        if (diagnosis == mapped_diagnoses_->end()) {
            (i == 0 || diagnosed_signs_.contains(sign) ? paths : possible).merge(of_sign(sign));
            continue;
        }
        for (const std::string& cause : diagnosis->second) // which may be a diagnosis too
            if (known.insert(cause).second)
                ids.push_back(cause);
    }
    return paths.empty() ? possible : paths;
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
    IssueLinks links(data);
    for (const auto& [key, issues] : *data.collapsed_issues) {
        for (const auto& issue : issues) {
            issue->fwd_paths = sources.GetOutputFWD(issue->get_id());
            links.PopulateCollapsedOutput(*issue);
        }
    }
    return check_ids(data);
}

} // namespace gorv::postprocessor
