// What each node knows of its fabric's manager: provider "vessick" (a query of the subnet)
// with the fabric tools of "tarntools" to class VESSICK_INFO.
#include "common/plugin.h"
#include "common/tool_locations.h"

#include <algorithm>

namespace gorv::analyzer {

namespace {

// The number of a line "Class version........2"; -1 when there is none.
int vessick_parse_node(std::string_view output) {
    std::string_view value = after(output, "Class version..").value_or("");
    value.remove_prefix(std::min(value.find_first_not_of('.'), value.size()));
    return number<int>(value).value_or(-1);
}

} // namespace

class Vessick : public Plugin {
public:
    explicit Vessick(void* context) : Plugin(context, "vessick", {"VESSICK_INFO"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        const auto queries = rows_by_host("vessick"), tools = rows_by_host("tarntools");
        bool complete = true;
        for (const auto& node : *cluster) {
            const Row* query = latest(queries, node->name, "vessick");
            if (!query)
                continue;
            const Row* tool_list = latest(tools, node->name, "tarntools");
            if (tool_list)
                send_node(node->name, *query, *tool_list);
            else
                complete = false;
        }
        return complete;
    }

private:
    static const Row* latest(const std::map<std::string, Sources>& rows, const std::string& node,
                             const char* provider) {
        const auto found = rows.find(node);
        if (found != rows.end())
            return found->second.back();
        log::ErrorLog(log::WARNING) << "No " << provider << " provider data for node " << node;
        return nullptr;
    }

    void send_node(const std::string& node, const Row& query, const Row& tool_list) {
        const int version = vessick_parse_node(query.stdout);
        send("VESSICK_INFO", {&query, &tool_list},
             {{"timestamp", std::min(query.timestamp, tool_list.timestamp)},
              {"class_version", version},
              {"toolnames", list(found_tools(tool_list.stdout))},
              {"error", version ? "" : "Vessick failed to be parsed for node" + node}});
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Vessick)
