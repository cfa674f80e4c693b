// Collector settings, provider lists and provider option sets, for the front end, the
// collection and the provider runner.
#pragma once

#include "model/config.h"

#include <map>
#include <string>
#include <vector>

struct _xmlDoc;
struct _xmlNode;

namespace gorv::preproc {

// Reads the collector section of a main configuration file and the standard
// providers that it names. 0, or 1 after logging what is wrong. What the file
// doesn't say stays as it is, and so do paths and an interface that are set.
int read_config(Config& config, const std::string& path);

// The installation's own folders where no others are set. False when their paths are
// too long to be stored.
bool set_default_provider_paths(CollectConfig& collect, const std::string& install_root);

// Reads all option sets of a validated provider option file.
void update_provider_options(Config& config, _xmlDoc* options);

// The option sets of a provider (name in upper case), ready to run.
std::vector<ProcessedProviderAttributes> populate_option_vars_map(const Config& config,
                                                                  const std::string& provider);

// Sets the time-out, and the scale when there is a known one. False without a "timeout".
bool extract_timeout_and_scale(const std::map<std::string, std::string>& vars, long& timeout,
                               ScaleType& scale);

// Read a "providers" element into a definition, or a "standard_providers" element.
// False after logging what is wrong.
bool parse_provider_tag(_xmlNode* providers, Fwd& fwd, Config& config);
bool parse_provider_tag(_xmlNode* standard_providers, Config& config);

} // namespace gorv::preproc
