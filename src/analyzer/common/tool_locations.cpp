#include "common/tool_locations.h"

#include "common/text.h"
#include "trindle/strings.h"
#include "wessel/missing_program.h"

namespace gorv::analyzer {

std::vector<std::string> found_tools(std::string_view output) {
    std::vector<std::string> names;
    for (const std::string_view line : lines(trimmed(output))) {
        const auto pieces = str::split(std::string(line), ' ');
        if (pieces.size() == 2 && !pieces[0].empty() && pieces[1] != analysis::NOT_FOUND)
            names.push_back(pieces[0].substr(0, pieces[0].find(':')));
    }
    return names;
}

bool is_tool_list(std::string_view output) {
    return contains(output, ": /") || contains(output, analysis::NOT_FOUND);
}

} // namespace gorv::analyzer
