#pragma once

#include "group.h"
#include "model/config.h"

#include <map>
#include <set>
#include <string>

namespace gorv::analysis {

struct PluginRuns {
    std::map<std::string, std::string> failures; // the reasons, by plug-in
    // Of which they could have made facts. One without a provider in a definition makes none.
    std::set<std::string> classes;
    bool may_make_any = false;
    std::set<std::string> asked_providers; // by any of them
};

// Lets each plug-in that the group's definitions name make its facts, once. One that can't be
// opened or throws is logged and costs only its own facts. Results that a plug-in can't read tell
// nothing any more.
PluginRuns run_plugins(Group& group, void* clips_env, const PostprocessorOptions& options);

} // namespace gorv::analysis
