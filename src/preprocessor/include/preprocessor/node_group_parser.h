// Groups of nodes that run framework definitions of their own.
#pragma once

#include "model/config.h"

namespace gorv::preproc {

struct NodeGroupParser {
    // Reads the user's groups and adds one of the remaining nodes for each definition
    // that they name. 0, or 1 after logging what is wrong.
    static int parse_group_file(Config& config);

    // Adds the group "All" and fills the generated groups from
    // base_cluster_definition; groups without nodes or definitions are dropped.
    static int create_node_groups(Config& config);

    static bool is_node_group_file_available(const Config& config);
};

} // namespace gorv::preproc
