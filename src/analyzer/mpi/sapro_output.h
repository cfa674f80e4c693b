// What the programs of the sapro suite print.
#pragma once

#include "mpi/programs.h"
#include "mpi/records.h"

#include <array>
#include <set>
#include <string>
#include <vector>

namespace gorv::analyzer::mpi {

// Reads a result of that node, with the lines of all its tables.
SaproData parse_sapro_benchmark_run_info(const datastore::Row& row, const Node& node);

// Where the output says that its ranks ran; else where the run was started. Only those that the row
// still tells of, when it took part on more.
std::set<std::string> hosts_of_run(const datastore::Row& row);

// PINGPONG, between any number of pairs at once: latency and bandwidth. Or UNIBAND, messages in
// one direction between the first two ranks: bandwidth and message rate. A run that names
// fewer than two ranks has no tests.
Data read_pairs(const datastore::Row& row, TestTypes type);

// A test with the hosts that it ran between. It points into the run.
struct Pair {
    const Data* run;
    const Test* test;
    std::array<std::string, 2> hosts;
};

// Leaves out, with a debug record, the tests whose group isn't two ranks of the run.
std::vector<Pair> pairs_of(const Data& run);

} // namespace gorv::analyzer::mpi
