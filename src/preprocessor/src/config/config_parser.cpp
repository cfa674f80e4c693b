#include "preprocessor/config_parser.h"

#include "config/analyzer_settings.h"
#include "config/datastores.h"
#include "pimmet/tags.h"
#include "pimmet/xml.h"
#include "setting_values.h"
#include "trindle/log.h"

namespace gorv::preproc {

namespace {

using log::ErrorLog;

bool read_report_extensions(xmlNode* root, Config& config) {
    xmlNode* extensions =
        xml::get_child_node(xml::get_child_node(root, "postprocessor"), "postproc_extensions");
    return !extensions ||
           xml::parse_pproc_tag(extensions, config.post_opts.postproc_extensions, config);
}

// Definitions that the user names take the place of those in the file.
bool read_fwds(xmlNode* root, Config& config) {
    auto& flags = config.common_opts.option_flags;
    if (flags[CommonOptions::FWD_CHOSEN])
        return true;
    const xmlNode* fwds =
        xml::get_child_node(xml::get_child_node(root, "plugins"), "framework_definitions");
    for (const std::string& name : xml::get_str_list(fwds, "framework_definition")) {
        flags.set(CommonOptions::FWD_CHOSEN);
        config.common_opts.fwd_attributes->fwd_file_list.push_back(name);
    }
    return true;
}

bool read_analyzer(xmlNode* root, Config& config) {
    const xmlNode* analyzer = xml::get_child_node(root, "analyzer");
    if (!analyzer)
        return true;
    CommonOptions& options = config.common_opts;
    if (options.log_level.empty())
        options.log_level = xml::get_str(analyzer, "log_level", "");
    if (ConfigParser::check_valid_log_level(options.log_level) != 0)
        return false;
    ConfigParser::set_log_level(options.log_level);

    if (options.node_group_path.empty())
        options.node_group_path = xml::get_str(analyzer, "node_group_configuration_file", "");
    read_analyzer_settings(analyzer, config);
    return true;
}

bool read_collector(xmlNode* root, Config& config) {
    const xmlNode* collector = xml::get_child_node(root, "collector");
    std::string& extension = config.collect_config.extension;
    extension = xml::get_str(collector, "extension", "");
    if (extension.empty())
        extension = "pdsh.so";
    if (extension.find('/') == std::string::npos)
        extension = config.layer_config.install_path + "/collect/kavro64/" + extension;

    const auto is_on = [&](const char* name) { return xml::get_str(collector, name, "") == "on"; };
    if (is_on("re-collect"))
        config.c_opts.is_recollect = true;
    if (is_on("turn-off-environment-propagation"))
        config.c_opts.env_propagation = false;
    return true;
}

} // namespace

int ConfigParser::parse_configuration_xml(Config& config) {
    CommonOptions& options = config.common_opts;
    if (options.configfile.empty())
        options.configfile = config.layer_config.install_path + "/etc/gorv.xml";
    const xml::File file(options.configfile, options.configxsd);
    if (!file) {
        ErrorLog(log::ERROR) << "Could not validate the xml file:" << options.configfile;
        return 1;
    }
    for (const auto read :
         {read_report_extensions, read_fwds, read_analyzer, read_datastores, read_collector})
        if (!read(file.root(), config))
            return 1;
    options.config_parsed = true;
    return 0;
}

int ConfigParser::load_default_fwds(Config& config) {
    if (config.common_opts.option_flags[CommonOptions::FWD_CHOSEN])
        return 0;
    if (config.operation_list[Config::ANALYZE] && !config.operation_list[Config::COLLECT]) {
        ErrorLog(log::ERROR) << "Please use the -F command line option to specify a Framework "
                                "Definition to analyze.";
        return 1;
    }
    config.common_opts.fwd_attributes->fwd_file_list.push_back(
        config.layer_config.install_path + util::CommonConstants::DEFAULT_FWD_PATH() +
        "health_base.xml");
    return 0;
}

int ConfigParser::check_valid_log_level(const std::string& name) {
    if (name.empty() || log::LOG_LEVEL_MAP.contains(name))
        return 0;
    ErrorLog(log::ERROR) << "Invalid value specified for log-level': " << name;
    return 1;
}

void ConfigParser::set_log_level(const std::string& name) {
    look_up(log::LOG_LEVEL_MAP, name, log::LOG_LEVEL);
}

} // namespace gorv::preproc
