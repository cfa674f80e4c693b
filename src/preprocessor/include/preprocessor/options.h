// The command line of the tools.
#pragma once

#include "model/config.h"

#include <cstdint>
#include <string>
#include <vector>

namespace gorv::preproc {

class Options {
public:
    // False, after printing the reason and the usage, when an argument isn't for the
    // running tool. Requests for help, version or a listing are left in option_flags.
    bool parse_args(int argc, char** argv, Config& config);

    // The first argument is a command word, not an option.
    bool subcommand = false;

    // Check and store one value. A refused one is logged, and nothing changes.
    static bool setPermutations(const std::string& text, Config& config);
    static bool setLogLevel(const std::string& text, Config& config);
    static bool setSeverity(const std::string& text, std::int32_t& severity);

    // Throws std::invalid_argument for a field that findings can't be sorted by.
    static void add_sort_field(std::vector<Sorting>& sorting, bool ascending,
                               const std::string& field);
};

} // namespace gorv::preproc
