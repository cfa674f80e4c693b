#include "common/tool_presence.h"

#include "common/tool_locations.h"

namespace gorv::analyzer {

bool ToolPresence::parse() {
    if (!cluster)
        return false;
    for (const Row& row : rows(name))
        if (find_node(row.hostname)) {
            send(class_name_, row, {{"toolnames", list(found_tools(row.stdout))}});
            if (!row.stdout.empty() && !is_tool_list(row.stdout))
                add_unreadable(row);
        } else {
            log::ErrorLog(log::DEBUG)
                << "could not find hostname in hostname_map" << row.hostname << " for " << name;
        }
    return !rows(name).empty();
}

} // namespace gorv::analyzer
