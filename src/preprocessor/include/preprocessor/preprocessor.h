// The configuration stage of every run: command line, files, definitions, providers,
// datastores, node groups.
#pragma once

#include "model/config.h"
#include "preprocessor/fwd_parser.h"
#include "preprocessor/options.h"

#include <map>
#include <string>
#include <vector>

namespace gorv {
namespace preproc {

class Preprocessor {
public:
    // Help, the version or a listing was printed, and that is all.
    static constexpr int NOTHING_TO_RUN = 2;

    // Fills the configuration. 0: the stages of operation_list may start; 1: an error
    // was reported; or NOTHING_TO_RUN.
    // While api_ctrl_enabled is set the command line isn't looked at.
    int Run(Config& config, int argc, char** argv);

    // "gorv generate_rules FILE": reads the rule descriptions. Needs set_defaults_in_config
    // and update_paths, not Run.
    static int cmd_generate_solutions(int argc, char** argv, Config& config);

    // The installation root where none is set, and its configuration file.
    static void set_defaults_in_config(Config& config);
    static void update_paths(Config& config);

    // As read_provider_description (provider_description.h).
    static int parse_provider_config_xml(provider_config& provider, const std::string& path,
                                         const Config& config, const std::string& auxiliary_path);

private:
    int ProcessCommand(int argc, char** argv, Config& config);
    int ProcessArgs(int argc, char** argv, Config& config);
    int read_configuration(Config& config);

    Options options_parse;
    FWDParser fwd_parse;
};

} // namespace preproc

// For the embedding API: the defaults that every run begins with.
void init_api_config(Config& config);

// Adds a suppression for each combination of the "nodes", "severities" and
// "message_ids" of each description. False at the first unknown severity.
bool set_suppressions(
    Config& config,
    const std::vector<std::map<std::string, std::vector<std::string>>>& descriptions);

} // namespace gorv
