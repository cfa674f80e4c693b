// The nodes themselves as facts.
#pragma once

#include "group.h"

namespace gorv::analysis {

// Makes an instance of class NODE for each node, under the node's name: [node1].
void make_node_facts(const Group& group, void* clips_env);

} // namespace gorv::analysis
