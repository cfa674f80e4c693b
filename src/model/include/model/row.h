// A stored provider result as it is read back.
#pragma once

#include "model/datastore.h"

#include <cstdint>
#include <ctime>
#include <string>
#include <vector>

namespace gorv::datastore {

// The columns of colmap in their order, then the database that the row is from.
// The outputs are decoded and may hold any byte; encoding says how they are stored.
struct Row : ParameterType {
    std::int32_t row_id = -1;
    std::string provider;
    std::string hostname;
    std::int32_t num_nodes = -1;
    std::vector<std::string> node_names;
    std::int32_t exit_status = -1;
    std::time_t timestamp = 0; // end of the run
    double duration = 0;       // seconds
    std::int32_t encoding = 0;
    std::string stdout;
    std::string stderr;
    std::string OptionID;
    std::int32_t version = 0;
    std::string username;
    std::time_t unique_timestamp = 0; // the same for all rows of one collection
    std::string row_db;
};

using Rows = std::vector<Row>;

} // namespace gorv::datastore
