#pragma once

#include "postprocessor/extension.h"

namespace gorv::postprocessor {

// Gives every framework definition its result and its issue counts. The data's issues
// must have been linked.
void judge_definitions(const PostprocessorExtensionData& data);

} // namespace gorv::postprocessor
