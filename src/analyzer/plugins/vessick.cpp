// What each node knows of its fabric's manager: provider "vessick" (a query of the subnet)
// with the fabric tools of "tarntools" to class VESSICK_INFO.
#include "common/plugin.h"
#include "common/tool_locations.h"

#include <algorithm>

namespace gorv::analyzer {

namespace {

// Of a line "Class version........2"; -1 when there is no number.
int class_version(std::string_view output) {
    std::string_view value = after(output, "Class version..").value_or("");
    value.remove_prefix(std::min(value.find_first_not_of('.'), value.size()));
    return number<int>(value).value_or(-1);
}

} // namespace

class Vessick : public Plugin {
public:
    explicit Vessick(void* context) : Plugin(context, "vessick") {}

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
                send(node->name, {query, tool_list});
            else
                complete = false;
        }
        return complete;
    }

private:
    using RowsByHost = std::map<std::string, std::vector<const Row*>>;

    static const Row* latest(const RowsByHost& rows, const std::string& node,
                             const char* provider) {
        const auto found = rows.find(node);
        if (found != rows.end())
            return found->second.back();
        log::ErrorLog(log::WARNING) << "No " << provider << " provider data for node " << node;
        return nullptr;
    }

    void send(const std::string& node, const std::vector<const Row*>& sources) {
        const int version = class_version(sources.front()->stdout);
        Plugin::send(
            "VESSICK_INFO",
            {{"node_id", node},
             {"timestamp", std::min(sources.front()->timestamp, sources.back()->timestamp)},
             {"row-id", list(sources, &Row::row_id)},
             {"row-db", list(sources, &Row::row_db)},
             {"class_version", version},
             {"toolnames", list(found_tools(sources.back()->stdout))},
             {"error", version ? "" : "Vessick failed to be parsed for node" + node}});
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Vessick)
