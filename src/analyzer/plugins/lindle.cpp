// Which address each node sees for its peers: provider "lindle" (lines "node2: 10.0.0.2") to
// class LINDLE, one fact a peer.
#include "common/plugin.h"

namespace gorv::analyzer {

class Lindle : public Plugin {
public:
    explicit Lindle(void* context) : Plugin(context, "lindle", {"LINDLE"}) {}

    bool parse() override {
        static const Pattern address(R"(^(.*): ([0-9]*\.[0-9]*\.[0-9]*\.[0-9]*))");
        for (const Row& row : rows("lindle"))
            for (const std::string_view line : lines(row.stdout))
                if (const auto groups = match(line, address); !groups.empty())
                    send("LINDLE", row,
                         {{"node_id", name_of(std::string(trimmed(groups[1])))},
                          {"ip-address", quoted(groups[2])},
                          {"perspective-node_id", row.hostname}});
        return !rows("lindle").empty();
    }

private:
    // Rows have the name of the node list, while the hosts may print others. "localhost" is another
    // machine on each of them, so they have looked for its alias.
    std::string name_of(const std::string& peer) const {
        const Node* node = find_node(peer);
        return node && node->name != "localhost" ? node->name : peer;
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Lindle)
