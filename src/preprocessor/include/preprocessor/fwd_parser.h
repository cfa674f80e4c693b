// Loads framework definitions with everything that they include, and lists them.
#pragma once

#include "model/config.h"

#include <memory>
#include <string>

namespace gorv::preproc {

class FWDParser {
public:
    // Loads the chosen definitions, then the report and knowledge-base configurations
    // that they name. 0, or 1 after logging what is wrong.
    int load_fwds(Config& config, bool refresh_defaults);

    // "list" prints all definitions by folder, any other name that definition and
    // what it includes.
    void print_fwds_with_rules(const std::string& name, Config& config);

    // Takes the default folders from the installation root.
    void update_defaults(const Config& config);

private:
    std::string default_xsd_path;
    std::string default_plugin_path;
    std::string default_kb_path;
    std::string default_pcfg_dir;
    std::string default_p_aux_path;
    std::string default_cfg_dir;
};

} // namespace gorv::preproc
