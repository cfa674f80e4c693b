// Whether MPI is there at all.
#pragma once

#include "model/row.h"

#include <string>

namespace gorv::analyzer {

// For the slot "stderr" of a benchmark's fact: a quoted text where the script, or a site's own, has
// said that MPI isn't set up, else empty.
std::string missing_runtime(const datastore::Row& row);

} // namespace gorv::analyzer
