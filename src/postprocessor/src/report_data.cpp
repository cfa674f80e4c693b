#include "collapser.h"
#include "issue_sources.h"
#include "postprocessor/utility_functions.h"
#include "trindle/strings.h"

#include <algorithm>
#include <iostream>
#include <tuple>

namespace gorv::postprocessor {

namespace {

template <class T>
std::shared_ptr<T> shared_copy(const T& value) {
    return std::make_shared<T>(value);
}

void copy_facts(const Config& config, PostprocessorExtensionData& data) {
    const CommonOptions& common = config.common_opts;
    const PostprocessorOptions& post = config.post_opts;

    data.passed = post.passed;
    if (post.severity != -1) {
        data.fail_level = post.severity;
        data.fail_level_given = true;
    }
    data.run_time = std::time(nullptr);
    data.nodefile = common.nodefile;
    data.node_group_path = common.node_group_path;
    if (!post.outputFile.empty())
        data.output_log = post.outputFile;
    data.cmdline = common.cmdline;
    data.databases = common.datastores;
    data.log_level = common.log_level;
    data.tables = post.tables;
    data.nodes = shared_copy(post.nodes);
    data.subclusters = shared_copy(common.subcluster_mapping);
    data.fwd_files = shared_copy(common.fwd_attributes->fwd_file_list);
    data.fwd_attributes = common.fwd_attributes;
    data.mapped_diagnoses = shared_copy(post.mapped_diagnoses);
    data.mapped_signs = shared_copy(post.mapped_signs);
    data.message_categories = post.message_categories;
    data.analysis_outputs = shared_copy(post.analysis_outputs);
    data.node_filter = shared_copy(config.a_opts.filter.nodes);
    data.default_subcluster_only = data.subclusters->size() == 1 &&
                                   data.subclusters->begin()->second->subcluster == DEFAULT_CLUSTER;

    data.reports = std::make_shared<PostprocessorExtensionData::report_map>();
    for (const auto& [name, messages] : post.final_reports) {
        auto& texts = (*data.reports)[name];
        for (const templates::Reports_msg& message : messages)
            texts[message.msg].insert(message.nodes.begin(), message.nodes.end());
    }
}

// Files the issues of one kind by band, and counts them.
void file_issues(const PostprocessorOptions::findings_type& findings, Type type,
                 PostprocessorExtensionData& data) {
    Collapser collapser;
    collapser.same_id = collapser.same_severity = collapser.same_message = true;
    collapser.skip_suppressed = true;

    for (const SeverityBand& band : severity_bands()) {
        PostprocessorOptions::findings_type in_band;
        std::ranges::copy_if(findings, std::back_inserter(in_band),
                             [&](const auto& finding) { return band.contains(finding->severity); });
        for (const auto& finding : in_band) {
            data.suppressed_count += finding->suppressed;
            if (!data.issue_nodes)
                data.issue_nodes = std::make_shared<std::set<std::string>>();
            data.issue_nodes->insert(finding->nodes.begin(), finding->nodes.end());
        }

        issue_list issues = collapser.Collapse(in_band);
        for (const auto& issue : issues)
            issue->type = type;
        const Type counted = type == Type::DIAGNOSIS ? type : Type::OBSERVATION;
        data.issue_counts[count_key(band.fails(data.fail_level), counted)] += int(issues.size());
        (*data.collapsed_issues)[band_key(band, type, data.fail_level)] = std::move(issues);
    }
}

void file_issues(const PostprocessorOptions& post, PostprocessorExtensionData& data) {
    for (bool fails : {false, true})
        for (Type type : {Type::DIAGNOSIS, Type::OBSERVATION})
            data.issue_counts[count_key(fails, type)] = 0;
    data.collapsed_issues = std::make_shared<PostprocessorExtensionData::issue_map>();
    file_issues(post.diagnoses, Type::DIAGNOSIS, data);
    file_issues(post.diagnosed_signs, Type::DIAGNOSED_SIGN, data);
    file_issues(post.undiagnosed_signs, Type::UNDIAGNOSED_SIGN, data);
}

// Tells every issue which definitions reported it and which issues it is linked to.
// False when the configuration doesn't know the id of one.
bool link_issues(const PostprocessorExtensionData& data) {
    const IssueSources sources(data);
    bool all_known = true;
    // By id without sub-id: the ids found in this run, and those that rest on it.
    std::map<std::string, std::map<Type, std::set<std::string>>> found;
    std::map<std::string, std::set<std::string>> resting_on;

    for (const auto& [key, issues] : *data.collapsed_issues) {
        for (const auto& issue : issues) {
            const std::string id = str::remove_sub_id(issue->get_id());
            issue->fwd_paths = sources.GetOutputFWD(id);
            if (issue->type != Type::UNDIAGNOSED_SIGN)
                found[id][issue->type].insert(issue->get_id());

            if (issue->type != Type::DIAGNOSIS) {
                if (!data.mapped_signs->contains(id)) {
                    std::cerr << "Error mapping observation" << issue->get_id()
                              << " to the rule/Framework Definition that triggered it.\n";
                    all_known = false;
                }
            } else if (const auto causes = data.mapped_diagnoses->find(id);
                       causes != data.mapped_diagnoses->end()) {
                for (const std::string& cause : causes->second)
                    resting_on[cause].insert(issue->get_id());
            } else {
                std::cerr << "Error mapping diagnosis " << issue->get_id()
                          << " to the signs that triggered it.\n";
                all_known = false;
            }
        }
    }

    for (const auto& [key, issues] : *data.collapsed_issues) {
        for (const auto& issue : issues) {
            const std::string id = str::remove_sub_id(issue->get_id());
            if (issue->type == Type::DIAGNOSED_SIGN)
                issue->related[Type::DIAGNOSIS] = resting_on[id];
            if (issue->type != Type::DIAGNOSIS || !data.mapped_diagnoses->contains(id))
                continue;
            issue->derived_diagnoses = resting_on[id];
            for (const std::string& cause : data.mapped_diagnoses->at(id))
                for (const auto& [type, ids] : found[cause])
                    issue->related[type].insert(ids.begin(), ids.end());
        }
    }
    return all_known;
}

// Gives every framework definition its result and its issue counts.
class DefinitionResults {
public:
    explicit DefinitionResults(const PostprocessorExtensionData& data) : data_(data) {
        for (const SeverityBand& band : severity_bands())
            for (Type type : {Type::DIAGNOSED_SIGN, Type::UNDIAGNOSED_SIGN})
                for (const auto& sign : data.issues(band, type))
                    for (const std::string& path : sign->fwd_paths)
                        own_[path].push_back(sign);
    }

