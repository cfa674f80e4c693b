// The kernel parameters of all nodes side by side: provider "sysctl" to class PETTICK.
#include "common/side_by_side.h"

#include <algorithm>
#include <set>

namespace gorv::analyzer {

namespace {

// How the names of parameters begin that differ between healthy nodes: host names,
// counters, random values, settings of single interfaces.
constexpr std::string_view denylist[] = {"dev.cdrom.autoclose",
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

// The same for kernels of today: further counters, a random key, the identity and the memory of a
// file system's layer, limits that follow from the free memory at boot, which isn't the same to the
// page on two machines, the last flush, and lists of what is loaded, as modules are on demand.
constexpr std::string_view denylist_of_newer_kernels[] = {"fs.aio-nr",
                                                          "fs.fanotify.max_user_marks",
                                                          "fs.inotify.max_user_watches",
                                                          "fs.quota.",
                                                          "kernel.hung_task_detect_count",
                                                          "kernel.spl.",
                                                          "net.ipv4.tcp_allowed_congestion_control",
                                                          "net.ipv4.tcp_available_",
                                                          "net.ipv4.tcp_fastopen_key",
                                                          "net.ipv4.vs.sync_qlen_max",
                                                          "net.mptcp.available_",
                                                          "net.netfilter.nf_log.",
                                                          "net.sctp.sctp_mem",
                                                          "sunrpc.svc_rdma.rdma_stat_",
                                                          "user.max_",
                                                          "vm.admin_reserve_kbytes",
                                                          "vm.drop_caches",
                                                          "vm.min_free_kbytes",
                                                          "vm.user_reserve_kbytes"};

bool check_denylist(const std::string& name) {
    const auto begins_name = [&](std::string_view prefix) { return name.starts_with(prefix); };
    return std::ranges::any_of(denylist, begins_name) ||
           std::ranges::any_of(denylist_of_newer_kernels, begins_name);
}

} // namespace

class Pettick : public Plugin {
public:
    explicit Pettick(void* context) : Plugin(context, "pettick", {"PETTICK"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const Row& row : rows("sysctl"))
            if (const Node* node = node_of(row)) {
                bool is_listing = row.stdout.empty();
                results_.push_back({&row, node, SideBySide::Values(parameters_)});
                for (const std::string_view line : lines(trimmed(row.stdout)))
                    if (const auto parameter = assignment(line)) {
                        results_.back().values.add(std::string(parameter->name),
                                                   std::string(parameter->value));
                        is_listing = true;
                    }
                if (!is_listing)
                    add_unreadable(row);
            }

        std::set<const Node*> sent;
        for (const Result& result : results_)
            if (sent.insert(result.node).second)
                send_result(result);
            else
                log::ErrorLog(log::DEBUG) << "could not find node '" << result.node->name
                                          << "' in the cross-node superset of keys";
        return !rows("sysctl").empty();
    }

private:
    struct Result {
        const Row* row;
        const Node* node;
        SideBySide::Values values;
    };

    void send_result(const Result& result) {
        Record record = result.values.lists("params", "non-uniform");
        record.insert(record.end(), {{"lacking", result.values.lacking()},
                                     {"subcluster", result.node->subcluster},
                                     {"architecture", result.node->architecture},
                                     {"role", list(result.node->roles)}});
        send("PETTICK", *result.row, record);
    }

    SideBySide parameters_{check_denylist};
    std::vector<Result> results_;
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Pettick)
