// Lists of providers and the option sets that they run with.
#pragma once

#include "model/config.h"

#include <map>
#include <string>
#include <vector>

struct _xmlDoc;
struct _xmlNode;
struct _xmlXPathContext;

namespace gorv::preproc {

// Reads all option sets of a validated provider option file.
void update_provider_options(Config& config, _xmlDoc* options);
// The same for the document behind an XPath context.
void update_provider_options(Config& config, _xmlXPathContext* options);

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
