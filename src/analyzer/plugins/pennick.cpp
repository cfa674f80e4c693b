// Whether MPI programs run across nodes, and over which fabric: provider "pennick" to class
// PENNICK, one fact for each node and option set. It holds what the newest run says, also
// one that wasn't started on that node.
#include "common/mpi_runtime.h"
#include "common/plugin.h"
#include "mpi/startup.h"

#include <map>
#include <set>
#include <utility>

namespace gorv::analyzer {

class Pennick : public Plugin {
public:
    explicit Pennick(void* context) : Plugin(context, "pennick", {"PENNICK"}) {}

    bool parse() override {
        if (!cluster || runs("pennick").empty())
            return false;
        for (const Row* row : runs("pennick"))
            read(*row);

        for (const auto& [subject, result] : node_records_)
            send("PENNICK", *result.row,
                 {{"node_id", subject.first},
                  {"option_id", subject.second},
                  {"velloc_fabrics", result.fabric},
                  {"velloc_ofi_provider", result.provider},
                  {"status", result.has_run ? "PASS" : "FAIL"},
                  {"ends", bool_to_str(!contains(result.row->stderr, mpi::NO_GOOD_END))},
                  {"stderr", result.error}});
        return true;
    }

private:
    struct Result {
        const Row* row;
        bool has_run = false;
        std::string fabric = {};
        std::string provider = "auto";
        std::string error = {};
    };

    // Each node gets what is known when the output names it.
    void read(const Row& row) {
        std::set<const Node*> started;
        for (const std::string& name : row.node_names)
            started.insert(find_node(name));
        if (row.node_names.empty())
            started.insert(find_node(row.hostname));

        Result result{.row = &row};
        const auto output = lines(row.stdout);
        for (std::size_t i = 0; i < output.size(); ++i) {
            const std::string_view line = output[i];
            if (contains(line, "Node name")) {
                for (const auto& rank : mpi::read_rank_table(mpi::Lines(output).subspan(i + 1)))
                    if (const Node* node = find_node(std::string(rank.host))) {
                        result.has_run = result.has_run || started.contains(node);
                        update_nodes(*node, result);
                    }
            } else if (const auto greeting = mpi::greeting_host(line)) {
                if (const Node* node = find_node(*greeting)) {
                    result.has_run = true;
                    update_nodes(*node, result);
                }
            } else if (contains(line, "data transfer mode") && result.fabric.empty()) {
                result.fabric = mpi::get_fabric(line);
            } else if (contains(line, "MPI startup(): libfabric provider") &&
                       result.provider == "auto") {
                result.provider = quoted(mpi::get_provider(line, result.fabric));
            }
        }
        result.error = missing_runtime(row);
        if (!result.error.empty())
            for (const Node* node : started)
                if (node)
                    update_nodes(*node, result);
    }

    void update_nodes(const Node& node, const Result& result) {
        const auto [entry, is_new] =
            node_records_.try_emplace({node.name, result.row->OptionID}, result);
        // The clocks of the nodes that have started the runs may differ.
        const auto time = [](const Result& known) {
            return std::pair(known.row->unique_timestamp, known.row->timestamp);
        };
        if (!is_new && time(entry->second) <= time(result))
            entry->second = result;
    }

    std::map<std::pair<std::string, std::string>, Result> node_records_; // by node and option set
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Pennick)
