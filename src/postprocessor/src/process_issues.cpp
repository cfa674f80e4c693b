#include "messages.h"
#include "model/analysis_output.h"
#include "postprocessor/run_postprocessor.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <algorithm>
#include <compare>
#include <string>

namespace gorv::postprocessor {

namespace {

using findings_type = PostprocessorOptions::findings_type;

void translate(AnalysisOutput& finding) {
    finding.message = MessageTranslator::Translate(finding.id, finding.message_args);
    if (!finding.short_message_id.empty())
        finding.short_message =
            MessageTranslator::Translate(finding.short_message_id, finding.short_message_args);
    if (!finding.remedy_id.empty())
        finding.remedy = MessageTranslator::Translate(finding.remedy_id, finding.remedy_args);
}

std::string category(const AnalysisOutput& finding, const AnalyzeOptions& options) {
    const auto found = options.message_category_map.find(str::remove_sub_id(finding.id));
    return found == options.message_category_map.end() ? "FUNCTIONALITY" : found->second;
}

std::strong_ordering compare(const AnalysisOutput& a, const AnalysisOutput& b,
                             Sorting::FIELD field) {
    static const std::string none;
    const auto first_node = [](const AnalysisOutput& finding) -> const std::string& {
        return finding.nodes.empty() ? none : finding.nodes.front();
    };
    switch (field) {
    case Sorting::CONFIDENCE:
        return a.confidence <=> b.confidence;
    case Sorting::ID:
        return a.id <=> b.id;
    case Sorting::NODE:
        return first_node(a) <=> first_node(b);
    case Sorting::SEVERITY:
        return a.severity <=> b.severity;
    }
    return std::strong_ordering::equal;
}

// The id always counts, so that equal issues stand together.
std::vector<Sorting> sort_keys(const AnalyzeOptions& options) {
    std::vector<Sorting> keys = options.sorting;
    if (keys.empty())
        return {{false, Sorting::SEVERITY}, {true, Sorting::ID}, {true, Sorting::NODE}};
    if (std::ranges::find(keys, Sorting::ID, &Sorting::field) == keys.end())
        keys.emplace_back(true, Sorting::ID);
    return keys;
}

void sort(findings_type& findings, const std::vector<Sorting>& keys) {
    std::ranges::stable_sort(findings, [&](const auto& a, const auto& b) {
        for (const Sorting& key : keys)
            if (const auto order = compare(*a, *b, key.field); order != 0)
                return (order < 0) == key.ascending;
        return false;
    });
}

} // namespace

void process_issues(const std::shared_ptr<Config>& config) {
    const AnalyzeOptions& options = config->a_opts;
    PostprocessorOptions& post = config->post_opts;
    MessageTranslator::LoadCatalogs(*config->common_opts.fwd_attributes);

    for (auto& [name, messages] : post.final_reports)
        for (templates::Reports_msg& message : messages)
            message.msg = MessageTranslator::Translate(message.id, message.args);

    const std::vector<std::string>& shown = options.filter.nodes;
    for (const std::string& name : shown)
        if (std::ranges::find(post.nodes, name, &Node::name) == post.nodes.end())
            log::ErrorLog(log::ERROR)
                << "Node " << name << " wasn't tested, so nothing is known of it.";
    const std::vector<Sorting> keys = sort_keys(options);
    for (findings_type* findings : {&post.diagnoses, &post.diagnosed_signs, &post.undiagnosed_signs,
                                    &post.analysis_outputs}) {
        if (!shown.empty())
            std::erase_if(*findings, [&](const auto& finding) {
                return std::ranges::find_first_of(finding->nodes, shown) == finding->nodes.end();
            });
        for (const auto& finding : *findings) {
            translate(*finding);
            finding->category = category(*finding, options);
        }
        sort(*findings, keys);
    }
}

} // namespace gorv::postprocessor
