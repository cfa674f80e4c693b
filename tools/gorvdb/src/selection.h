// From what the user asked for to the rows of the database.
#pragma once

#include "keeve/extension.h"
#include "options.h"

#include <string>
#include <vector>

struct Selection {
    std::string sql;
    std::vector<gorv::datastore::Value> values; // of its parameters
};

Selection build_selection(const Settings& settings);

// What the database can't answer: node names are a list there, and output may be encoded.
bool passes_filters(const gorv::datastore::Row& row, const Settings& settings);

// Tells the user of the first provider, host name and option id that the database
// doesn't hold, and of those that it does. False when it holds all.
bool check_values_exist(const std::vector<std::string>& hostnames,
                        const std::vector<std::string>& option_ids,
                        const std::vector<std::string>& providers);
