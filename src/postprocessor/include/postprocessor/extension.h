// What a report extension is, and what it gets to write its report from.
#pragma once

#include "model/config.h"
#include "postprocessor/collapsed_issue.h"
#include "postprocessor/report_files.h"
#include "trindle/non_deep_copyable.h"

#include <ctime>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace gorv::postprocessor {

// The facts of one run. Copies share what stands behind the pointers. The engine
// sets all of them before any extension is made.
struct PostprocessorExtensionData {
    using issue_map = std::map<BITMASK_TYPE, issue_list, CompareBitset>;
    using report_map = std::map<std::string, std::map<std::string, std::set<std::string>>>;
    using names_type = PostprocessorOptions::names_type;

    // The issues of one band and kind, in report order. OBSERVATION gives the signs that
    // a diagnosis rests on, then the others.
    issue_list issues(const SeverityBand& band, Type type) const;
    // How many issues fail the run, or how many don't.
    int count_issues(bool fails) const;
    // The ids of the signs and diagnoses that a diagnosis can rest on, without sub-ids.
    const std::vector<std::string>& causes(const std::string& diagnosis_id) const;
    // The short names of the framework definitions that the run was asked for: "health, clock".
    std::string tests_run() const;

    std::vector<std::string> databases;
    std::time_t run_time = 0;
    std::string nodefile;
    std::string output_log = RESULTS_LOG;
    std::string cmdline;
    std::string node_group_path;
    bool passed = true;
    bool fail_level_given = false;
    bool default_subcluster_only = false; // no node groups: one, which nobody named
    int fail_level = default_fail_level;
    int suppressed_count = 0;
    int width = 80;            // columns of the output
    NUM_MAP_TYPE issue_counts; // by count_key, for diagnoses and observations
    std::set<std::string> message_categories;
    std::shared_ptr<std::vector<Node>> nodes;
    std::set<std::string> nodes_without_results;                // on which no check has ended well
    std::shared_ptr<std::vector<std::string>> node_filter;      // empty: all nodes are shown
    std::shared_ptr<ClusterDefinitionMapping_type> subclusters; // the node groups by name
    std::shared_ptr<std::set<std::string>> issue_nodes;         // null when there are no findings
    std::shared_ptr<FWDAttributes> fwd_attributes = std::make_shared<FWDAttributes>();
    std::shared_ptr<std::vector<std::string>> fwd_files;
    std::shared_ptr<PostprocessorOptions::findings_type> analysis_outputs; // all findings
    std::shared_ptr<issue_map> collapsed_issues; // by band_key; issues() reads it
    std::string log_level;
    std::shared_ptr<names_type> mapped_diagnoses; // diagnosis to the ids that it rests on
    std::shared_ptr<names_type> mapped_signs;     // sign to the rules that report it
    std::shared_ptr<report_map> reports;          // report name to texts, and each one's nodes
    templates::Table_map_t tables;                // message id to (column header, its message id)
    std::string configfile;
};

// The output log already points at the extension's file or at the screen when it is
// made; it is run once and then destroyed.
class PostprocessorExtension : public util::NonDeepCopyable<PostprocessorExtension> {
public:
    explicit PostprocessorExtension(const PostprocessorExtensionData& data) : data(data) {}
    ~PostprocessorExtension() override = default;

    // 1 is a failure. The base does nothing, with success.
    virtual int run() = 0;

protected:
    PostprocessorExtensionData data;
};

} // namespace gorv::postprocessor

// Every extension library defines this one function. The caller owns the object.
extern "C" gorv::postprocessor::PostprocessorExtension*
create(gorv::postprocessor::PostprocessorExtensionData& data);
