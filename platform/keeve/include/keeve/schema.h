// Names and texts of the provider-output database (doc/database.md), and the
// datastore that is used when nothing else is configured.
#pragma once

#include "model/row.h"
#include "model/version.h"

#include <string>

namespace gorv::datastore {

inline const std::string table_name = "provider_datastore";
inline const std::string table_view = "gorv_1";
inline const std::string baseline_table_name = "baseline_datastore";

inline const std::string default_create_table_query = [] {
    std::string columns;
    for (const auto& [name, type, field] : COLUMNS)
        columns += (columns.empty() ? "" : ", ") + std::string(name) + " " + type;
    return "CREATE TABLE IF NOT EXISTS " + table_name + "(" + columns + ");";
}();

inline const std::string default_create_view_query =
    "CREATE VIEW IF NOT EXISTS " + table_view +
    " AS SELECT rowid,Provider,Hostname,num_nodes,node_names,Exit_status,Timestamp, "
    "Duration,Encoding,STDOUT,STDERR, OptionID,Version,Username,Unique_timestamp from " +
    table_name + ";";

// Begins a query with the table host(name): the hosts that results are stored of, then NULL. It
// takes one look into the index for each of them, though the file may hold years of results.
inline const std::string with_hosts = "WITH RECURSIVE host(name) AS (SELECT MIN(Hostname) FROM " +
                                      table_view + " UNION ALL SELECT (SELECT MIN(Hostname) FROM " +
                                      table_view +
                                      " WHERE Hostname > name) FROM host WHERE name IS NOT NULL) ";

inline const std::string default_create_baseline_table_query =
    "CREATE TABLE IF NOT EXISTS " + baseline_table_name +
    "(rowid INTEGER PRIMARY KEY, baseline_id TEXT, datastore_rowid INTEGER, fwd_name TEXT, "
    "provider_checksum TEXT, command_checksum TEXT);";

inline const std::string DEFAULT_DATASTORE_NAME = "gorv_default";
inline const std::string DEFAULT_DATASTORE_SQLITE_EXTENSION_NAME = "sqlite";
inline constexpr DatabaseType default_backend = DatabaseType::SQLITE;

// As people write it: the home directory is put in when the file is opened.
inline const std::string DEFAULT_DATA_SOURCE =
    std::string("$HOME/.gorv/") + version::database + "/gorv.db";

} // namespace gorv::datastore
