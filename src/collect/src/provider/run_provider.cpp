#include "collect/run_provider.h"

#include "model/node.h"
#include "pimmet/command.h"
#include "pimmet/shared_file.h"
#include "preprocessor/provider_description.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <sys/time.h>
#include <sys/utsname.h>

#include <algorithm>
#include <cstdint>
#include <limits>
#include <sstream>

using namespace gorv;
using namespace gorv::collect;

namespace {

bool fits_machine(const provider_config& provider) {
    if (provider.target_arch == ARCH_ANY)
        return true;
    utsname machine{};
    if (uname(&machine) != 0) {
        log::ErrorLog(log::ERROR) << "Unable to acquire machine data using uname.\n";
        return true;
    }
    return provider.target_arch == ARCH_X86_64 && std::string(machine.machine) == "x86_64";
}

// Sets the count and the names, with ", " between them, if the file lists any node. A count
// that the record of a result can't hold becomes the highest that it can.
void read_nodefile_csv(const std::string& nodefile, std::uint16_t& count, std::string& csv) {
    std::istringstream file(shared_file::read(nodefile).value_or(""));
    node::Nodelist list;
    if (!list.parse(file) || list.nodes.empty())
        return;
    count = static_cast<std::uint16_t>(
        std::min<std::size_t>(list.nodes.size(), std::numeric_limits<std::uint16_t>::max()));
    csv = str::vect_to_str({list.nodes.begin(), list.nodes.end()}, ", ");
}

bool check_provider_nodes(const provider_config& provider, std::size_t nodes) {
    const std::string name = "'" + provider.baseinfo.provider_name + "'";
    if (provider.min_nodes < 2)
        return true;
    const auto refused = [](const std::string& why) {
        log::ErrorLog(log::ERROR) << why;
        return false;
    };
    if (provider.nodefile_path.empty())
        return refused("No nodelist provided for a data provider that requires a cluster: " + name);
    if (nodes == 0)
        return refused("Unable to read nodefile for data provider " + name);
    if (nodes < provider.min_nodes)
        return refused("Minimum number of nodes required to run data provider " + name +
                       " not met.");
    if (nodes > provider.max_nodes)
        log::ErrorLog(log::WARNING)
            << "Nodefile contains more nodes than required by the data provider: " << name;
    return true;
}

bool run_provider_direct(const provider_config& provider, const std::string& text,
                         std::time_t timeout, provider_output& result) {
    log::ErrorLog(log::DEBUG) << "About to run data provider '" << text
                              << "'. Command will time out in " << timeout << " second(s).";
    util::cmd command(text, timeout);
    if (command.popen3() != 0) {
        log::ErrorLog(log::ERROR) << str::errno_text("Error executing popen3");
        return false;
    }
    provider::header& header = result.header;
    if (gettimeofday(&header.timestamp, nullptr) != 0) {
        log::ErrorLog(log::ERROR) << str::errno_text("Error getting time");
        return false;
    }
    const std::string& name = provider.baseinfo.provider_name;
    if (command.exit_status() != 0)
        log::ErrorLog(log::INFO) << "exit status from data provider '" << name << "' is '"
                                 << command.exit_status() << "'";
    if (command.timed_out())
        log::ErrorLog(log::ERROR) << "Data provider '" << name << "' has run out of time.";
    if (command.too_long())
        log::ErrorLog(log::ERROR) << "Data provider '" << name
                                  << "' was ended: it printed more than "
                                  << (util::cmd::LENGTH_LIMIT >> 20) << " MB.";
    result.update_name(name);
    result.stdout.assign(command.out().begin(), command.out().end());
    result.stderr.assign(command.err().begin(), command.err().end());
    header.ret = command.exit_status();
    header.encoding = provider.encoding;
    header.duration = command.duration();
    header.stdout_size = static_cast<std::int64_t>(result.stdout.size());
    header.stderr_size = static_cast<std::int64_t>(result.stderr.size());
    header.version = provider.version;
    return true;
}

} // namespace

ProviderStatus wrap_provider(const std::string& description, const Config& config,
                             const std::string& nodefile, provider_output& result,
                             const std::string& variables, const provider_info& info,
                             const BaseProviderAttributes& attributes) {
    provider_config provider;
    if (preproc::read_provider_description(provider, description, config, info.provider_aux_path) !=
        0)
        return PROVIDER_BAD_DESCRIPTION;
    if (!fits_machine(provider))
        return PROVIDER_OTHER_MACHINE;
    provider.nodefile_path = nodefile;
    std::uint16_t nodes = 0;
    std::string names;
    read_nodefile_csv(nodefile, nodes, names);
    if (!check_provider_nodes(provider, nodes))
        return PROVIDER_BAD_NODES;

    // A provider for single nodes may come without a node file: it runs on this one.
    if (nodes > 0)
        result.header.num_nodes = nodes;
    result.nodes_csv = names;
    result.header.nodes_csv_size = static_cast<std::int64_t>(result.nodes_csv.size());

    const std::time_t timeout = provider_timeout(provider, attributes, result.header.num_nodes);
    const std::string command =
        provider_command(provider, variables, timeout, config.c_opts.env_shared_file);
    return run_provider_direct(provider, command, timeout, result) ? PROVIDER_DONE
                                                                   : PROVIDER_NOT_RUN;
}
