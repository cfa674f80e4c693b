// What reports say about the node groups of a run.
#pragma once

#include "postprocessor/extension.h"

#include <string>

namespace gorv::postprocessor {

struct SubclusterPrinting {
    // The groups with their nodes and tests: first those that the user named. Nothing
    // for a run without groups.
    static void PrintNodeGroups(const PostprocessorExtensionData& data);
};

// For the group of the remaining nodes "All nodes excluding " and the other groups,
// each in quotes behind the label; empty for any other group.
std::string node_group_description(const ClusterDefinition& group, const std::string& label);

// The framework definitions of a group, each with the included ones that other groups
// run in its place: "base, (excluding clock)mpi" without a separator.
std::string node_group_tests(const ClusterDefinition& group, const std::string& separator);

} // namespace gorv::postprocessor
