// What the analysis reads of the datastores, and which results count: the one place that decides
// it.
#pragma once

#include "model/config.h"
#include "model/row.h"
#include "wessel/cluster.h"

#include <vector>

namespace gorv::analysis {

// The results that count, of the providers that the run's definitions have, in the order of
// storing. Those that are older than the newest one by more than the configured age are left out.
// Throws log::AlreadyLogged when a datastore can't be read.
std::vector<datastore::Row> read_rows(const Config& config);

// Whether it's what two nodes reached with each other.
bool is_pair(const datastore::Row& row, const Config& config);

// Whether the program that it should run is missing, as the scripts of providers say it. Of a pair
// that tells only of the node that has started it.
bool lacks_program(const datastore::Row& row);

// A result counts while one of its nodes has no newer one of the same provider and option set; that
// node must be in the cluster, if there is one. Nor must it have a newer one of a set that the
// configuration has, where this one's set is gone. node_names keeps only those nodes, but both of a
// pair. A node must have the same name everywhere.
void keep_newest(std::vector<datastore::Row>& rows, const Config& config,
                 const NsCluster::Cluster* cluster = nullptr);

} // namespace gorv::analysis
