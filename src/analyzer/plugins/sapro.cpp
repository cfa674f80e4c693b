// The sapro suite of MPI benchmarks: providers "sapro_allgather" and so on to class SAPRO,
// those between two hosts to SAPRO_PINGPONG and SAPRO_UNIBAND.
#include "mpi/sapro_output.h"
#include "mpi/suite_plugin.h"
#include "trindle/classic_locale.h"
#include "trindle/strings.h"
#include "wessel/network_device.h"

#include <algorithm>

namespace gorv::analyzer {

namespace {

// The fact of a run with tables; nothing when they hold a text that is no symbol.
std::optional<mpi::Run> describe(const mpi::SaproData& data, mpi::TestTypes type) {
    std::string sizes, titles, values;
    for (const auto& line : data.benchmarks)
        for (std::size_t i = 0; i < line->header.size(); ++i) {
            const std::string &title = line->header[i], &value = line->values[i];
            const bool is_size = contains(title, "bytes");
            if (!mpi::is_symbol(value) || (!is_size && !mpi::is_symbol(title)))
                return std::nullopt;
            (is_size ? sizes : values) += ' ' + value;
            if (!is_size)
                titles += ' ' + title;
        }
    return mpi::Run{.class_name = "SAPRO",
                    .provider = "SAPRO_" + mpi::test_names.at(type),
                    .test_name = data.base->name,
                    .lists = mpi::list_slot("data-size", sizes) +
                             mpi::list_slot("test-parameter", titles) +
                             mpi::list_slot("values", values),
                    .result = data.base->status};
}

struct Performance {
    double bandwidth = 1000000;
    double latency = 1;
};

// What the slower one of two nodes should reach over a fabric, nothing when one of them has
// no adapter whose performance is known.
std::optional<Performance> get_expected_perf(NetworkDevice& devices, const mpi::Data& run,
                                             std::initializer_list<const Node*> nodes) {
    using Lookup = bool (NetworkDevice::*)(std::string, std::string, double&, double&);
    static const std::map<std::string, Lookup> lookups = {
        {"dapl", &NetworkDevice::get_dapl_expected_perf},
        {"ofa", &NetworkDevice::get_ofa_expected_perf},
        {"ofi", &NetworkDevice::get_ofi_expected_perf},
        {"tmi", &NetworkDevice::get_tmi_expected_perf}};
    const std::string shared_memory = "shm:";
    const auto lookup =
        lookups.find(run.fabric.starts_with(shared_memory) ? run.fabric.substr(shared_memory.size())
                                                           : run.fabric);
    if (lookup == lookups.end())
        return std::nullopt;
    Performance slowest;
    for (const Node* node : nodes) {
        Performance own = slowest;
        if (!(devices.*lookup->second)(node->name, run.provider, own.bandwidth, own.latency))
            return std::nullopt;
        slowest.bandwidth = std::min(slowest.bandwidth, own.bandwidth);
        slowest.latency = std::max(slowest.latency, own.latency);
    }
    return slowest;
}

} // namespace

class Sapro : public mpi::SuitePlugin {
public:
    explicit Sapro(void* context) : SuitePlugin(context, "sapro", {"SAPRO", "PAIR"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const mpi::Program& program : mpi::programs) {
            const std::string provider = "sapro_" + str::lower(program.name);
            if (program.in_sapro && program.table == mpi::Table::pairs)
                parse_pt2pt_provider(provider, program.type);
            else if (program.in_sapro)
                parse_provider(provider, program.type);
        }
        return true;
    }

private:
    // Of the runs with one option set on the same nodes the last counts.
    void parse_provider(const std::string& provider, mpi::TestTypes type) {
        mpi::SaproResultMap results;
        for (const Row* row : runs(provider))
            if (const auto nodes = find_nodes(mpi::hosts_of_run(*row)))
                if (const Node* node = find_starter(*row, *nodes))
                    results[row->OptionID][*nodes] =
                        mpi::parse_sapro_benchmark_run_info(*row, *node);
        for (const auto& [option_id, runs] : results)
            for (const auto& [nodes, data] : runs)
                if (const auto run = describe(data, type))
                    send_run(option_id, nodes, *data.node, *run);
    }

    void parse_pt2pt_provider(const std::string& provider, mpi::TestTypes type) {
        NetworkDevice devices(clips_env);
        devices.set_cluster(cluster);
        devices.set_provider_data(provider_data);
        const Sources sources = runs(provider);
        if (sources.empty() || !devices.parse())
            return;

        for (const Row* row : sources) {
            const mpi::Data run = mpi::read_pairs(*row, type);
            for (const mpi::Pair& pair : mpi::pairs_of(run))
                send_pair(pair, type, devices);
        }
    }

    void send_pair(const mpi::Pair& pair, mpi::TestTypes type, NetworkDevice& devices) {
        const mpi::Data& run = *pair.run;
        const Node* first = find_node(pair.hosts[0]);
        const Node* second = find_node(pair.hosts[1]);
        if (!first || !second || !mpi::is_symbol(run.fabric) ||
            !mpi::is_symbol(first->architecture) || !mpi::is_symbol(second->architecture))
            return;
        const bool is_pingpong = type == mpi::PINGPONG;
        TextStream fact;
        fact << "(make-instance of SAPRO_" << mpi::programs[type].name << "  (node_id (create$ "
             << first->name << ' ' << second->name << ")) (timestamp " << run.timestamp
             << ") (option_id " << quoted(run.option_id) << " ) (row-id " << run.row_id
             << ") (row-db " << mpi::database(run.row_db) << ") (arch (create$  "
             << first->architecture << ' ' << second->architecture << ")) (velloc_fabrics "
             << run.fabric << ')';
        if (contains(run.fabric, "ofi"))
            fact << " (velloc_ofi_provider " << quoted(run.provider) << ')';
        fact << " (bandwidth " << pair.test->bandwidth << ')';
        if (is_pingpong)
            fact << " (latency " << pair.test->latency << ')';
        else
            fact << " (message-rate " << pair.test->message_rate << ')';
        fact << " (endpoints " << (first == second ? "local" : "remote") << ')';
        if (const auto performance = get_expected_perf(devices, run, {first, second})) {
            fact << " (expected-bandwidth " << performance->bandwidth << ')';
            if (is_pingpong)
                fact << " (expected-latency " << performance->latency << ')';
        }
        fact << ')';
        send_text(fact.str());
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Sapro)
