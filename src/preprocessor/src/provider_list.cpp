#include "provider_list.h"

#include "datastore_name.h"
#include "keeve/datastore.h"
#include "preprocessor/preprocessor.h"
#include "trindle/files.h"

namespace gorv::preproc {

bool build_provider_list(Config& config) {
    ProviderConfigs& providers = config.common_opts.m_provider_configs;
    providers.clear();
    for (const auto& [path, fwd] : config.common_opts.fwd_attributes->fwds)
        for (const auto& group : fwd->pgroups)
            for (const auto& provider : group) {
                provider_info& info = provider->baseinfo;
                const auto known = providers.find(info.provider_name);
                if (known != providers.end() && known->second == provider)
                    continue;
                info.provider_cfg_file =
                    fs::abspath(info.provider_path + "/" + info.provider_name + ".xml");
                if (Preprocessor::parse_provider_config_xml(*provider, info.provider_cfg_file,
                                                            config, info.provider_aux_path) == 0)
                    providers.emplace(info.provider_name, provider);
            }
    return !providers.empty();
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
