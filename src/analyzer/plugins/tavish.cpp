// Clients of the parallel file system: provider "lsmod" to class TAVISH (is the kernel
// module loaded), "tavish_check_servers" to TAVISH_TARGET (which servers a node reaches)
// and "tavish_stripe" to TAVISH_MOUNT_POINT.
//
// Only nodes that compute are looked at, and only in subclusters where one of them has the
// module. What any of them has, the others of its subcluster are expected to have too: they get
// a fact that says they lack it.
#include "common/plugin.h"
#include "trindle/strings.h"
#include "wessel/missing_program.h"

#include <map>
#include <set>

namespace gorv::analyzer {

namespace {

using Targets = std::map<std::string, bool>; // is it active?

struct mount_key {
    std::string mount_point, fs_name;
    auto operator<=>(const mount_key&) const = default;
};
struct mount_data {
    bool mounted = false;
    int num_object_targets = 0;   // of the file system
    int write_object_targets = 0; // that one file is spread over
};
using Mounts = std::map<mount_key, mount_data>;

// Half a line of a provider that was killed would be a target that all others lack, and a node
// without the tool would lack all of theirs. Of lsmod the status 1 is no failure.
bool has_answered(const datastore::Row& row) {
    if (row.stdout.empty())
        return row.exit_status == 0 && !analysis::missing_program(row);
    return row.exit_status == 0 || (row.exit_status == 1 && row.provider == "lsmod");
}

bool get_kernel_modules_loaded(const datastore::Row& modules) {
    return std::ranges::any_of(lines(modules.stdout),
                               [](auto line) { return line.starts_with("tavish "); });
}

// Lines such as "scratch-OST0001-osc-ffff8800 active.", and of a server that doesn't answer
// "error: check: 'scratch-OST0001-osc-ffff8800': Resource temporarily unavailable". Who has no
// right to ask has learnt nothing.
void get_targets(std::string_view output, Targets& targets) {
    static const Pattern name("(^|[^A-Za-z0-9_.-])(([A-Za-z0-9_.]+-)*(MDT|OST)[0-9A-Fa-f]+"
                              "(-[A-Za-z0-9]+)*)([^A-Za-z0-9_]|$)");
    // A client on a server names that behind the target: "scratch-OST0001-osc-MDT0000-ffff8800".
    static const Pattern target("(^|-)(MDT|OST)[0-9A-Fa-f]+((-[A-Za-z0-9]+)*)$");
    for (const std::string_view line : lines(output)) {
        if ((!contains(line, "MDT") && !contains(line, "OST")) ||
            contains(line, "ermission denied") || contains(line, "not permitted"))
            continue;
        const auto found = match(line, name);
        if (found.empty())
            continue;
        const std::string& device = found[2];
        const auto parts = match(device, target);
        std::string client = parts[3].substr(0, parts[3].rfind('-')); // without its address
        if (client.empty())
            client = parts[2] == "MDT" ? "-mdc" : "-osc";
        const auto words = str::split(std::string(line), ' ');
        targets[device.substr(0, device.size() - parts[3].size()) + client] =
            words.size() > 1 && str::lower(str::rstrip(str::stripws(words[1]), ".")) == "active";
    }
}

// Blocks that begin with "NEW TEST,_,FILE SYSTEM,_,TARGETS,_,PATH" and have a line
// "lmm_stripe_count: N". One with a line that can't be read is left out.
Mounts get_mount_points(std::string_view output) {
    Mounts mounts;
    mount_key place; // without a path outside readable blocks
    mount_data mount;
    const auto keep = [&] {
        if (!place.mount_point.empty())
            mounts[place] = mount;
    };
    const auto read = [&](std::string_view text, int& value) {
        const auto found = number<int>(text);
        value = found.value_or(0);
        return found.has_value();
    };
    for (const std::string_view line : lines(output)) {
        bool is_readable = true;
        if (line.starts_with("NEW TEST")) {
            keep();
            place = {};
            mount = {.mounted = true};
            const auto fields = str::split(std::string(line), ',');
            if (fields.size() == 7)
                place = {str::stripws(fields[6]), str::stripws(fields[2])};
            is_readable = fields.size() == 7 && read(fields[4], mount.num_object_targets);
        } else if (line.starts_with("lmm_stripe_count") && !place.mount_point.empty()) {
            const auto fields = str::split(std::string(line), ':');
            is_readable = fields.size() == 2 && read(fields[1], mount.write_object_targets);
        }
        if (!is_readable) {
            log::ErrorLog(log::DEBUG)
                << "bad tavish stripe test line"
                << (place.mount_point.empty() ? "" : " for mount point: " + place.mount_point)
                << ": " << line;
            place = {};
        }
    }
    keep();
    return mounts;
}

} // namespace

class Tavish : public Plugin {
public:
    explicit Tavish(void* context)
        : Plugin(context, "tavish", {"TAVISH", "TAVISH_TARGET", "TAVISH_MOUNT_POINT"}) {}

