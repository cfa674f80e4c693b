// Loads framework definitions with everything that they include, and lists them.
#pragma once

#include "model/config.h"

#include <map>
#include <string>

namespace gorv::preproc {

class FWDParser {
public:
    // Loads the chosen definitions, then the report and knowledge-base configurations
    // that they name. "refresh" takes the default paths from the installation first.
    // 0, or 1 after logging what is wrong.
    int load_fwds(Config& config, bool refresh);

    // "list" prints all definitions by folder, any other name that definition and
    // what it includes. False when that can't be loaded. Always refreshes.
    bool print_fwds_with_rules(const std::string& name, Config& config);

    // Set the paths below: to those of the installation, or to others.
    void update_defaults(const Config& config);
    void set_default_paths(const std::string& xsd, const std::string& plugins,
                           const std::string& kb, const std::string& providers,
                           const std::string& auxiliary, const std::string& includes);

    std::string default_xsd_path;    // the schema of definitions
    std::string default_plugin_path; // without effect: xml::parse_aExt_tag takes the installation's
    // Folders for definitions that name none.
    std::string default_kb_path;
    std::string default_pcfg_dir;   // descriptions of providers
    std::string default_p_aux_path; // what they need besides
    std::string default_cfg_dir;    // where the relative paths of includes begin

    // Codes of a definition's elements, for other programs: the loader goes by the names.
    inline static const std::map<std::string, int> node_types = {
        {"providers", 0}, {"message_catalogs", 1}, {"analyzer_extension", 2}, {"kb_mods", 4}};
};

} // namespace gorv::preproc
