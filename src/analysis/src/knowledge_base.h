// Classes and rules, as an installation's kb folder and the framework definitions name them.
#pragma once

#include "model/fwd.h"
#include "wessel/environment.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace gorv::analysis {

// Loads the folder's classes, the definitions' rules and the folder's diagnoses. False,
// after an error record for each mistake, when any of it is missing afterwards: findings
// would be, too. The rest is loaded.
bool load_knowledge_base(Environment& environment, const std::string& folder,
                         const std::vector<std::shared_ptr<Fwd>>& fwds);

// The definitions' rules that want facts, but none of these classes, each with one that it wants.
std::map<std::string, std::string>
find_rules_without_facts(const Environment& environment,
                         const std::vector<std::shared_ptr<Fwd>>& fwds,
                         const std::set<std::string>& classes);

} // namespace gorv::analysis
