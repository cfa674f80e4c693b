#pragma once

#include "postprocessor/extension.h"

namespace gorv_output_log {

struct FwdOutputFunctions {
    // The framework definitions as a tree, each with its result, the count of its issues,
    // included definitions counted, and the issues that its own rules found.
    static void print_full_tree(const gorv::postprocessor::PostprocessorExtensionData& data);
};

} // namespace gorv_output_log
