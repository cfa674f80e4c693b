#include "preprocessor/config_parser.h"

#include "config/analyzer_settings.h"
#include "config/datastores.h"
#include "pimmet/tags.h"
#include "pimmet/xml.h"
#include "setting_values.h"
#include "trindle/log.h"
#include "trindle/strings.h"

namespace gorv::preproc {

namespace {

using log::ErrorLog;

bool parse_tag_postproc(const xmlNode* root, Config& config) {
    xmlNode* extensions =
        xml::get_child_node(xml::get_child_node(root, "postprocessor"), "postproc_extensions");
    return !extensions ||
           xml::parse_pproc_tag(extensions, config.post_opts.postproc_extensions, config);
}

// Definitions that the user names take the place of those in the file.
void parse_tag_fwd(const xmlNode* root, CommonOptions& options) {
    if (options.option_flags[CommonOptions::FWD_CHOSEN])
        return;
    const xmlNode* fwds =
        xml::get_child_node(xml::get_child_node(root, "plugins"), "framework_definitions");
    for (const std::string& name : xml::get_str_list(fwds, "framework_definition")) {
        options.option_flags.set(CommonOptions::FWD_CHOSEN);
        options.fwd_attributes->fwd_file_list.push_back(name);
    }
}

bool parse_tag_log(const xmlNode* analyzer, CommonOptions& options) {
    if (options.log_level.empty())
        options.log_level = xml::get_str(analyzer, "log_level", "");
    if (ConfigParser::check_valid_log_level(options.log_level) != 0)
        return false;
    ConfigParser::set_log_level(options.log_level);
    return true;
}

void parse_tag_nodegroup(const xmlNode* analyzer, CommonOptions& options) {
    if (options.node_group_path.empty())
        options.node_group_path = xml::get_str(analyzer, "node_group_configuration_file", "");
}

void parse_tag_collect(const xmlNode* collector, Config& config) {
    std::string& extension = config.collect_config.extension;
    extension = xml::get_str(collector, "extension", "");
    if (extension.empty())
        extension = "pdsh.so";
    if (extension.find('/') == std::string::npos)
        extension = config.layer_config.install_path + installed::LAUNCHERS + "/" + extension;
}

// read_config names other words than "on" and "off".
bool is_on(const xmlNode* collector, const std::string& name) {
    return str::stripws(xml::get_str(collector, name, "")) == "on";
}

void parse_tag_recollect(const xmlNode* collector, CollectOptions& options) {
    options.is_recollect |= is_on(collector, "re-collect");
}

void parse_tag_env_prop(const xmlNode* collector, CollectOptions& options) {
    options.env_propagation &= !is_on(collector, "turn-off-environment-propagation");
}

} // namespace

int ConfigParser::parse_configuration_xml(Config& config) try {
    CommonOptions& options = config.common_opts;
    if (options.configfile.empty())
        options.configfile = config.layer_config.install_path + installed::CONFIGURATION;
    const xml::File file(options.configfile, options.configxsd);
    if (!file) {
        ErrorLog(log::ERROR) << "Could not validate the xml file:" << options.configfile;
        return 1;
    }
    if (!parse_tag_postproc(file.root(), config))
        return 1;
    parse_tag_fwd(file.root(), options);
    if (const xmlNode* analyzer = xml::get_child_node(file.root(), "analyzer")) {
        if (!parse_tag_log(analyzer, options))
            return 1;
        parse_tag_nodegroup(analyzer, options);
        parse_tag_config(analyzer, config);
    }
    settle_data_age(config);
    if (!parse_tag_db(file.root(), config) || !configure_tag_db(config))
        return 1;
    const xmlNode* collector = xml::get_child_node(file.root(), "collector");
    parse_tag_collect(collector, config);
    parse_tag_recollect(collector, config.c_opts);
    parse_tag_env_prop(collector, config.c_opts);
    options.config_parsed = true;
    return 0;
} catch (const log::AlreadyLogged&) {
    return 1;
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
