// The blocks that several reports share, and the report data that all begin with.
#pragma once

#include "postprocessor/extension.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace gorv::postprocessor {

struct UtilityFunctions {
    // Takes the facts and the rendered findings of a run over into the data, and sets
    // result and issue counts of its framework definitions. 1 when a finding has an id
    // that no rule or diagnosis is known for; it is named on standard error, and all
    // else is filled.
    static int fillOutputData(const Config& config, PostprocessorExtensionData& data);

    // "ID" of "ID:12": what catalogues, tables and rules know a finding by.
    static std::string get_usable_id(const std::string& id);
    // How many decimal digits it has; 0 for what isn't positive.
    static int GetDigits(int value);

    // What the definitions validate, with "PASS" or "FAIL".
    static std::vector<std::pair<std::string, std::string>>
    get_validation(const std::vector<std::shared_ptr<FwdNode>>& definitions);
    static void print_validation(const PostprocessorExtensionData& data);

    // Result, nodes and issue counts. 1 when the data lacks a count.
    static int Summarize(const PostprocessorExtensionData& data);
    // Says that only some nodes are shown; empty when all are.
    static std::string filter_note(const PostprocessorExtensionData& data);
    static void print_nodes(const PostprocessorExtensionData& data);
    // The end of a report: product, time, node file, databases.
    static void PrintEnd(const PostprocessorExtensionData& data);
};

} // namespace gorv::postprocessor
