#pragma once

#include "model/datastore.h"

#include <string>

namespace gorv::preproc {

// What users see of a datastore: the file of an SQLite database, else its source
// parameters without the password.
std::string datastore_name(const datastore::DataStoreConfig& config);

} // namespace gorv::preproc