    void PopulateFWD(Fwd& fwd) {
        fwd.issue_map.clear();
        std::set<std::string> observed;
        for (const auto& observation : FWDObservations(fwd)) {
            observed.insert(str::remove_sub_id(observation->get_id()));
            const int severity = observation->get_severity();
            if (severity >= data_.fail_level)
                fwd.pass = false;
            ++fwd.issue_map[band_key(*find_band(severity), Type::OBSERVATION, data_.fail_level)];
        }
        const auto rests_on_them = [&](const CollapsedAnalysisOutput& diagnosis) {
            const auto causes =
                data_.mapped_diagnoses->find(str::remove_sub_id(diagnosis.get_id()));
            return causes != data_.mapped_diagnoses->end() &&
                   std::ranges::find_first_of(causes->second, observed) != causes->second.end();
        };
        for (const SeverityBand& band : severity_bands())
            for (const auto& diagnosis : data_.issues(band, Type::DIAGNOSIS))
                if (rests_on_them(*diagnosis))
                    ++fwd.issue_map[band_key(band, Type::DIAGNOSIS, data_.fail_level)];
    }

private:
    // What its own rules and those of the definitions that it includes observed.
    const issue_list& FWDObservations(const Fwd& fwd) {
        const auto [found, is_new] = with_includes_.try_emplace(&fwd);
        issue_list& observations = found->second;
        if (!is_new)
            return observations;

        observations = own_[fwd.full_path];
        const auto content = [](const CollapsedAnalysisOutput& issue) {
            return std::tuple(issue.get_id(), issue.get_severity(), issue.get_message());
        };
        std::set<std::tuple<std::string, int, std::string>> known;
        for (const auto& observation : observations)
            known.insert(content(*observation));
        for (const auto& group : fwd.fwdNode->group_list)
            for (const auto& included : group)
                for (const auto& observation : FWDObservations(*included->fwd))
                    if (known.insert(content(*observation)).second)
                        observations.push_back(observation);
        return observations;
    }

    const PostprocessorExtensionData& data_;
    std::map<std::string, issue_list> own_; // by full path
    std::map<const Fwd*, issue_list> with_includes_;
};

} // namespace

int UtilityFunctions::fillOutputData(const Config& config, PostprocessorExtensionData& data) {
    copy_facts(config, data);
    file_issues(config.post_opts, data);
    const bool all_known = link_issues(data);
    DefinitionResults results(data);
    for (const auto& [name, fwd] : data.fwd_attributes->fwds)
        results.PopulateFWD(*fwd);
    return all_known ? 0 : 1;
}

} // namespace gorv::postprocessor
