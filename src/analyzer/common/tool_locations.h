// Lists of tools and where a node has them:
//
//     ibstat: /usr/sbin/ibstat
//     fwtool: GORV_LOCATION_NOT_FOUND
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace gorv::analyzer {

// The names of the tools that were found, in the order of the list. A line that isn't a
// name, one blank and a path without blanks is no part of it.
std::vector<std::string> found_tools(std::string_view output);

// Whether the output tells of any tool, be it that it wasn't found.
bool is_tool_list(std::string_view output);

} // namespace gorv::analyzer
