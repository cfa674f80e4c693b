// The collector section of a main configuration file. The configuration stage of every tool reads
// it once, and so does the provider runner on each node.
#pragma once

#include "model/config.h"

#include <string>

namespace gorv::preproc {

// Reads the section and the standard providers that it names. 0, or 1 after logging what is wrong.
// What the file doesn't say stays as it is, and so do paths and an interface that are set.
int read_config(Config& config, const std::string& path);
// Reads only these providers, for a run that doesn't collect.
int read_standard_providers(Config& config, const std::string& path);

// Takes the installation's folders for providers where no others are set. False when their paths
// are too long to be stored.
bool set_default_provider_paths(CollectConfig& collect, const std::string& install_root);

} // namespace gorv::preproc
