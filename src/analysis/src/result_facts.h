// What the rules are told of the nodes and of the results beside what plug-ins make of these.
#pragma once

#include "failed_checks.h"
#include "group.h"

namespace gorv::analysis {

// Functions for rules: (run-of FACT) and (collection-of FACT), as kb/classes/00_row.clp tells.
void add_result_functions(void* clips_env);

// For after the plug-ins, of which one couldn't read some results: removes the facts that rest on
// them.
void forget_unreadable_results(Group& group, void* clips_env);

// Makes an instance of class NODE for each node, under the node's name: [node1]. What plug-ins have
// asked for in vain is unknown there. And one of class FAILED_RUN for each result that tells
// nothing, unless others explain it. The group must last as long as rules run.
void make_result_facts(Group& group, const std::set<std::string>& asked_providers, void* clips_env);

// For after the rules. Those that couldn't judge a result have made an UNTOLD_RUN of it, which is a
// check that couldn't run on the nodes of which no finding tells.
void add_untold_runs(Group& group, void* clips_env, const Findings& signs, FailedChecks& failed);

} // namespace gorv::analysis
