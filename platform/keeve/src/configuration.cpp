// From what a configuration says of datastores to records that can be opened.
#include "keeve/datastore.h"
#include "keeve/schema.h"
#include "model/installation.h"
#include "pimmet/nodelist.h"
#include "pimmet/scan_files.h"
#include "pimmet/xml.h"
#include "trindle/strings.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <optional>
#include <stdexcept>

namespace {

struct SqliteParameters {
    std::string source;
    std::optional<bool> read_only;
};

std::optional<SqliteParameters> read_sqlite_parameters(std::string text) {
    SqliteParameters result;
    for (const bool read_only : {true, false}) {
        const std::string flag = read_only ? "read_only=true" : "read_only=false";
        if (gorv::str::startswith(text, flag + "|"))
            text.erase(0, flag.size() + 1);
        else if (gorv::str::endswith(text, "|" + flag))
            text.erase(text.size() - flag.size() - 1);
        else
            continue;
        result.read_only = read_only;
        break; // what looks like another flag belongs to the path
    }

    const std::string key = "source=";
    if (!gorv::str::startswith(text, key))
        return std::nullopt;
    result.source = text.substr(key.size());
    if (result.source.size() >= 2 && result.source.front() == '"' && result.source.back() == '"')
        result.source = result.source.substr(1, result.source.size() - 2);
    return result;
}

std::string sqlite_parameters(const std::string& source, bool read_only) {
    return std::string("read_only=") + (read_only ? "true" : "false") + "|source=\"" + source +
           "\"";
}

} // namespace

bool parse_sqlite_params(const std::string& parameters, std::string& source, bool& read_only) {
    const auto found = read_sqlite_parameters(parameters);
    if (!found)
        return false;
    source = found->source;
    read_only = found->read_only.value_or(true);
    return true;
}

namespace gorv::datastore {

namespace {

constexpr size_t DATA = 0; // source type: provider output

std::string install_root;

std::string find_extension(const std::string& name) {
    const std::string root = install_root.empty() ? node::get_default_path() : install_root;
    const auto files =
        util_extensions::scan_files(root + installed::DATASTORE_EXTENSIONS + "/", {name});
    return files.empty() ? "" : files.front();
}

DatabaseType database_type(const std::string& name) {
    static const std::map<std::string, DatabaseType> types = {{"sqlite", DatabaseType::SQLITE},
                                                              {"odbc", DatabaseType::ODBC},
                                                              {"other", DatabaseType::OTHER}};
    const auto found = types.find(str::lower(name));
    if (found == types.end())
        throw std::runtime_error("Unknown datastore type '" + name +
                                 "'. Recognized types are sqlite, odbc and other.");
    return found->second;
}

DataStoreConfig read_datastore(xmlNode* element, const DataStoreConfig& dflt) {
    const auto text = [element](const char* name, const std::string& otherwise) {
        return str::stripws(xml::get_str(element, name, otherwise));
    };
    DataStoreConfig config(database_type(text("type", "sqlite")), text("instance_name", ""),
                           text("extension_name", ""), text("extension_path", ""),
                           text("source_parameters", ""));
    if (config.type != DatabaseType::SQLITE)
        return config;

    if (config.source_parameters.empty()) {
        config.source_parameters = dflt.source_parameters;
        return config;
    }
    const auto parameters = read_sqlite_parameters(config.source_parameters);
    if (!parameters)
        throw std::runtime_error("Unable to read the datastore parameters '" +
                                 config.source_parameters +
                                 "'. Correct format is read_only=<true|false>|source=<DB Path>");
    std::string default_source;
    bool read_only = true;
    parse_sqlite_params(dflt.source_parameters, default_source, read_only);
    config.source_parameters =
        sqlite_parameters(parameters->source, parameters->read_only.value_or(read_only));
    return config;
}

} // namespace

std::vector<DataStoreConfig> DataStoreParseUtility::parse_db_configs(xmlNode* datastore_extensions,
                                                                     const DataStoreConfig& dflt) {
    std::vector<DataStoreConfig> result;
    for (xmlNode* element : xml::get_child_nodes(datastore_extensions, "datastore"))
        result.push_back(read_datastore(element, dflt));
    if (result.empty())
        result.push_back(dflt);
    return result;
}

void DataStoreParseUtility::fillInVacantFields(std::vector<DataStoreConfig>& configs) {
    for (DataStoreConfig& config : configs) {
        if (config.type == DatabaseType::SQLITE) {
            if (config.datastoreExtensionName.empty())
                config.datastoreExtensionName = DEFAULT_DATASTORE_SQLITE_EXTENSION_NAME;
            if (config.source_parameters.empty())
                config.source_parameters = sqlite_parameters(DEFAULT_DATA_SOURCE, true);
            if (config.instance_name.empty()) {
                bool read_only = true;
                parse_sqlite_params(config.source_parameters, config.instance_name, read_only);
            }
        }
        if (config.datastoreExtensionPath.empty() && !config.datastoreExtensionName.empty())
            config.datastoreExtensionPath = find_extension(config.datastoreExtensionName);
        config.source_types.set(DATA);
    }
}

CombinedRType
DataStoreParseUtility::get_configurations_by_type(CombinedRType all, std::bitset<2> source_types,
                                                  std::vector<DatabaseType> database_types, bool) {
    const auto other = [&](const DataStoreConfig& config) {
        const bool type_fits =
            database_types.empty() ||
            std::count(database_types.begin(), database_types.end(), config.type);
        return !type_fits || (config.source_types & source_types).none();
    };
    std::erase_if(all.datastore_configs, other);
    std::erase_if(all.datastore_pairs, [&](const auto& pair) { return other(pair.first); });
    return all;
}

void DataStoreParseUtility::set_default_install_path(std::string root) {
    install_root = std::move(root);
}

} // namespace gorv::datastore
