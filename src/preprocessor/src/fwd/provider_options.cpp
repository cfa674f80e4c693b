#include "preprocessor/provider_options.h"

#include "model/result_header.h"
#include "pimmet/xml.h"
#include "setting_values.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <libxml/xpath.h>

#include <algorithm>
#include <set>
#include <stdexcept>

namespace gorv::preproc {

namespace {

using log::ErrorLog;

// Whose variables are being read, for messages; both empty for those that all
// option sets of a provider share.
struct Owner {
    std::string provider;
    std::string optionset;
};

std::string known_scale(const std::string& scale, const Owner& owner, const xmlNode* element) {
    if (SCALE_MAP_T.contains(scale))
        return scale;
    ErrorLog record(log::WARNING);
    record << place_of(element) << "Timeout scaling option '" << scale
           << "' did not match known options, using default scaling value";
    if (!owner.provider.empty())
        record << ", for provider " << owner.provider;
    if (!owner.optionset.empty())
        record << "with option set ," << owner.optionset;
    return "constant";
}

void read_timeout(const xmlNode* element, option_vars_type& vars, const Owner& owner) {
    std::string scale;
    const bool scaled = xml::get_attr(element, "scale", scale);
    if (scaled)
        scale = known_scale(scale, owner, element);

    const std::string text = xml::get_content(element);
    const std::string number = str::stripws(text);
    int level = log::ERROR;
    std::size_t used = 0;
    long seconds = 0;
    try {
        seconds = std::stol(number, &used);
    } catch (const std::logic_error&) { // no number, or none that fits
        level = log::WARNING;
    }
    if (seconds >= 2 && used == number.size()) {
        if (scaled)
            vars["scale"] = scale;
        vars["timeout"] = number;
        return;
    }
    ErrorLog record(level);
    record << place_of(element) << "Timeout specification";
    if (!owner.provider.empty())
        record << " for provider " << owner.provider;
    if (!owner.optionset.empty())
        record << ", with option set " << owner.optionset;
    record << " is invalid, with the given value of, " << text << " and will be ignored";
}

option_vars_type get_option_variables(const xmlNode* element, const Owner& owner) {
    option_vars_type vars;
    for (const xmlNode* child : xml::elements(element)) {
        const std::string name = xml::char_to_str(child->name);
        if (name == "optionset")
            continue;
        name_unknown_attributes(child, name == "timeout" ? std::set<std::string>{"scale"}
                                                         : std::set<std::string>{});
        if (name == "timeout") {
            read_timeout(child, vars, owner);
            continue;
        }
        if (name == "scale") // that of the time-out, not a variable
            name_unknown_word(SCALE_MAP_T, str::stripws(xml::get_content(child)), child,
                              "The scale of a timeout");
        const std::string value = xml::get_content(child);
        if (value.find('"') == std::string::npos)
            vars[name] = str::stripws(value);
        else
            ErrorLog(log::WARNING)
                << place_of(child)
                << "Environment variables intended to be passed to providers should not contain "
                   "double quotes. The value <"
                << value << "> will be ignored.";
    }
    return vars;
}

// What a provider's option sets share holds where a set says nothing itself.
provider_optionsets_type read_optionsets(const xmlNode* provider, const std::string& name) {
    const option_vars_type common = get_option_variables(provider, {});
    provider_optionsets_type sets;
    std::set<std::string> ids;
    for (const xmlNode* element : xml::get_child_nodes(provider, "optionset")) {
        ProviderOptionset set;
        name_unknown_attributes(element, {"id"});
        if (!xml::get_attr(element, "id", set.attributes.id)) {
            ErrorLog(log::WARNING)
                << place_of(element)
                << "Unable to find ID for optionset. Options will be ignored for provider "
                << str::upper(name);
            continue;
        }
        // Results are told apart by the id, as far as it is stored: of equal ones, that of one set
        // would pass for a later run of the other.
        provider::header result;
        provider::set_text(result.OptionID, set.attributes.id);
        if (!ids.insert(provider::get_text(result.OptionID)).second) {
            ErrorLog(log::WARNING)
                << place_of(element) << "The provider " << name
                << " doesn't run with this option set, as another one has the id \""
                << provider::get_text(result.OptionID) << "\" too. Only "
                << sizeof result.OptionID - 1 << " letters count.";
            continue;
        }
        set.provider_option_vars = get_option_variables(element, {name, set.attributes.id});
        sets.push_back(std::move(set));
    }
    if (sets.empty())
        sets.emplace_back();

    for (auto& [attributes, vars] : sets) {
        // The set's own time-out first: the common scale isn't meant for it.
        const bool timed =
            extract_timeout_and_scale(vars, attributes.base_timeout, attributes.scale);
        vars.insert(common.begin(), common.end());
        if (!timed)
            extract_timeout_and_scale(vars, attributes.base_timeout, attributes.scale);
    }
    return sets;
}

std::string variable_name(const std::string& provider, const std::string& option) {
    std::string name = "GORV_PROVIDER_" + provider + "_" + str::upper(option);
    std::ranges::replace_if(
        name,
        [](char c) {
            return !(c >= 'A' && c <= 'Z') && !(c >= 'a' && c <= 'z') && !(c >= '0' && c <= '9');
        },
        '_');
    return name;
}

// Double quotes leave these three their meaning.
std::string escaped(const std::string& value) {
    std::string result;
    for (char c : value) {
        if (c == '\\' || c == '$' || c == '`')
            result += '\\';
        result += c;
    }
    return result;
}

// The variables as assignments in front of a shell command.
std::string configuration_conversion_helper(const option_vars_type& vars,
                                            const std::string& provider) {
    std::string text;
    for (const auto& [name, value] : vars)
        if (name != "timeout" && name != "scale")
            text += variable_name(provider, name) + "=\"" + escaped(value) + "\" ";
    return text;
}

} // namespace

void update_provider_options(Config& config, xmlDoc* options) {
    const std::vector<xmlNode*> found = xml::find_all(options, "//collector/provider");
    const xmlNode* providers = found.empty() ? nullptr : found.front();
    std::set<std::string> described;
    for (const xmlNode* element : xml::elements(providers)) {
        const std::string name = xml::char_to_str(element->name);
        if (!described.insert(str::upper(name)).second)
            ErrorLog(log::WARNING) << place_of(element) << "The provider " << name
                                   << " stands here a second time. Only one of both counts.";
        // Of a provider that is described twice, the first description counts.
        config.collect_config.provider_config_params[str::upper(name)] =
            read_optionsets(xml::get_child_node(providers, name), name);
    }
}

void update_provider_options(Config& config, xmlXPathContext* options) {
    update_provider_options(config, options->doc);
}

std::vector<ProcessedProviderAttributes> populate_option_vars_map(const Config& config,
                                                                  const std::string& provider) {
    std::vector<ProcessedProviderAttributes> result;
    const auto& params = config.collect_config.provider_config_params;
    if (const auto found = params.find(provider); found != params.end())
        for (const auto& [attributes, vars] : found->second)
            result.push_back({attributes, configuration_conversion_helper(vars, provider)});
    return result;
}

bool extract_timeout_and_scale(const std::map<std::string, std::string>& vars, long& timeout,
                               ScaleType& scale) {
    const auto seconds = vars.find("timeout");
    if (seconds == vars.end())
        return false;
    timeout = std::stol(seconds->second);
    if (const auto name = vars.find("scale"); name != vars.end())
        look_up(SCALE_MAP_T, name->second, scale);
    return true;
}

} // namespace gorv::preproc
