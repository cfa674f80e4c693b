#include "config/datastores.h"

#include "keeve/datastore.h"
#include "keeve/schema.h"
#include "pimmet/xml.h"
#include "trindle/log.h"

#include <algorithm>
#include <exception>

namespace gorv::preproc {

namespace {

using datastore::DatabaseType;
using datastore::DataStoreConfig;
using datastore::DataStoreParseUtility;
using log::ErrorLog;

// An embedding program may run us again with the databases of the run before, and
// then for another purpose.
void add_named_files(const std::string& access, Config& config) {
    auto& datastores = config.common_opts.datastore_cfg_list;
    const auto known = datastores.size();
    for (const std::string& file : config.common_opts.db_files) {
        const std::string parameters = "source=" + file + "|" + access;
        const auto end = datastores.begin() + known;
        const auto same = std::find_if(datastores.begin(), end, [&](const DataStoreConfig& other) {
            return other.instance_name == file;
        });
        if (same != end)
            same->source_parameters = parameters;
        else
            datastores.emplace_back(DatabaseType::SQLITE, file, "", "", parameters);
    }
}

} // namespace

bool parse_tag_db(const xmlNode* configuration, Config& config) {
    const std::string access =
        config.operation_list[Config::COLLECT] ? "read_only=false" : "read_only=true";
    if (!config.common_opts.db_files.empty()) {
        add_named_files(access, config);
        return true;
    }
    const DataStoreConfig own(DatabaseType::SQLITE, datastore::DEFAULT_DATASTORE_NAME,
                              datastore::DEFAULT_DATASTORE_SQLITE_EXTENSION_NAME, "",
                              access + "|source=\"" + datastore::DEFAULT_DATA_SOURCE + "\"");
    try {
        config.common_opts.datastore_cfg_list = DataStoreParseUtility::parse_db_configs(
            xml::get_child_node(configuration, "datastore_extensions"), own);
    } catch (const std::exception& error) {
        ErrorLog(log::ERROR) << error.what();
        return false;
    }
    return true;
}

bool configure_tag_db(Config& config) {
    const bool writes = config.operation_list[Config::COLLECT];
    auto& datastores = config.common_opts.datastore_cfg_list;
    DataStoreParseUtility::fillInVacantFields(datastores);

    // Results can only be written to SQLite, but read from anywhere.
    std::vector<DatabaseType> types;
    if (writes)
        types.push_back(DatabaseType::SQLITE);
    const auto usable =
        DataStoreParseUtility::get_configurations_by_type({{}, datastores}, 1, types, false);
    if (usable.datastore_configs.empty()) {
        ErrorLog(log::ERROR) << (writes ? "Cannot find any data source of type SQlite 'DATA'.\n"
                                        : "Cannot find any data sources type for 'DATA'.\n");
        return false;
    }
    config.common_opts.multiple_db = false;
    return true;
}

} // namespace gorv::preproc
