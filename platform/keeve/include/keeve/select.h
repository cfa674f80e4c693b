// Stored rows, read from all opened datastores. Each function empties `rows` first;
// output arrives decoded, and `row_db` names the datastore of a row. The last
// argument has no meaning any more.
#pragma once

#include "keeve/extension.h"

#include <map>
#include <string>
#include <vector>

namespace gorv::datastore {

// Runs one query. True when `rows` holds every row that it gives, also when there is
// none; false when it failed. `columns` is `colmap` for a query on the view.
bool select_data(const std::string& sql, std::vector<Row>& rows,
                 const std::map<std::string, int>& columns, bool = false);

// The same for a query with parameters ("?"), whose values follow in their order.
bool select_data(const std::string& sql, const std::vector<Value>& values, std::vector<Row>& rows,
                 const std::map<std::string, int>& columns, bool = false);

// Every row of the providers, oldest first. An empty host stands for all hosts, an
// empty list for all providers. True when there are rows.
bool select_provider_data(const std::vector<std::string>& providers, std::vector<Row>& rows,
                          const std::string& host, bool = false);

// Only the rows that each provider, host and option set stored in its last run,
// newest first.
bool get_latest_rows_provider_data(const std::vector<std::string>& providers,
                                   std::vector<Row>& rows, const std::string& host, bool = false);

} // namespace gorv::datastore
