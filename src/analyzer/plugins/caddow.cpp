// How the kernel was built: provider "caddow" (lines such as CONFIG_SMP=y) to class CADDOW.
#include "common/plugin.h"

namespace gorv::analyzer {

class Caddow : public Plugin {
public:
    explicit Caddow(void* context) : Plugin(context, "caddow", {"CADDOW"}) {}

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
                        names.append(std::string(parameter->name));
                        values.append(quoted(parameter->value));
                    }
            }
            send("CADDOW", row,
                 {{"subcluster", node->subcluster},
                  {"architecture", node->architecture},
                  {"role", roles},
                  {"params", names},
                  {"values", values},
                  {"stderr", is_missing ? "Kernel configuration file not found" : ""}});
        }
        return !rows("caddow").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Caddow)
