// What the analysis reads of the datastores.
#pragma once

#include "model/config.h"
#include "model/row.h"

#include <vector>

namespace gorv::analysis {

// The results that each provider, host and option set gave last, in the order of storing.
// Those that are much older than the newest one are left out: `data-age-threshold` says by
// how much, in seconds, or in days when it is less than a day's seconds.
// Throws std::runtime_error when a datastore can't be read.
std::vector<datastore::Row> read_rows(const Config& config);

} // namespace gorv::analysis
