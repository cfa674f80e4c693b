// Runs one provider on this node.
#pragma once

#include "collect/provider_output.h"
#include "model/config.h"
#include "model/provider.h"

#include <ctime>
#include <string>

// 0: the command ran and "result" tells how it ended. -1: the description can't be read.
// -2: the node file doesn't give the nodes that the provider needs. -3: the command
// couldn't be run. -4: the provider isn't for this architecture.
//
// "variables" are assignments for the command, each with a blank behind it; a time-out
// among the attributes beats the description's.
int wrap_provider(const std::string& description, const gorv::Config& config,
                  const std::string& nodefile, provider_output& result,
                  const std::string& variables, const gorv::provider_info& info,
                  const gorv::BaseProviderAttributes& attributes);

// Seconds that a provider may take on so many nodes: never less than 60.
std::time_t calc_scaled_timeout(std::time_t base, int nodes, gorv::ScaleType scale);

// What the shell runs for a provider. The environment script may be empty.
std::string provider_command(const gorv::provider_config& provider, const std::string& variables,
                             std::time_t timeout, const std::string& environment_script);
