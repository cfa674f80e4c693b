#include "common/tool_presence.h"

#include "common/tool_locations.h"

namespace gorv::analyzer {

bool ToolPresence::parse() {
    if (!cluster)
        return false;
    for (const Row& row : rows(name))
        if (node_of(row))
            send(class_name_, row, {{"toolnames", list(found_tools(row.stdout))}});
    return !rows(name).empty();
}

} // namespace gorv::analyzer
