// Facts are instances of CLIPS classes. Values are put into their slots as values; no text
// is ever evaluated, so provider output can't run as CLIPS code.
#pragma once

#include "wessel/extension.h"

#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace gorv::analysis {

using SlotValues = std::vector<std::pair<std::string, const DataPt*>>;

// Asked for each slot; one that is refused keeps its default.
using Acceptable = std::function<bool(const std::string& slot, const DataPt& value)>;

// Rules see the instance only when it is complete. It gets the name, which must be one of
// CLIPS, or one of its own.
void make_instance(void* env, const std::string& class_name, const SlotValues& slots,
                   const Acceptable& acceptable = {}, const std::string& name = "");

} // namespace gorv::analysis
