#include "common/tool_presence.h"

#include "common/tool_locations.h"

namespace gorv::analyzer {

bool ToolPresence::parse() {
    if (!cluster)
        return false;
    for (const Row& row : rows(name))
        if (node_of(row))
            send(class_name_, {{"node_id", row.hostname},
                               {"timestamp", row.timestamp},
                               {"toolnames", list(found_tools(row.stdout))},
                               {"row-id", row.row_id},
                               {"row-db", row.row_db}});
    return !rows(name).empty();
}

} // namespace gorv::analyzer
