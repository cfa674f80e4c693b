#include "messages.h"
#include "model/analysis_output.h"
#include "postprocessor/issue_processor.h"
#include "trindle/strings.h"

#include <algorithm>
#include <compare>
#include <string>

namespace gorv::postprocessor {

namespace {

using findings_type = PostprocessorOptions::findings_type;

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

class Preparation {
public:
    explicit Preparation(const AnalyzeOptions& options)
        : filter_(options.filter), sorting_criteria_(sort_keys(options)),
          category_map_(options.message_category_map) {}

    void ProcessIssueVect(findings_type& findings) const {
        std::erase_if(findings, [&](const auto& finding) {
            return IssueProcessor::Exclude(*finding, filter_);
        });
        for (const auto& finding : findings) {
            PopulateMessages(*finding);
            PopulateCategory(*finding);
        }
        std::ranges::stable_sort(findings,
                                 [&](const auto& a, const auto& b) { return Compare(*a, *b); });
    }

private:
    static void PopulateMessages(AnalysisOutput& finding) {
        finding.message = MessageTranslator::Translate(finding.id, finding.message_args);
        if (!finding.short_message_id.empty())
            finding.short_message =
                MessageTranslator::Translate(finding.short_message_id, finding.short_message_args);
        if (!finding.remedy_id.empty())
            finding.remedy =
                MessageTranslator::TranslateRemedy(finding.remedy_id, finding.remedy_args);
    }

    void PopulateCategory(AnalysisOutput& finding) const {
        const auto found = category_map_.find(str::remove_sub_id(finding.id));
        finding.category = found == category_map_.end() ? "FUNCTIONALITY" : found->second;
    }

    // Whether a is reported before b.
    bool Compare(const AnalysisOutput& a, const AnalysisOutput& b) const {
        for (const Sorting& key : sorting_criteria_)
            if (const auto order = compare(a, b, key.field); order != 0)
                return (order < 0) == key.ascending;
        return false;
    }

    const Filter& filter_;
    const std::vector<Sorting> sorting_criteria_;
    const MessageCategoryMap& category_map_;
};

// Messages of a report that read the same share their nodes.
void PopulateReports(const PostprocessorOptions& post, PostprocessorExtensionData& data) {
    data.reports = std::make_shared<PostprocessorExtensionData::report_map>();
    for (const auto& [name, messages] : post.final_reports) {
        auto& texts = (*data.reports)[name];
        for (const templates::Reports_msg& message : messages)
            texts[message.msg].insert(message.nodes.begin(), message.nodes.end());
    }
}

} // namespace

bool IssueProcessor::Exclude(const AnalysisOutput& finding, const Filter& filter) {
    return !filter.nodes.empty() &&
           std::ranges::find_first_of(finding.nodes, filter.nodes) == finding.nodes.end();
}

void IssueProcessor::ProcessIssues(const std::shared_ptr<Config>& config) {
    PostprocessorOptions& post = config->post_opts;
    MessageTranslator::LoadCatalogs(*config->common_opts.fwd_attributes,
                                    config->layer_config.install_path);

    for (auto& [name, messages] : post.final_reports)
        for (templates::Reports_msg& message : messages)
            message.msg = MessageTranslator::Translate(message.id, message.args);

    const Preparation preparation(config->a_opts);
    for (findings_type* findings :
         {&post.diagnoses, &post.diagnosed_signs, &post.undiagnosed_signs, &post.analysis_outputs})
        preparation.ProcessIssueVect(*findings);
}

void IssueProcessor::ProcessIssues(const std::shared_ptr<Config>& config,
                                   PostprocessorExtensionData& data) {
    ProcessIssues(config);
    PopulateReports(config->post_opts, data);
}

} // namespace gorv::postprocessor
