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
// CLIPS, or one of its own. Without the class, or one of the slots, there is no instance: a rule
// would take the default for what was found. Returns then which it is, else nothing. Only where the
// fact comes from and what a site expects of it may be left out.
std::string make_instance(void* env, const std::string& class_name, const SlotValues& slots,
                          const Acceptable& acceptable = {}, const std::string& name = "");

// The same with values that are made for it.
void make_fact(void* env, const std::string& class_name,
               const std::vector<std::pair<std::string, DataPt>>& values,
               const std::string& name = "");

// The same for a plug-in, which fails then: throws std::runtime_error.
void send_fact(void* env, const std::string& class_name, const SlotValues& slots,
               const Acceptable& acceptable = {});

} // namespace gorv::analysis
