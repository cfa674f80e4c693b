// One finding of the analysis.
#pragma once

#include "KESTA_2/types/variant.h"

#include <cstdint>
#include <string>
#include <vector>

namespace gorv {
namespace analysis {

// The analysis gives ids and arguments; the report stage writes the texts and the
// category in place.
struct AnalysisOutput {
    std::int32_t confidence = 0;
    std::string id; // may carry a sub-id after a ":"
    std::string category;
    std::string message;
    std::string short_message;
    std::vector<std::string> nodes;
    std::string remedy;
    std::int32_t severity = 0; // informational from 0 on, warning from 25, critical from 75
    bool suppressed = false;
    std::string subcluster;
    // The stored output that the finding rests on: rows, and each one's database.
    std::vector<std::int32_t> row_ids;
    std::vector<std::string> row_dbs;
    std::vector<KESTA_2_18::types::variant> message_args;
    std::string short_message_id;
    std::vector<KESTA_2_18::types::variant> short_message_args;
    std::string remedy_id;
    std::vector<KESTA_2_18::types::variant> remedy_args;
    // Of a check that couldn't run: the full paths of the framework definitions that name it.
    std::vector<std::string> fwd_paths;
};

} // namespace analysis

using analysis::AnalysisOutput;

} // namespace gorv
