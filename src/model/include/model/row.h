// A stored provider result as it is read back.
#pragma once

#include "model/datastore.h"

#include <cstdint>
#include <ctime>
#include <string>
#include <variant>
#include <vector>

namespace gorv::datastore {

namespace types {

using row_id_type = std::int32_t;
using provider_type = std::string;
using host_name_type = std::string;
using node_count_type = std::int32_t;
using node_list_type = std::vector<std::string>;
using exit_status_type = std::int32_t;
using time_type = std::time_t;
using duration_type = double; // seconds
using encoding_type = std::int32_t;
using stdout_type = std::string;
using stderr_type = std::string;
using optionid_type = std::string;
using version_type = std::int32_t;
using username_type = std::string;
using row_db_type = std::string;

} // namespace types

// The columns in their order, then the database that the row is from.
// The outputs are decoded and may hold any byte; encoding says how they are stored.
struct Row : ParameterType {
    types::row_id_type row_id = -1;
    types::provider_type provider;
    types::host_name_type hostname;
    types::node_count_type num_nodes = -1;
    types::node_list_type node_names;
    types::exit_status_type exit_status = -1;
    types::time_type timestamp = 0; // end of the run
    types::duration_type duration = 0;
    types::encoding_type encoding = 0;
    types::stdout_type stdout;
    types::stderr_type stderr;
    types::optionid_type OptionID;
    types::version_type version = 0;
    types::username_type username;
    types::time_type unique_timestamp = 0; // the same for all rows of one collection
    types::row_db_type row_db;
};

using Rows = std::vector<Row>;

struct Column {
    const char* name;
    const char* sql_type;
    std::variant<std::int32_t Row::*, std::time_t Row::*, double Row::*, std::string Row::*,
                 std::vector<std::string> Row::*>
        field;
};

// Of the stored results, in the order in which they are read. The table, what is written to it and
// read from it, and what people are shown follow from this; the view has a text of its own.
inline constexpr Column COLUMNS[] = {{"rowid", "INTEGER PRIMARY KEY", &Row::row_id},
                                     {"Provider", "TEXT", &Row::provider},
                                     {"Hostname", "TEXT", &Row::hostname},
                                     {"num_nodes", "INTEGER", &Row::num_nodes},
                                     {"node_names", "TEXT", &Row::node_names},
                                     {"Exit_status", "INTEGER", &Row::exit_status},
                                     {"Timestamp", "INTEGER", &Row::timestamp},
                                     {"Duration", "REAL", &Row::duration},
                                     {"Encoding", "INTEGER", &Row::encoding},
                                     {"STDOUT", "TEXT", &Row::stdout},
                                     {"STDERR", "TEXT", &Row::stderr},
                                     {"OptionID", "TEXT", &Row::OptionID},
                                     {"version", "INTEGER", &Row::version},
                                     {"Username", "TEXT", &Row::username},
                                     {"Unique_timestamp", "INTEGER", &Row::unique_timestamp}};

} // namespace gorv::datastore
