// Runs one provider on this node.
#pragma once

#include "collect/provider_output.h"
#include "model/config.h"
#include "model/provider.h"

#include <ctime>
#include <string>
#include <vector>

enum ProviderStatus : int {
    PROVIDER_DONE = 0, // the command ran, and the result tells how it ended
    PROVIDER_BAD_DESCRIPTION = -1,
    PROVIDER_BAD_NODES = -2, // the node file doesn't give the nodes that it needs
    PROVIDER_NOT_RUN = -3,
    PROVIDER_OTHER_MACHINE = -4, // it isn't for this architecture
};

// "variables" are assignments for the command, each with a blank behind it; a time-out
// among the attributes beats the description's.
ProviderStatus wrap_provider(const std::string& description, const gorv::Config& config,
                             const std::string& nodefile, provider_output& result,
                             const std::string& variables, const gorv::provider_info& info,
                             const gorv::BaseProviderAttributes& attributes);

// Seconds that a provider may take on so many nodes: never less than 60.
std::time_t calc_scaled_timeout(std::time_t base, int nodes, gorv::ScaleType scale);

namespace gorv::collect {

// The variable in which providers, and all that they start, have the run's folder.
inline const std::string RUN_DIR_VARIABLE = "GORV_RUN_DIR";

// The same for a provider with one of its option sets.
std::time_t provider_timeout(const provider_config& provider,
                             const BaseProviderAttributes& attributes, int nodes);

// A provider runs once for each of these; there is at least one.
std::vector<preproc::ProcessedProviderAttributes> option_sets(const Config& config,
                                                              const std::string& provider);

// What the shell runs for a provider. The environment script may be empty.
std::string provider_command(const provider_config& provider, const std::string& variables,
                             std::time_t timeout, const std::string& environment_script);

} // namespace gorv::collect
