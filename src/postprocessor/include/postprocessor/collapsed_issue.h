// One reported issue: the findings that say the same, with all their nodes.
#pragma once

#include "model/analysis_output.h"
#include "postprocessor/issue_kinds.h"
#include "postprocessor/table.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace gorv::postprocessor {

class CollapsedAnalysisOutput {
public:
    void append(const std::shared_ptr<AnalysisOutput>& output);

    // The finding that stands for all; an empty one when there is none.
    const AnalysisOutput& first() const;
    int get_severity() const; // the highest one, however the findings are sorted
    const std::string& get_id() const { return first().id; } // with its sub-id
    const std::string& get_category() const { return first().category; }
    const std::string& get_message() const { return first().message; }
    const std::vector<int>& get_row_id() const { return first().row_ids; }
    // Those of one finding after another, repeated ones too; "nodes" has each once.
    std::vector<std::string> get_nodes() const;

    // Lines "PREFIXLabel: text\n" for a report, empty where there is nothing to say.
    std::string get_message_string(const std::string& prefix) const;
    std::string get_remedy_string(const std::string& prefix) const;
    std::string get_long_node_string(const std::string& prefix) const;
    // The short names of the framework definitions; the label gets its plural "s".
    std::string get_fwd_string(const std::string& prefix, const std::string& label) const;

    std::vector<std::shared_ptr<AnalysisOutput>> outputs;
    std::set<std::string> fwd_paths; // full paths of the definitions that reported it
    std::set<std::string> nodes;
    // Ids of linked issues: the signs and diagnoses that a diagnosis rests on, and
    // for a sign, the diagnoses that rest on it.
    std::map<Type, std::set<std::string>> related;
    std::set<std::string> derived_diagnoses; // ids of those that rest on a diagnosis
    Type type = Type::OBSERVATION;
    bool is_table = false; // its message is written as a table
    Table table;
};

using issue_list = std::vector<std::shared_ptr<CollapsedAnalysisOutput>>;

} // namespace gorv::postprocessor
