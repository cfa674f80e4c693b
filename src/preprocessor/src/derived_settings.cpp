#include "derived_settings.h"

#include "datastore_name.h"
#include "keeve/datastore.h"
#include "preprocessor/provider_description.h"
#include "setting_values.h"
#include "trindle/log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"

#include <filesystem>
#include <set>

namespace gorv::preproc {

namespace {

// Of the option file, which may serve other runs too.
void name_unknown_providers(const Config& config, const ProviderConfigs& wanted) {
    std::set<std::string> known;
    for (const auto& [name, provider] : wanted)
        known.insert(str::upper(name));
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator(
             config.layer_config.install_path + installed::PROVIDERS, error))
        known.insert(str::upper(file.path().stem()));
    for (const auto& [name, sets] : config.collect_config.provider_config_params)
        if (!known.contains(name))
            log::ErrorLog(log::WARNING)
                << config.common_opts.p_configfile << ": The options of " << name
                << " have no effect, as there is no provider of this name.";
}

} // namespace

bool build_provider_list(Config& config) {
    ProviderConfigs& wanted = config.common_opts.m_provider_configs;
    name_unknown_providers(config, wanted);
    ProviderConfigs described;
    for (const auto& [name, provider] : std::map(wanted.begin(), wanted.end())) {
        const provider_info& info = provider->baseinfo;
        const std::string path = real_path(info.provider_path + "/" + name + ".xml");
        const bool is_read = !info.provider_cfg_file.empty(); // with the main configuration
        if (is_read ||
            read_provider_description(*provider, path, config, info.provider_aux_path) == 0)
            described.emplace(info.provider_name, provider); // as its results are stored
    }
    wanted = std::move(described);
    return !wanted.empty();
}

void find_database_names(Config& config) {
    config.common_opts.datastores.clear();
    for (const auto& [datastore, extension] :
         datastore::DataStoreParseUtility::get_datastore_vector())
        if (datastore.source_types[0])
            config.common_opts.datastores.push_back(datastore_name(datastore));
}

void populate_config_params_checks(Config& config) {
    ConfigParam checks;
    checks.key = "gorv-checks";
    for (const auto& [path, fwd] : config.common_opts.fwd_attributes->fwds)
        for (const auto& extension : fwd->AnalyzerExtension)
            checks.values.push_back(extension.analyzer_extension);
    config.layer_config.config_params.push_back(std::move(checks));
}

} // namespace gorv::preproc
