// The conjugate-gradient benchmark across nodes: provider "thessel" to class THESSEL, one
// fact for each node that took part and one for the run.
#include "common/conjugate_gradient.h"

namespace gorv::analyzer {

class Thessel : public ConjugateGradient {
public:
    explicit Thessel(void* context) : ConjugateGradient(context, "thessel", {"THESSEL"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const Row* row : runs("thessel")) {
            Record run = read_run(*row);
            DpMulti nodes;
            for (const std::string& name : row->node_names)
                if (const Node* node = find_node(name)) {
                    nodes.append(node->name);
                    Record record = run;
                    record.emplace_back("node_id", node->name);
                    send("THESSEL", *row, record);
                }
            run.emplace_back("nodes", nodes);
            send("THESSEL", *row, run);
        }
        return !runs("thessel").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Thessel)
