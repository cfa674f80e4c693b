#include "collapser.h"
#include "definition_results.h"
#include "issue_links.h"
#include "postprocessor/utility_functions.h"
#include "trindle/strings.h"

#include <algorithm>
#include <ctime>
#include <iterator>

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
    data.configfile = common.configfile;
    data.nodefile = common.nodefile;
    data.node_group_path = common.node_group_path;
    if (!post.outputFile.empty())
        data.output_log = post.outputFile;
    data.cmdline = common.cmdline;
    data.databases = common.datastores;
    data.log_level = common.log_level;
    data.tables = post.tables;
    data.nodes = shared_copy(post.nodes);
    data.nodes_without_results = post.nodes_without_results;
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
}

// Files the issues of one kind that lie in the band, and counts them.
void severity_collapse(const PostprocessorOptions::findings_type& findings, Type type,
                       const SeverityBand& band, PostprocessorExtensionData& data) {
    PostprocessorOptions::findings_type in_band;
    std::ranges::copy_if(findings, std::back_inserter(in_band),
                         [&](const auto& finding) { return band.contains(finding->severity); });
    for (const auto& finding : in_band) {
        data.suppressed_count += finding->suppressed;
        if (!data.issue_nodes)
            data.issue_nodes = std::make_shared<std::set<std::string>>();
        data.issue_nodes->insert(finding->nodes.begin(), finding->nodes.end());
    }

    Collapser collapser;
    collapser.same_id = collapser.same_severity = collapser.same_message = true;
    collapser.skip_suppressed = true;
    issue_list issues = collapser.Collapse(in_band);
    for (const auto& issue : issues)
        issue->type = type;
    const Type counted = type == Type::DIAGNOSIS ? type : Type::OBSERVATION;
    data.issue_counts[count_key(band.fails(data.fail_level), counted)] += int(issues.size());
    (*data.collapsed_issues)[band_key(band, type, data.fail_level)] = std::move(issues);
}

// Makes issues of the findings, by band and kind.
void SortType(const PostprocessorOptions& post, PostprocessorExtensionData& data) {
    for (bool fails : {false, true})
        for (Type type : {Type::DIAGNOSIS, Type::OBSERVATION})
            data.issue_counts[count_key(fails, type)] = 0;
    data.collapsed_issues = std::make_shared<PostprocessorExtensionData::issue_map>();
    for (const SeverityBand& band : severity_bands()) {
        severity_collapse(post.diagnoses, Type::DIAGNOSIS, band, data);
        severity_collapse(post.diagnosed_signs, Type::DIAGNOSED_SIGN, band, data);
        severity_collapse(post.undiagnosed_signs, Type::UNDIAGNOSED_SIGN, band, data);
    }
}

} // namespace

int UtilityFunctions::fillOutputData(const Config& config, PostprocessorExtensionData& data) {
    copy_facts(config, data);
    SortType(config.post_opts, data);
    const bool all_known = link_issues(data);
    judge_definitions(data);
    return all_known ? 0 : 1;
}

std::string UtilityFunctions::get_usable_id(const std::string& id) {
    return str::remove_sub_id(id);
}

int UtilityFunctions::GetDigits(int value) {
    return value > 0 ? int(std::to_string(value).size()) : 0;
}

} // namespace gorv::postprocessor
