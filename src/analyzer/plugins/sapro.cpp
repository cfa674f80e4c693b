// The sapro suite of MPI benchmarks: providers "sapro_allgather" and so on to class SAPRO,
// those between two hosts to SAPRO_PINGPONG and SAPRO_UNIBAND.
#include "common/makers.h"
#include "mpi/programs.h"
#include "mpi/sapro_output.h"
#include "mpi/suite_plugin.h"
#include "trindle/strings.h"
#include "wessel/network_device.h"

#include <algorithm>
#include <sstream>
#include <string_view>

namespace gorv::analyzer {

namespace {

// What two hosts of a run have reached.
struct Result {
    const datastore::Row* row;
    std::string fabric;
    std::string provider;
    mpi::Pair pair;
};

// The newest result of each option set and pair of hosts; of equally old ones, the first.
std::vector<Result> get_latest_data_pts(const std::vector<Result>& results) {
    const auto latest_key = [](const Result& result) {
        const auto& [first, second] = result.pair.hosts;
        return std::pair(result.row->OptionID, std::set{first, second});
    };
    std::map<std::pair<std::string, std::set<std::string>>, const Result*> latest;
    for (const Result& result : results)
        if (const Result*& last = latest[latest_key(result)];
            !last || last->row->timestamp < result.row->timestamp)
            last = &result;
    std::vector<Result> kept;
    for (const Result& result : results)
        if (latest[latest_key(result)] == &result)
            kept.push_back(result);
    return kept;
}

struct Performance {
    double bandwidth = 1000000;
    double latency = 1;
};

// What the slower one of two nodes should reach over a fabric, nothing when one of them has
// no adapter whose performance is known.
std::optional<Performance> get_expected_perf(NetworkDevice& devices, const Result& result,
                                             std::initializer_list<const Node*> nodes) {
    using Lookup = bool (NetworkDevice::*)(std::string, std::string, double&, double&);
    static const std::map<std::string, Lookup> lookups = {
        {"dapl", &NetworkDevice::get_dapl_expected_perf},
        {"ofa", &NetworkDevice::get_ofa_expected_perf},
        {"ofi", &NetworkDevice::get_ofi_expected_perf},
        {"tmi", &NetworkDevice::get_tmi_expected_perf}};
    const std::string shared_memory = "shm:";
    const auto lookup = lookups.find(result.fabric.starts_with(shared_memory)
                                         ? result.fabric.substr(shared_memory.size())
                                         : result.fabric);
    if (lookup == lookups.end())
        return std::nullopt;
    Performance slowest;
    for (const Node* node : nodes) {
        Performance own = slowest;
        if (!(devices.*lookup->second)(node->name, result.provider, own.bandwidth, own.latency))
            return std::nullopt;
        slowest.bandwidth = std::min(slowest.bandwidth, own.bandwidth);
        slowest.latency = std::max(slowest.latency, own.latency);
    }
    return slowest;
}

} // namespace

class Sapro : public mpi::SuitePlugin {
public:
    explicit Sapro(void* context) : SuitePlugin(context, "sapro") {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const mpi::Program& program : mpi::programs)
            if (program.in_sapro && program.table == mpi::Table::pairs)
                parse_pt2pt_provider(program.name);
            else if (program.in_sapro)
                parse_provider(program.name);
        return true;
    }

private:
    void parse_provider(const std::string& test) {
        for (const Row& row : rows("sapro_" + str::lower(test))) {
            if (!find_node(row.hostname))
                continue;
            const auto output = lines(row.stdout);
            std::set<std::string> hosts;
            for (const mpi::Host& host :
                 mpi::parse_hosts(output, {"MPI startup(): Rank", "Pid", "Node name", "Pin cpu"}))
                hosts.insert(host.name);
            if (hosts.empty())
                hosts.insert(row.node_names.begin(), row.node_names.end());

            std::string sizes, titles, values;
            bool is_plain = true;
            const auto append = [&](std::string& list, std::string_view text) {
                is_plain = is_plain && mpi::is_symbol(text);
                list.append(" ").append(text);
            };
            for (const auto& [title, value] : mpi::read_tables(output))
                if (contains(title, "bytes")) {
                    append(sizes, value);
                } else {
                    append(titles, title);
                    append(values, value);
                }

            const bool has_runtime = !contains(row.stderr, NO_MPI_RUNTIME);
            const char* const result = row.exit_status == 0 ? "PASS" : "FAIL";
            keep(row, hosts,
                 {.class_name = "SAPRO",
                  .provider = "SAPRO_" + test,
                  .error = has_runtime ? "" : quoted(NO_MPI_RUNTIME),
                  .lists = mpi::list_slot("data-size", sizes) +
                           mpi::list_slot("test-parameter", titles) +
                           mpi::list_slot("values", values),
                  .result = has_runtime ? result : "ERROR",
                  .is_plain = is_plain});
        }
        send_runs();
    }

    void parse_pt2pt_provider(const std::string& test) {
        const bool is_pingpong = test == "PINGPONG";
        NetworkDevice devices(clips_env);
        devices.set_cluster(cluster);
        const auto& all_rows = rows("sapro_" + str::lower(test));
        if (all_rows.empty() || !devices.parse())
            return;

        std::vector<Result> results;
        for (const Row& row : all_rows) {
            const auto output = lines(row.stdout);
            const auto run = is_pingpong ? mpi::read_pingpong(output) : mpi::read_uniband(output);
            for (const mpi::Pair& pair : run.pairs)
                results.push_back({&row, run.fabric, run.provider, pair});
        }
        if (is_pingpong)
            results = get_latest_data_pts(results);
        for (const Result& result : results)
            send_pair(test, result, devices);
    }

    void send_pair(const std::string& test, const Result& result, NetworkDevice& devices) {
        const auto& [row, fabric, provider, pair] = result;
        const Node* first = find_node(pair.hosts[0]);
        const Node* second = find_node(pair.hosts[1]);
        if (!first || !second || !mpi::is_symbol(fabric) || !mpi::is_symbol(first->architecture) ||
            !mpi::is_symbol(second->architecture))
            return;
        const bool is_pingpong = test == "PINGPONG";
        std::ostringstream fact;
        fact << "(make-instance of SAPRO_" << test << "  (node_id (create$ " << first->name << ' '
             << second->name << ")) (timestamp " << row->timestamp << ") (option_id "
             << quoted(row->OptionID) << " ) (row-id " << row->row_id << ") (row-db "
             << mpi::database(row->row_db) << ") (arch (create$  " << first->architecture << ' '
             << second->architecture << ")) (velloc_fabrics " << fabric << ')';
        if (contains(fabric, "ofi"))
            fact << " (velloc_ofi_provider " << quoted(provider) << ')';
        fact << " (bandwidth " << pair.bandwidth << ')';
        if (is_pingpong)
            fact << " (latency " << pair.latency << ')';
        else
            fact << " (message-rate " << pair.message_rate << ')';
        fact << " (endpoints " << (first == second ? "local" : "remote") << ')';
        if (const auto performance = get_expected_perf(devices, result, {first, second})) {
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
