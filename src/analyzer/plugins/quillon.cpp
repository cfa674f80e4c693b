// The quillon suite of MPI micro-benchmarks: providers "quillon_latency" and so on to the
// classes QUILLON_POINT_TO_POINT and QUILLON_COLLECTIVES. Whether a node has the program
// stands in QUILLON_LATENCY_TOOL and so on.
#include "mpi/quillon_output.h"
#include "mpi/suite_plugin.h"
#include "trindle/strings.h"

#include <cstdint>

namespace gorv::analyzer {

namespace {

// Sizes, titles and values side by side; each size stands there once for every column.
std::string collective_lists(const mpi::QuillonData& data) {
    std::string sizes, titles, values;
    const auto add = [&](std::uint64_t size, auto... figures) {
        for (const std::string& column : data.base->columns) {
            sizes += ' ' + std::to_string(size);
            titles += ' ' + quoted(column);
        }
        ((values += ' ' + std::to_string(figures)), ...);
    };
    for (const auto& line : data.blocking)
        add(line->size, line->avg_latency, line->min_latency, line->max_latency, line->iterations);
    for (const auto& line : data.non_blocking)
        add(line->size, line->overall, line->compute, line->coll_init, line->mpi_test,
            line->mpi_wait, line->pure_comm, line->overlap);
    return mpi::list_slot("data-size", sizes) + mpi::list_slot("test-parameter", titles) +
           mpi::list_slot("values", values);
}

std::string point_to_point_lists(const mpi::QuillonData& data, mpi::TestTypes type) {
    std::string sizes, values, rates;
    for (const auto& line : data.point_to_point) {
        const char* const blank = sizes.empty() ? "" : " ";
        sizes += blank + std::to_string(line->size);
        values += blank + std::to_string(type == mpi::LATENCY ? line->latency : line->bandwidth);
        if (line->message_rate != 0)
            rates += blank + std::to_string(line->message_rate);
    }
    return mpi::list_slot("data-size", sizes) +
           mpi::list_slot(type == mpi::LATENCY ? "latency" : "bandwidth", values) +
           (type == mpi::MBW_MR ? mpi::list_slot("message-rate", rates) : "");
}

mpi::Run describe(const mpi::QuillonData& data, mpi::TestTypes type) {
    const bool is_collective = mpi::programs[type].table != mpi::Table::point_to_point;
    return {.class_name = "QUILLON_" + mpi::test_categories.at(type),
            .provider = "QUILLON_" + mpi::test_names.at(type),
            .test_name = data.base->name,
            .version_slot = "(test-version " + data.base->version + ") ",
            .lists = is_collective ? collective_lists(data) : point_to_point_lists(data, type),
            .result = data.base->status};
}

} // namespace

class Quillon : public mpi::SuitePlugin {
public:
    explicit Quillon(void* context)
        : SuitePlugin(context, "quillon",
                      {"QUILLON_POINT_TO_POINT", "QUILLON_COLLECTIVES", "TOOL"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const mpi::Program& program : mpi::programs)
            if (program.in_quillon)
                parse_provider("quillon_" + str::lower(program.name), program.type);
        return true;
    }

private:
    // Of the runs with one option set on the same nodes the last counts. But a pair is measured
    // several times, as others may use the network meanwhile, and all its good runs tell of it.
    void parse_provider(const std::string& provider, mpi::TestTypes type) {
        const bool is_pair = mpi::programs[type].table == mpi::Table::point_to_point;
        const auto has_failed = [](const mpi::QuillonData& run) {
            return run.base->status != "PASS";
        };
        std::map<std::string, std::map<Names, std::vector<mpi::QuillonData>>> results;
        for (const Row* source : runs(provider)) {
            const Row& row = *source;
            if (const Node* node = find_node(row.hostname))
                send(str::upper(provider) + "_TOOL", row,
                     {{"subcluster", node->subcluster},
                      {"architecture", node->architecture},
                      {"toolnames", mpi::check_tool_presence(row, provider)}});

            const auto nodes = find_nodes({row.node_names.begin(), row.node_names.end()}, is_pair);
            const Node* node = nodes ? find_starter(row, *nodes) : nullptr;
            if (!node)
                continue;
            if (nodes->empty())
                log::ErrorLog(log::DEBUG) << "Error parsing QUILLON provider names: no nodes "
                                             "found in inner map list.";
            std::vector<mpi::QuillonData>& runs = results[row.OptionID][*nodes];
            const mpi::QuillonData run = mpi::parse_benchmark_run_info(row, *node, type);
            if (is_pair && !runs.empty() && has_failed(run) && !has_failed(runs.back()))
                continue;
            if (!is_pair || (!runs.empty() && has_failed(runs.back())))
                runs.clear();
            runs.push_back(run);
        }
        for (const auto& [option_id, pairs] : results)
            for (const auto& [nodes, runs] : pairs)
                for (const mpi::QuillonData& run : runs)
                    send_run(option_id, nodes, *run.node, describe(run, type));
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Quillon)
