#include "preprocessor/collector_settings.h"

#include "pimmet/xml.h"
#include "preprocessor/provider_options.h"
#include "setting_values.h"
#include "trindle/log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"

#include <map>
#include <set>

namespace gorv::preproc {

namespace {

// The first element of that name in any collector section.
xmlNode* find_setting(const xmlNode* root, const std::string& name) {
    for (const xmlNode* collector : xml::get_child_nodes(root, "collector"))
        if (xmlNode* found = xml::get_child_node(collector, name))
            return found;
    return nullptr;
}

template <std::size_t size>
void read_path(const xmlNode* setting, char (&path)[size]) {
    if (setting && !*path)
        set_path(path, str::wordexp(xml::get_content(setting)));
}

void read_limit(const xmlNode* setting, std::time_t& seconds) {
    if (setting && !read_seconds(setting, seconds))
        log::ErrorLog(log::WARNING)
            << place_of(setting) << "The " << xml::char_to_str(setting->name)
            << " of the collector is no number of seconds: " << xml::get_content(setting);
}

// Of providers that don't name their own.
void read_provider_timeout(const xmlNode* root, CollectConfig& collect) {
    const xmlNode* timeout = find_setting(root, "timeout");
    read_limit(timeout, collect.timeout);
    std::string scale;
    xml::get_attr(timeout, "scale", scale);
    look_up(SCALE_MAP_T, scale, collect.scale);
    name_unknown_word(SCALE_MAP_T, scale, timeout, "The scale of the collector's timeout");
}

// The main configuration's reader takes them, but a warning of it wouldn't be seen.
void name_unknown_switches(const xmlNode* root) {
    const std::map<std::string, bool> words = {{"on", true}, {"off", false}};
    for (const char* name : {"re-collect", "turn-off-environment-propagation"}) {
        const xmlNode* setting = find_setting(root, name);
        name_unknown_word(words, str::stripws(xml::get_content(setting)), setting, name);
    }
}

// Of what stands twice the first counts. Options of providers have a file of their own.
void name_unused_settings(const xmlNode* root) {
    std::set<std::string> used;
    for (const xmlNode* collector : xml::get_child_nodes(root, "collector"))
        for (const xmlNode* setting : xml::elements(collector)) {
            const std::string name = xml::char_to_str(setting->name);
            if (name == "provider" || !used.insert(name).second)
                log::ErrorLog(log::WARNING)
                    << place_of(setting) << "This <" << name << "> has no effect"
                    << (name == "provider" ? ": options of providers stand in a file that "
                                             "<standard_providers> or a definition names."
                                           : ", only the first one has.");
        }
}

void read_settings(const xmlNode* root, CollectConfig& collect) {
    name_unused_settings(root);
    name_unknown_switches(root);
    if (collect.network_interface.empty())
        collect.network_interface = xml::get_content(find_setting(root, "network_interface"));
    read_path(find_setting(root, "provider_auxiliary_path"), collect.provider_aux_path);
    read_path(find_setting(root, "provider_config_dir"), collect.provider_path);
    read_path(find_setting(root, "async_output_dir"), collect.provider_async_output_dir);

    read_provider_timeout(root, collect);
    const xmlNode* limit = find_setting(root, "gorv_collection_timeout");
    read_limit(limit, collect.gorv_collection_timeout);
    name_unknown_attributes(limit, {});
}

int read_section(Config& config, const std::string& path, bool collects) try {
    const xml::File file(path, config.common_opts.configxsd);
    if (!file) {
        log::ErrorLog(log::ERROR) << "Could not validate the xml file: " << path;
        return 1;
    }
    if (collects)
        read_settings(file.root(), config.collect_config);
    xmlNode* providers = find_setting(file.root(), "standard_providers");
    return !providers || parse_provider_tag(providers, config) ? 0 : 1;
} catch (const log::AlreadyLogged&) { // as of a path that doesn't expand
    return 1;
}

} // namespace

int read_config(Config& config, const std::string& path) {
    return read_section(config, path, true);
}

int read_standard_providers(Config& config, const std::string& path) {
    return read_section(config, path, false);
}

bool set_default_provider_paths(CollectConfig& collect, const std::string& install_root) {
    const auto set_default = [&](auto& target, const std::string& folder) {
        if (!*target)
            set_path(target, install_root + folder);
        return install_root.size() + folder.size() < sizeof target;
    };
    return set_default(collect.provider_path, installed::PROVIDERS) &&
           set_default(collect.provider_aux_path, installed::PROVIDER_AUXILIARY);
}

} // namespace gorv::preproc
