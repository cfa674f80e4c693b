#include "config_option.h"

#include "preprocessor/config_parser.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <algorithm>
#include <cstddef>
#include <limits>

namespace gorvapi {

namespace {

using gorv::Config;
using gorv::log::ErrorLog;
using gorv::preproc::ConfigParser;

bool complicated_tag(Config&, const std::string& tag, const std::string&) {
    ErrorLog(gorv::log::ERROR)
        << "The tag \"" << tag
        << "\" is currently unsupported in the Kavro(R) Tessaly API function SetConfigOption. "
           "To use  more complex config options, please use a configuration file";
    return false;
}

bool bad_tag(const std::string& tag) {
    ErrorLog(gorv::log::ERROR) << "Invalid tag: " << tag;
    return false;
}

bool add_framework_definition(Config& config, const std::string&, const std::string& value) {
    config.common_opts.option_flags.set(gorv::CommonOptions::FWD_CHOSEN);
    auto& files = config.common_opts.fwd_attributes->fwd_file_list;
    if (std::ranges::find(files, value) == files.end())
        files.push_back(value);
    return true;
}

bool set_re_collect(Config& config, const std::string&, const std::string& value) {
    if (value != "on" && value != "off") {
        ErrorLog(gorv::log::ERROR)
            << "Invalid value for re-collect. Valid options are \"on\" and \"off.\"";
        return false;
    }
    config.c_opts.is_recollect = value == "on";
    return true;
}

bool set_log_level(Config& config, const std::string&, const std::string& value) {
    if (ConfigParser::check_valid_log_level(value) != 0)
        return false;
    config.common_opts.log_level = value;
    ConfigParser::set_log_level(value);
    return true;
}

bool add_parameter(Config& config, const std::string& tag, const std::string& value) {
    const std::string name = gorv::str::split(tag, '.').back();
    auto& parameters = config.layer_config.config_params;
    std::erase_if(parameters, [&](const auto& known) { return known.key == name; });
    parameters.push_back({"", "", "", name, {value}});
    return true;
}

template <auto field>
bool set_directory(Config& config, const std::string&, const std::string& value) {
    gorv::set_path(config.collect_config.*field, value);
    return true;
}

bool set_interface(Config& config, const std::string&, const std::string& value) {
    config.collect_config.network_interface = value;
    return true;
}

constexpr std::size_t ANY = std::numeric_limits<std::size_t>::max();

struct ConfigOption {
    const char* name; // the tag's second part, or its second and third
    std::size_t least_parts, most_parts;
    bool (*apply)(Config&, const std::string& tag, const std::string& value);
};

using gorv::CollectConfig;

constexpr ConfigOption config_options[] = {
    {"plugins.framework definitions", 4, 4, add_framework_definition},
    {"analyzer.re-collect", 3, 3, set_re_collect},
    {"analyzer.log_level", 3, 3, set_log_level},
    {"analyzer.config", 4, 4, add_parameter},
    {"analyzer.config", 5, ANY, complicated_tag},
    {"collector.async_output_dir", 3, 3, set_directory<&CollectConfig::provider_async_output_dir>},
    {"collector.provider_config_dir", 3, 3, set_directory<&CollectConfig::provider_path>},
    {"collector.provider_auxilary_path", 3, 3, set_directory<&CollectConfig::provider_aux_path>},
    {"collector.network_interface", 3, 3, set_interface},
    {"collector.extension", 3, ANY, complicated_tag},
    {"collector.timeout", 3, ANY, complicated_tag},
    {"postprocessor", 2, ANY, complicated_tag},
    {"database", 2, ANY, complicated_tag},
};

} // namespace

bool set_config_option(Config& config, const std::string& tag, const std::string& value) {
    const std::vector<std::string> parts = gorv::str::split(tag, '.');
    if (parts.empty())
        return false;
    if (parts[0] != "configuration" || parts.size() == 1)
        return bad_tag(tag);
    const std::string section = parts[1];
    const std::string name = parts.size() > 2 ? section + "." + parts[2] : section;
    const auto option = std::ranges::find_if(config_options, [&](const ConfigOption& option) {
        return (option.name == name || option.name == section) &&
               option.least_parts <= parts.size() && parts.size() <= option.most_parts;
    });
    return option == std::end(config_options) ? bad_tag(tag) : option->apply(config, tag, value);
}

} // namespace gorvapi