    bool parse() override {
        if (!cluster || !get_tavish_provider_rows())
            return false;

        std::set<std::string> subclusters; // that use the file system
        for (const auto& [name, client] : clients_)
            if (client.modules && client.modules->timestamp > 0 &&
                get_kernel_modules_loaded(*client.modules))
                subclusters.insert(client.node->subcluster);
        std::erase_if(clients_, [&](const auto& entry) {
            return !subclusters.contains(entry.second.node->subcluster);
        });

        std::map<std::string, Targets> all_targets; // by subcluster
        std::map<std::string, Mounts> all_mount_points;
        for (auto& [name, client] : clients_) {
            if (!client.modules)
                continue; // nobody knows whether it is a client
            if (client.servers) {
                get_targets(client.servers->stderr, client.targets);
                get_targets(client.servers->stdout, client.targets);
            }
            if (client.stripes)
                client.mounts = get_mount_points(client.stripes->stdout);
            for (const auto& [target, is_active] : client.targets)
                all_targets[client.node->subcluster][target] = false;
            for (const auto& [place, mount] : client.mounts)
                all_mount_points[client.node->subcluster][place] = {};
        }
        for (auto& [name, client] : clients_) {
            const Targets& targets = all_targets[client.node->subcluster];
            const Mounts& mounts = all_mount_points[client.node->subcluster];
            client.targets.insert(targets.begin(), targets.end());
            client.mounts.insert(mounts.begin(), mounts.end());
            send_client(client);
        }
        return true;
    }

private:
    struct Client {
        const Node* node = nullptr;
        const Row *modules = nullptr, *servers = nullptr, *stripes = nullptr;
        Targets targets;
        Mounts mounts;
    };

    // False when a provider didn't run. Of several results of a node the first counts.
    bool get_tavish_provider_rows() {
        static constexpr std::pair<const char*, const Row * Client::*> providers[] = {
            {"lsmod", &Client::modules},
            {"tavish_check_servers", &Client::servers},
            {"tavish_stripe", &Client::stripes}};
        for (const auto& [provider, result] : providers) {
            if (rows(provider).empty())
                return false;
            for (const Row& row : rows(provider)) {
                const Node* node = node_of(row);
                if (!node || !is_compute_node(*node) || !has_answered(row))
                    continue;
                Client& client = clients_[node->name];
                client.node = node;
                if (!(client.*result))
                    client.*result = &row;
            }
        }
        return true;
    }

    void send_client(const Client& client) {
        const auto has_time = [](const Row* row) { return row && row->timestamp > 0; };
        if (has_time(client.modules))
            send("TAVISH", *client.modules,
                 {{"kernel_modules_loaded",
                   get_kernel_modules_loaded(*client.modules) ? "ok" : "error"}});
        if (has_time(client.servers))
            for (const auto& [target, is_active] : client.targets)
                send("TAVISH_TARGET", *client.servers,
                     {{"target", target}, {"active", bool_to_str(is_active)}});
        if (has_time(client.stripes))
            for (const auto& [place, mount] : client.mounts)
                send("TAVISH_MOUNT_POINT", *client.stripes,
                     {{"mount_point", place.mount_point},
                      {"fs_name", place.fs_name},
                      {"mounted", bool_to_str(mount.mounted)},
                      {"num_object_targets", mount.num_object_targets},
                      {"write_object_targets", mount.write_object_targets}});
    }

    std::map<std::string, Client> clients_; // by node
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Tavish)
