#include "preprocessor/provider_description.h"

#include "pimmet/nodelist.h"
#include "pimmet/xml.h"
#include "setting_values.h"
#include "trindle/log.h"
#include "trindle/numbers.h"
#include "trindle/paths.h"
#include "trindle/strings.h"

#include <libxml/xpath.h>
#include <unistd.h>

#include <cerrno>
#include <cmath>
#include <cstdint>
#include <limits>
#include <map>
#include <set>
#include <stdexcept>

namespace gorv::preproc {

namespace {

using log::ErrorLog;

const std::map<std::string, target_arch_t> architectures = {{"x86_64", ARCH_X86_64},
                                                            {"X86_64", ARCH_X86_64},
                                                            {installed::ARCHITECTURE, ARCH_X86_64},
                                                            {"any", ARCH_ANY},
                                                            {"ANY", ARCH_ANY}};

const std::map<std::string, target_cluster_arch_t> cluster_architectures = {
    {"uniform", CLUSTER_UNIFORM},
    {"UNIFORM", CLUSTER_UNIFORM},
    {"any", CLUSTER_ANY},
    {"ANY", CLUSTER_ANY}};

// All elements of a description, with their attributes.
const std::map<std::string, std::set<std::string>> elements = {{"architecture", {"cluster"}},
                                                               {"command", {}},
                                                               {"configuration", {}},
                                                               {"encoding", {}},
                                                               {"max_nodes", {}},
                                                               {"min_nodes", {}},
                                                               {"nodelist", {"method", "number"}},
                                                               {"role", {}},
                                                               {"success_codes", {}},
                                                               {"timeout", {"scale"}},
                                                               {"version", {}}};

// FILE in the text stands for the description's path.
void warn(const std::string& text, const std::string& path) {
    ErrorLog(log::WARNING) << str::replace(text, "FILE", path);
}

// Counts are 16 bits wide; of a larger one the low bits remain. 0 for what is no number.
template <class Count>
void read_count(xmlNode* element, const std::string& path, Count& count) {
    const double value = xmlXPathCastNodeToNumber(element);
    count = std::abs(value) <= std::numeric_limits<std::int32_t>::max() ? Count(std::int32_t(value))
                                                                        : 0;
    if (count != value)
        ErrorLog(log::WARNING) << "The " << xml::char_to_str(element->name) << " in '" << path
                               << "' can't be \"" << xml::get_content(element)
                               << "\", which counts as " << count << ".";
}

void read_architecture(xmlNode* element, const std::string& path, provider_config& provider) {
    if (!look_up(architectures, xml::get_content(element), provider.target_arch))
        warn("Unknown architecture element in 'FILE'. Using the default instead (Will run on "
             "all architectures)",
             path);
    std::string cluster;
    if (xml::get_attr(element, "cluster", cluster) &&
        !look_up(cluster_architectures, cluster, provider.target_cluster_arch))
        warn("Unknown cluster attribute in 'FILE'. Using the default instead (will use a "
             "cluster of nodes with any architecture",
             path);
}

void read_command(xmlNode* element, const std::string&, provider_config& provider) {
    provider.command = xml::get_content(element);
}

void read_encoding(xmlNode* element, const std::string& path, provider_config& provider) {
    if (!look_up(provider::encoding_map, xml::get_content(element), provider.encoding))
        warn("Unknown encoding element in 'FILE'. Using the default instead.", path);
}

void read_max_nodes(xmlNode* element, const std::string& path, provider_config& provider) {
    read_count(element, path, provider.max_nodes);
}

void read_min_nodes(xmlNode* element, const std::string& path, provider_config& provider) {
    read_count(element, path, provider.min_nodes);
}

void read_version(xmlNode* element, const std::string& path, provider_config& provider) {
    std::int16_t version = 0;
    read_count(element, path, version);
    provider.version = version;
}

void read_timeout(xmlNode* element, const std::string& path, provider_config& provider) {
    if (!read_seconds(element, provider.timeout)) {
        warn("The timeout in 'FILE' is no number of seconds. Using the default instead.", path);
        return;
    }
    provider.scale = SCALE_CONSTANT;
    std::string scale;
    if (xml::get_attr(element, "scale", scale) && !look_up(SCALE_MAP_T, scale, provider.scale))
        ErrorLog(log::WARNING) << "Timeout scaling option '" << scale
                               << "' did not match known options, using default scaling value: "
                               << path;
}

void read_nodelist(xmlNode* element, const std::string& path, provider_config& provider) {
    std::string method, permutations;
    if (xml::get_attr(element, "method", method)) {
        if (!look_up(nodelist_method_map, method, provider.nodelist_method))
            warn("Invalid value for method attribute in 'FILE'. Valid values are: "
                 "none, rotate_right, rotate_left, round_robin, random",
                 path);
        ErrorLog(log::DEBUG) << "Using nodelist method: " << provider.nodelist_method;
    }
    if (xml::get_attr(element, "number", permutations))
        provider.number_permutations =
            str::get_num_permutations_from_string(permutations, provider.number_permutations, path);
}

// Settings of which the first element counts.
struct Setting {
    const char* name;
    const char* repeated; // what to say when there are more
    void (*read)(xmlNode* element, const std::string& path, provider_config& provider);
};

const Setting settings[] = {
    {"architecture", "Multiple architecture elements found in 'FILE'. Using the first one.",
     read_architecture},
    {"command", "Multiple command elements in 'FILE'. Using first one.", read_command},
    {"encoding", "Multiple encoding elements found in 'FILE'. Using the first one.", read_encoding},
    {"max_nodes", "Multiple max node elements in 'FILE'. Using first one.", read_max_nodes},
    {"min_nodes", "Multiple min node elements in 'FILE'. Using first one.", read_min_nodes},
    {"version", "Multiple version elements in 'FILE'. Using first one.", read_version},
    {"timeout", "Multipe timeout value elements in 'FILE'. Using first one.", read_timeout},
    {"nodelist", "Multiple nodelist tags in 'FILE'. Using first one.", read_nodelist},
};

// They may stand in any "configuration" element of the file.
std::vector<xmlNode*> find_setting(const xml::File& file, const std::string& name) {
    return xml::find_all(file.document(), "//configuration/" + name);
}

void name_unknown_words(const xml::File& file) {
    for (const xmlNode* element : find_setting(file, "*")) {
        const std::string name = xml::char_to_str(element->name);
        const auto known = elements.find(name);
        if (known == elements.end())
            ErrorLog(log::WARNING)
                << place_of(element) << "Unknown element <" << name << ">. It has no effect.";
        else
            name_unknown_attributes(element, known->second);
    }
}

// Success is 0, and what the description adds.
void read_success_codes(const xmlNode* root, const std::string& path, provider_config& provider) {
    provider.success_codes.insert(0);
    const xmlNode* codes = xml::get_child_node(root, "success_codes");
    std::string loose;
    if (xml::get_txt(codes, loose); !str::stripws(loose).empty())
        ErrorLog(log::WARNING) << place_of(codes)
                               << "Each of the success_codes wants an <entry>. \""
                               << str::stripws(loose) << "\" has no effect.";
    for (const std::string& text : xml::get_str_list(codes, "entry")) {
        try {
            std::size_t used = 0;
            const int code = std::stoi(text, &used);
            if (used == text.size()) {
                provider.success_codes.insert(code);
                continue;
            }
        } catch (const std::logic_error&) { // no number, or none that fits
        }
        ErrorLog(log::WARNING) << "Invalid value " << text << " for succesfull exit code in "
                               << path << ", ignoring";
    }
}

// Any text is a role: a node file may give it to nodes.
void read_roles(const xml::File& file, provider_config& provider) {
    for (const xmlNode* element : find_setting(file, "role"))
        if (const std::string role = str::stripws(xml::get_content(element)); !role.empty())
            provider.roles_to_run_on.insert(role);
    if (provider.roles_to_run_on.empty())
        for (const auto& [role, bit] : node::role_str_map)
            provider.roles_to_run_on.insert(role);
}

// Whether the settings fit together.
bool check(provider_config& provider) {
    if (provider.max_nodes < provider.min_nodes) {
        ErrorLog(log::ERROR) << "Can not create cluster with a minimum of " << provider.min_nodes
                             << " and maximum of " << provider.max_nodes << " nodes";
        return false;
    }
    if (provider.min_nodes >= 2 && provider.target_cluster_arch == CLUSTER_ANY &&
        provider.target_arch != ARCH_ANY) {
        provider.target_arch = ARCH_ANY;
        ErrorLog(log::ERROR) << "Can not set a specific target architecture for a cluster provider "
                                "when there are no specific architecture requirements on the "
                                "cluster nodes";
        return false;
    }
    return true;
}

bool read_description(const std::string& path, const Config& config, provider_config& provider) {
    const xml::File file(path);
    if (!file) {
        ErrorLog(log::ERROR) << "xml parse error: '" << path << "'";
        return false;
    }
    provider.baseinfo.provider_cfg_file = path;
    std::string name = str::basename(path);
    if (name.ends_with(".xml"))
        name.erase(name.size() - 4);
    provider.baseinfo.provider_name = name.substr(0, 64); // what the record of a result holds
    provider.timeout = config.collect_config.timeout;
    provider.scale = config.collect_config.scale;

    for (const Setting& setting : settings) {
        const auto elements = find_setting(file, setting.name);
        if (elements.size() > 1)
            warn(setting.repeated, path);
        if (!elements.empty())
            setting.read(elements.front(), path, provider);
    }
    if (find_setting(file, "command").empty()) {
        ErrorLog(log::ERROR) << "No command element in '" << path << "'";
        return false;
    }
    read_success_codes(file.root(), path, provider);
    read_roles(file, provider);
    name_unknown_words(file);
    return check(provider);
}

} // namespace

int read_provider_description(provider_config& provider, const std::string& path,
                              const Config& config, const std::string& auxiliary_path) {
    provider.baseinfo.provider_aux_path = auxiliary_path;
    const int error = access(path.c_str(), R_OK) == 0 ? 0 : errno;
    if (error != 0)
        ErrorLog(log::DEBUG) << "provider xml file not readable: '" << path << "'";
    else if (read_description(path, config, provider))
        return 0;

    const std::string text = "Error reading provider configuration '" + path + "'";
    ErrorLog(log::ERROR) << (error != 0 ? str::errno_text(text, error) : text);
    return error != 0 ? -error : 1;
}

} // namespace gorv::preproc
