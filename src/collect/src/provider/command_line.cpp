#include "collect/run_provider.h"

#include "preprocessor/provider_options.h"
#include "trindle/strings.h"

#include <algorithm>
#include <cmath>

using namespace gorv;

std::time_t calc_scaled_timeout(std::time_t base, int nodes, ScaleType scale) {
    constexpr std::time_t MINIMUM = 60;
    constexpr double E_MINUS_1 = 1.718281828459045; // one node gives the factor 1
    const double count = nodes;
    std::time_t timeout = base;
    switch (scale) {
    case SCALE_CONSTANT:
        break;
    case SCALE_LINEAR:
        timeout = base * nodes;
        break;
    case SCALE_SQUARED:
        timeout = static_cast<std::time_t>(base * (count * count));
        break;
    case SCALE_LOGARITHMIC:
        timeout = static_cast<std::time_t>(base * std::log(count + E_MINUS_1));
        break;
    }
    return std::max(timeout, MINIMUM);
}

namespace gorv::collect {

std::time_t provider_timeout(const provider_config& provider,
                             const BaseProviderAttributes& attributes, int nodes) {
    return attributes.base_timeout > 0
               ? calc_scaled_timeout(attributes.base_timeout, nodes, attributes.scale)
               : calc_scaled_timeout(provider.timeout, nodes, provider.scale);
}

std::vector<preproc::ProcessedProviderAttributes> option_sets(const Config& config,
                                                              const std::string& provider) {
    auto sets = preproc::populate_option_vars_map(config, str::upper(provider));
    if (sets.empty())
        sets.emplace_back();
    return sets;
}

std::string provider_command(const provider_config& provider, const std::string& variables,
                             std::time_t timeout, const std::string& environment_script) {
    std::string command = provider.command;
    if (provider.min_nodes >= 2)
        command = "GORV_DP_NODEFILE=" + str::shell_quote(provider.nodefile_path) + " " + command;
    command =
        str::replace(command, "%PROVIDER_AUXILIARY_PATH%", provider.baseinfo.provider_aux_path);
    command = "GORV_TIMEOUT=" + std::to_string(timeout) + " " + variables + command;
    if (!environment_script.empty())
        command = " . " + str::shell_quote(environment_script) + "; " + command;
    return command;
}

} // namespace gorv::collect
