// Help, notices and listings of the command-line tools.
#pragma once

#include "model/config.h"
#include "preprocessor/common_helpers.h"

#include <ostream>
#include <string>
#include <vector>

namespace gorv::preproc {

struct PrintHandler {
    // Prints what option_flags ask for: usage, version or notice. False when that
    // was something.
    static bool print_opts(const Config& config);
    static void print_args(CommonHelpers::OPERATION_TYPE tool);

    // To standard error.
    static void print_deprecation_messages(const CommonOptions& options);
    static void print_duplicate(const std::string& option, const std::string& what);

    // One notice record for each opened source of provider output.
    static void print_database();

    // The parts that the framework-definition listings are made of.
    static void print_dashes();
    static void print_dashes(std::ostream& out, int count, char c);
    static void print_list(const std::string& prefix, const std::vector<std::string>& lines);
    static void print_fwd_rules_list(const std::string& indent,
                                     const std::vector<std::string>& rules);
    static void print_fwd_list_header(const std::string& directory);
    static void print_fwd_rules_header(const std::string& name, const std::string& path,
                                       const std::string& rule_base,
                                       const std::string& provider_path,
                                       const std::string& description_indent,
                                       const std::string& description);
    static void print_string_with_border(const std::string& title, char border);
};

} // namespace gorv::preproc
