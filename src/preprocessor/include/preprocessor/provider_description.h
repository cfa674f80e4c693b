// The XML file that describes one provider. The front end reads it, and so does the provider
// runner on each node. doc/configuration.md lists its elements.
#pragma once

#include "model/config.h"

#include <string>

namespace gorv::preproc {

// Fills a fresh record; the configuration gives the time-out where the file names none.
// Anything but 0 is a failure, and was logged.
int read_provider_description(provider_config& provider, const std::string& path,
                              const Config& config, const std::string& auxiliary_path);

} // namespace gorv::preproc
