// Stored rows, read from all opened datastores. Each select replaces what `rows` holds;
// output arrives decoded, and `row_db` names the datastore of a row. The last
// argument has no meaning any more.
#pragma once

#include "keeve/extension.h"

#include <map>
#include <string>
#include <vector>

namespace gorv::datastore {

// Runs one query. True when `rows` holds every row that it gives, also when there is
// none; false, with an error record, when it failed. `columns` is `colmap` for a query on the view.
bool select_data(const std::string& sql, std::vector<Row>& rows,
                 const std::map<std::string, int>& columns, bool = false);

// The same for a query with parameters ("?"), whose values follow in their order.
bool select_data(const std::string& sql, const std::vector<Value>& values, std::vector<Row>& rows,
                 const std::map<std::string, int>& columns, bool = false);

// Every row of the providers, oldest first. An empty host stands for all hosts, an
// empty list for all providers. True when there are rows. Throws std::runtime_error when
// a datastore can't be read to its end: a part of the rows would be taken for all.
bool select_provider_data(const std::vector<std::string>& providers, std::vector<Row>& rows,
                          const std::string& host, bool = false);

// The same for only the rows that each provider, host and option set stored in its last
// run, newest first.
bool get_latest_rows_provider_data(const std::vector<std::string>& providers,
                                   std::vector<Row>& rows, const std::string& host, bool = false);

// Drops the rows whose provider, host and option set have a later run among them.
void keep_last_runs(std::vector<Row>& rows);

} // namespace gorv::datastore
