#include "model/result_header.h"
#include "pimmet/xml.h"
#include "preprocessor/provider_description.h"
#include "preprocessor/provider_options.h"
#include "setting_values.h"
#include "trindle/files.h"
#include "trindle/log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"
#include "trindle/wrap.h"

#include <fstream>
#include <iterator>
#include <set>

namespace gorv::preproc {

namespace {

using log::ErrorLog;

// Reads the option sets of the file that the element names, if it names one.
bool read_option_file(const xmlNode* element, Config& config) {
    const std::string& root = config.layer_config.install_path;
    CommonOptions& common = config.common_opts;
    std::string file, directory;
    if (!xml::get_attr(element, "config_file", file))
        return true;
    if (common.option_flags[CommonOptions::PROVIDER_OPTION_FILE_SEEN]) {
        ErrorLog(log::ERROR) << "Only one provider configuration file supported. Merge the custom "
                                "provider configuration files into one file and re-run the "
                                "analysis.";
        return false;
    }
    common.option_flags.set(CommonOptions::PROVIDER_OPTION_FILE_SEEN);

    const std::string path = xml::get_attr(element, "config_path", directory)
                                 ? str::wordexp(directory + "/" + file)
                                 : root + installed::PROVIDERS + "/" + str::wordexp(file);
    const xml::File options(path, root + installed::PROVIDER_OPTIONS_SCHEMA);
    if (!options) {
        log::tell("Could not validate the xml file\n:" + path);
        return false;
    }
    common.p_configfile = fs::abspath(path); // the nodes read it from another directory
    ErrorLog(log::DEBUG) << "Provider custom xml: " << path;
    update_provider_options(config, options.document());
    return true;
}

// False when results would be stored under another name, where nobody finds them.
bool check_names(const std::vector<std::string>& names) {
    constexpr std::size_t most = sizeof provider::header::name - 1;
    for (const std::string& name : names)
        if (name.size() > most) {
            ErrorLog(log::ERROR) << "The name of a provider can't be longer than " << most
                                 << " letters: " << name;
            return false;
        }
    return true;
}

// The first definition that names a provider says where its description lies. A site may replace
// one of the installation's so.
void tell_unread_description(const provider_info& known, const Fwd& fwd, const std::string& root) {
    if (real_path(fwd.provider_path) == real_path(root + installed::PROVIDERS))
        return;
    const auto path_in = [&](const std::string& folder) {
        return folder + "/" + known.provider_name + ".xml";
    };
    const auto content = [](const std::string& path) {
        std::ifstream file(path);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    const std::string read = path_in(known.provider_path), unread = path_in(fwd.provider_path);
    const std::string text = content(read), other = content(unread);
    if (!text.empty() && !other.empty() && text != other)
        ErrorLog(log::WARNING) << fwd.full_path << ": The provider " << known.provider_name
                               << " runs as " << read << " says. " << unread << " has no effect.";
}

void log_names(const std::vector<std::string>& names) {
    const std::set<std::string> sorted(names.begin(), names.end());
    if (!sorted.empty())
        ErrorLog(log::DEBUG) << str::word_wrap(
            "provider(s): " + str::vect_to_str({sorted.begin(), sorted.end()}, ", "), 80, "");
}

} // namespace

bool parse_provider_tag(xmlNode* providers, Fwd& fwd, Config& config) {
    if (!read_option_file(providers, config))
        return false;
    const std::vector<std::string> names = xml::get_str_list(providers, "provider");
    if (names.empty())
        return true;
    if (!check_names(names))
        return false;

    Fwd::provider_group group;
    group.insert_attribute("dependency_type", "non-blocking");
    for (const std::string& name : names) {
        auto& provider = config.common_opts.m_provider_configs[name];
        if (!provider) {
            provider = std::make_shared<provider_config>();
            provider->baseinfo.provider_name = name;
            provider->baseinfo.provider_path = fwd.provider_path;
            provider->baseinfo.provider_aux_path = fwd.provider_aux_path;
        }
        tell_unread_description(provider->baseinfo, fwd, config.layer_config.install_path);
        provider->nb_fwd_list.insert(fwd.fwdNode);
        group.push_back(provider);
    }
    fwd.pgroups.push_back(std::move(group));
    log_names(names);
    return true;
}

bool parse_provider_tag(xmlNode* standard_providers, Config& config) {
    if (!read_option_file(standard_providers, config))
        return false;
    const std::string& root = config.layer_config.install_path;
    const std::vector<std::string> names = xml::get_str_list(standard_providers, "provider");
    if (!check_names(names))
        return false;
    for (const std::string& name : names) {
        if (config.common_opts.m_provider_configs.contains(name))
            continue;
        auto provider = std::make_shared<provider_config>();
        provider_info& info = provider->baseinfo;
        info.provider_name = name;
        info.provider_path = root + installed::PROVIDERS;
        info.provider_aux_path = root + installed::PROVIDER_AUXILIARY;
        info.provider_cfg_file = real_path(info.provider_path + "/" + name + ".xml");
        if (read_provider_description(*provider, info.provider_cfg_file, config,
                                      info.provider_aux_path) != 0)
            return false;
        config.common_opts.m_provider_configs.emplace(name, provider);
    }
    log_names(names);
    return true;
}

} // namespace gorv::preproc
