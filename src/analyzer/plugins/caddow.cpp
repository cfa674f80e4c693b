// How the kernel was built: provider "caddow" (lines such as CONFIG_SMP=y) to class CADDOW.
#include "common/plugin.h"

namespace gorv::analyzer {

class Caddow : public Plugin {
public:
    explicit Caddow(void* context) : Plugin(context, "caddow") {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const Row& row : rows("caddow")) {
            const Node* node = find_node(row.hostname);
            if (!node)
                continue;
            const bool is_missing = contains(row.stderr, "No such file or directory");
            DpMulti roles, names, values;
            if (!is_missing) {
                roles = list(node->roles);
                for (const std::string_view line : lines(trimmed(row.stdout)))
                    if (const auto parameter = assignment(line)) {
                        names.append(escape_slot_value(std::string(parameter->name)));
                        values.append(escape_slot_value(std::string(parameter->value)));
                    }
            }
            send("CADDOW", {{"node_id", node->name},
                            {"timestamp", row.timestamp},
                            {"subcluster", node->subcluster},
                            {"architecture", node->architecture},
                            {"role", roles},
                            {"params", names},
                            {"values", values},
                            {"stderr", is_missing ? "Kernel configuration file not found" : ""},
                            {"row-id", row.row_id},
                            {"row-db", row.row_db}});
        }
        return !rows("caddow").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Caddow)
