// Every option of the tools, once: how it is written, who takes it, what it does and
// what the help says.
#pragma once

#include "preprocessor/common_helpers.h"

#include <string>
#include <vector>

namespace gorv::preproc {

// Which tools take an option: those that collect, those that analyze, either, or even
// one that does neither. The combined tool does both.
enum TOOLS : int {
    COLLECTORS = CommonHelpers::COLLECT,
    ANALYZERS = CommonHelpers::ANALYZE,
    EITHER = CommonHelpers::BOTH,
    ALWAYS
};

struct Option {
    char letter;                    // a control character when it has only a long form
    std::vector<const char*> names; // the first one is shown
    std::string argument;           // as the help shows it; empty: takes none
    TOOLS tools;
    // False refuses the value, after logging why.
    bool (*apply)(Config& config, const std::string& value);
    std::string help; // empty: not shown

    bool is_for(CommonHelpers::OPERATION_TYPE tool) const {
        return tools == ALWAYS || (int(tools) & int(tool)) != 0;
    }
    std::string long_form() const {
        return std::string("--") + names[0] + (argument.empty() ? "" : " " + argument);
    }
};

// In the order in which the help shows them.
extern const std::vector<Option> option_table;

// Null when no option has this letter.
const Option* find_option(int letter);

} // namespace gorv::preproc
