#include "derived_settings.h"

#include "datastore_name.h"
#include "keeve/datastore.h"
#include "preprocessor/provider_description.h"
#include "trindle/files.h"

namespace gorv::preproc {

bool build_provider_list(Config& config) {
    ProviderConfigs& wanted = config.common_opts.m_provider_configs;
    ProviderConfigs described;
    for (const auto& [name, provider] : std::map(wanted.begin(), wanted.end())) {
        const provider_info& info = provider->baseinfo;
        const std::string path = fs::abspath(info.provider_path + "/" + name + ".xml");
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
