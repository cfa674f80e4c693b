// The datastores of a run: which there are, how they are opened and closed.
#pragma once

#include "keeve/extension.h"

#include <bitset>
#include <ctime>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// Of libxml2.
using xmlNode = struct _xmlNode;

// Reads "name=value" pairs separated by "|". The source may stand in double quotes;
// without them it runs to a final "|read_only=..." or to the end. A missing
// `read_only` means true. False, with the arguments unchanged, for any other text.
bool parse_sqlite_params(const std::string& parameters, std::string& source, bool& read_only);

namespace gorv::datastore {

struct DataStoreParseUtility {
    // The records of a configuration's `datastore_extensions` element, or `dflt` alone
    // when it names none. Throws std::runtime_error for a datastore of unknown type.
    static std::vector<DataStoreConfig> parse_db_configs(xmlNode* datastore_extensions,
                                                         const DataStoreConfig& dflt);

    // Completes the records with what a datastore needs to be opened.
    static void fillInVacantFields(std::vector<DataStoreConfig>& configs);

    // The records that have one of the source types and one of the database types;
    // an empty list of database types stands for all.
    static CombinedRType get_configurations_by_type(CombinedRType all, std::bitset<2> source_types,
                                                    std::vector<DatabaseType> database_types,
                                                    bool flag);

    // The installation below which extensions are looked for.
    static void set_default_install_path(std::string root);

    // Opens these datastores in place of those that are open. Throws
    // std::runtime_error when one does not open; then none is left open.
    static void initializeDatastoreExtensions(const std::vector<DataStoreConfig>& configs);

    // Completes the records and opens their datastores beside those that are open.
    // Throws std::runtime_error when one does not open.
    static void insert_db_instance(std::vector<DataStoreConfig>& configs);

    // The opened datastores in the order of their configuration.
    static std::vector<std::pair<DataStoreConfig, std::weak_ptr<DataStoreExtension>>>
    get_datastore_vector();

    // Closes all datastores; one with a write on its way as soon as that has ended.
    static void clear_db_vector();

    // The time that marks all rows of one run. A run that begins within the second
    // of the one before gets the next second, so that no two runs share a mark.
    static void set_unique_timestamp(time_t now);
    static time_t get_unique_timestamp();
};

} // namespace gorv::datastore
