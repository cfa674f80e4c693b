// Every option of the tools, once: how it is written, who takes it, what it does and
// what the help says.
#pragma once

#include "preprocessor/common_helpers.h"

#include <string>
#include <vector>

namespace gorv::preproc {

// Which tools take an option: those that collect, that analyze, either or all. The
// combined tool does both.
enum TOOLS : int { COLLECTORS = 1, ANALYZERS = 2, EITHER = 3, ALWAYS = 7 };

struct Option {
    char letter;                    // a control character when it has only a long form
    std::vector<const char*> names; // the first one is shown
    std::string argument;           // as the help shows it; empty: takes none
    TOOLS tools;
    // False refuses the value, after logging why.
    bool (*apply)(Config& config, const std::string& value);
    std::string help; // empty: not shown

    bool is_for(CommonHelpers::OPERATION_TYPE tool) const { return tools & (tool | 4); }
    std::string long_form() const {
        return std::string("--") + names[0] + (argument.empty() ? "" : " " + argument);
    }
};

// In the order in which the help shows them.
extern const std::vector<Option> option_table;

} // namespace gorv::preproc
