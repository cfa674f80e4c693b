// The kernel parameters of all nodes side by side: provider "sysctl" to class PETTICK.
// Each node lists every parameter that any of them has, so that the rules see what differs.
#include "common/plugin.h"

#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>

namespace gorv::analyzer {

namespace {

// How the names of parameters begin that differ between healthy nodes: host names,
// counters, random values, settings of single interfaces.
constexpr std::string_view ignored[] = {"dev.cdrom.autoclose",
                                        "dev.cdrom.autoeject",
                                        "dev.cdrom.check_media",
                                        "dev.cdrom.debug",
                                        "dev.cdrom.info",
                                        "dev.cdrom.lock",
                                        "fs.binfmt_misc.jexec",
                                        "fs.dentry-state",
                                        "fs.epoll.max_user_watches",
                                        "fs.file-max",
                                        "fs.file-nr",
                                        "fs.inode-nr",
                                        "fs.inode-state",
                                        "fs.nfs.",
                                        "fs.quota.syncs",
                                        "kernel.domainname",
                                        "kernel.host-name",
                                        "kernel.hostname",
                                        "kernel.hung_task_warnings",
                                        "kernel.ns_last_pid",
                                        "kernel.perf_event_max_sample_rate",
                                        "kernel.pty.nr",
                                        "kernel.random.",
                                        "kernel.sched_domain.",
                                        "kernel.shmmax",
                                        "kernel.threads-max",
                                        "lnet.buffers",
                                        "lnet.fefslog_daemon_pid",
                                        "lnet.lnet_memused",
                                        "lnet.memused",
                                        "lnet.net_status",
                                        "lnet.nis",
                                        "lnet.peers",
                                        "lnet.routes",
                                        "lnet.stats",
                                        "net.bridge.bridge-n",
                                        "net.core.netdev_rss_key",
                                        "net.ipv4.conf.",
                                        "net.ipv4.neigh.",
                                        "net.ipv4.net-filter.",
                                        "net.ipv4.netfilter.ip_conntrack_count",
                                        "net.ipv4.rt_cache_rebuild_count",
                                        "net.ipv4.tcp_mem",
                                        "net.ipv4.udp_mem",
                                        "net.ipv6.",
                                        "net.netfilter.nf_conntrack_count",
                                        "sunrpc.transports",
                                        "tavish.memused"};

bool is_ignored(std::string_view name) {
    return std::ranges::any_of(ignored, [&](auto prefix) { return name.starts_with(prefix); });
}

// What the nodes say about one parameter.
struct Parameter {
    bool is_ignored = false;
    std::size_t rows = 0;
    std::unordered_map<std::string_view, std::size_t> rows_by_value;

    const char* status(std::string_view value, std::size_t all_rows) const {
        if (rows < all_rows)
            return value.empty() ? "non-uniform" : "extra";
        const auto same = rows_by_value.find(value);
        return same != rows_by_value.end() && same->second == all_rows ? "uniform" : "non-uniform";
    }
};

} // namespace

class Pettick : public Plugin {
public:
    explicit Pettick(void* context) : Plugin(context, "pettick") {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const Row& row : rows("sysctl"))
            if (const Node* node = node_of(row))
                results_.push_back({&row, node, read(row.stdout)});

        std::set<std::string> sent;
        for (const Result& result : results_)
            if (sent.insert(result.node->name).second)
                send_result(result);
            else
                log::ErrorLog(log::DEBUG) << "could not find node '" << result.node->name
                                          << "' in the cross-node superset of keys";
        return !rows("sysctl").empty();
    }

private:
    using Values = std::unordered_map<std::string_view, std::string_view>;

    struct Result {
        const Row* row;
        const Node* node;
        Values values;
    };

    // Takes lines "name = value". Of a name that is printed twice the first value counts.
    Values read(std::string_view output) {
        Values values;
        for (const std::string_view line : lines(trimmed(output))) {
            const auto read = assignment(line);
            if (!read)
                continue;
            const auto [name, value] = *read;
            const auto [entry, is_new] = parameters_.try_emplace(name);
            Parameter& parameter = entry->second;
            if (is_new)
                parameter.is_ignored = is_ignored(name);
            if (!parameter.is_ignored && values.emplace(name, value).second) {
                ++parameter.rows;
                ++parameter.rows_by_value[value];
            }
        }
        return values;
    }

    void send_result(const Result& result) {
        DpMulti names, values, statuses;
        for (const auto& [name, parameter] : parameters_) {
            if (parameter.is_ignored)
                continue;
            const auto found = result.values.find(name);
            const auto value = found == result.values.end() ? std::string_view() : found->second;
            names.append(std::string(name));
            values.append(quoted(value));
            statuses.append(parameter.status(value, results_.size()));
        }
        send("PETTICK", *result.row,
             {{"subcluster", result.node->subcluster},
              {"architecture", result.node->architecture},
              {"role", list(result.node->roles)},
              {"params", names},
              {"values", values},
              {"status-list", statuses}});
    }

    std::vector<Result> results_;
    std::map<std::string_view, Parameter> parameters_; // names as the rows hold them
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Pettick)
