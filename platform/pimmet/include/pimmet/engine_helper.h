#pragma once

#include "model/node.h"

#include <cstddef>
#include <string>
#include <vector>

namespace gorv {

namespace util {

struct EngineHelper {
    // Writes the nodes at positions [first, end) to a new file in the directory and
    // returns its path:
    // DIRECTORY/nodefile.PROVIDER.PID.NODE, with the name of the first node. That is
    // where the provider on that node looks for it. A failure is logged.
    static std::string create_nodefile(const std::string& directory, const std::vector<Node>& nodes,
                                       std::size_t first, std::size_t end,
                                       const std::string& provider);

    // Product and version, one line.
    static std::string format_header();

    // Writes the copyright notice to the user.
    static void print_copyright();
};

} // namespace util

namespace enums {

// "confidence", "id", "node" or "severity"; throws std::invalid_argument for others.
Sorting::FIELD convert_sorting_field(const std::string& name);

} // namespace enums
} // namespace gorv
