// Which databases a run opens.
#pragma once

#include <bitset>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace gorv::datastore {

class DataStoreExtension;

enum class DatabaseType : std::int32_t { SQLITE, ODBC, OTHER };

using Datastore_Instance_Name_t = std::string;
using Datastore_Source_Name_t = std::string;

struct DataStoreConfig {
    DataStoreConfig() = default;
    DataStoreConfig(DatabaseType type, Datastore_Instance_Name_t instance_name,
                    Datastore_Source_Name_t datastoreExtensionName,
                    std::string datastoreExtensionPath, std::string source_parameters)
        : type(type), instance_name(std::move(instance_name)),
          datastoreExtensionName(std::move(datastoreExtensionName)),
          datastoreExtensionPath(std::move(datastoreExtensionPath)),
          source_parameters(std::move(source_parameters)) {}

    DatabaseType type = DatabaseType::SQLITE;
    Datastore_Instance_Name_t instance_name;
    Datastore_Source_Name_t datastoreExtensionName;
    std::string datastoreExtensionPath;
    std::string source_parameters; // read-only flag and path, for the extension
    std::bitset<2> source_types;   // bit 0: provider output comes from here
};

using DataStoreCfgList_type = std::vector<DataStoreConfig>;

struct CombinedRType {
    std::vector<std::pair<DataStoreConfig, std::weak_ptr<DataStoreExtension>>> datastore_pairs;
    DataStoreCfgList_type datastore_configs;
};

// Base of what goes into and comes out of a datastore.
struct ParameterType {};

} // namespace gorv::datastore
