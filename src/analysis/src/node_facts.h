// The nodes themselves as facts, with what is unknown of them.
#pragma once

#include "failed_checks.h"
#include "group.h"

namespace gorv::analysis {

// Makes an instance of class NODE for each node, under the node's name: [node1]. And one of class
// FAILED_RUN for each row that has failed, and of RUN_TIME for each run across nodes.
void make_node_facts(const Group& group, const FailedChecks& failed, const Config& config,
                     void* clips_env);

} // namespace gorv::analysis
