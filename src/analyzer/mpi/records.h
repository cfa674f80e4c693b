// What the stored runs of the two MPI benchmark suites are read into. Times are in
// microseconds, bandwidths in MB/s, sizes in bytes. Copies share what is held by pointer.
#pragma once

#include "model/node.h"
#include "model/row.h"
#include "wessel/extension.h"

#include <cstdint>
#include <iosfwd>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace gorv::analyzer::mpi {

// One rank of a run.
struct Host {
    std::int32_t rank = -1;
    std::string name;
};

// Ranks that measure together.
struct Group {
    std::int32_t id = 0;
    std::vector<std::int32_t> ranks;
};

// What a group has reached: the bandwidth with its largest message, all else with the smallest.
struct Test {
    std::int32_t group = 0;
    std::int32_t bytes = 0;
    std::int32_t repetitions = 0;
    double latency = 0;
    double bandwidth = 0;
    double message_rate = 0; // per second
};

// A run of sapro between pairs of ranks.
struct Data {
    std::int64_t timestamp = 0;
    std::string hostname;
    std::vector<Host> hosts;
    std::vector<Group> groups;
    std::vector<Test> tests;
    std::string option_id;
    std::string fabric;
    std::string provider; // of the fabric
    std::int32_t row_id = 0;
    std::string row_db;
};

// For diagnostics, without a line end.
std::ostream& operator<<(std::ostream& out, const Host& host);
std::ostream& operator<<(std::ostream& out, const Test& test);
std::ostream& operator<<(std::ostream& out, const Data& data);

// Where and how any other run took place.
struct NodeData {
    NodeData() = default;
    NodeData(const datastore::Row& row, const Node& node, std::string error);

    std::int32_t row_id = 0;
    std::string row_db;
    std::int64_t timestamp = 0; // of the collection
    std::string architecture;
    std::string subcluster;
    std::int64_t exit_status = 0;
    std::string node_name;
    DpMulti roles;
    std::string stderr; // as it stands in a fact: empty, or what the node lacks
};

struct SaproBaseData {
    std::string name;
    std::string status; // "PASS", "FAIL" or "ERROR"
};

// One line of a table: as many titles as values.
struct SaproBenchmarkData {
    std::vector<std::string> header;
    std::vector<std::string> values;
};

struct SaproData {
    std::shared_ptr<NodeData> node;
    std::shared_ptr<SaproBaseData> base;
    std::vector<std::shared_ptr<SaproBenchmarkData>> benchmarks;
};

struct QuillonBaseData {
    std::string name; // the title
    std::string version;
    std::int64_t pairs = 0; // these two only where the output tells them
    std::int64_t window_size = 0;
    std::vector<std::string> columns; // of collective programs, without the size
    std::string status;               // "PASS" or "FAIL"
};

// What a program doesn't measure stays 0.
struct QuillonPointToPointData {
    std::uint64_t size = 0;
    double bandwidth = 0;
    double latency = 0;
    double message_rate = 0; // per second
};

struct QuillonBlockingCollectiveData {
    std::uint64_t size = 0;
    double avg_latency = 0;
    double min_latency = 0;
    double max_latency = 0;
    std::uint64_t iterations = 0;
};

struct QuillonNonBlockingCollectiveData {
    std::uint64_t size = 0;
    double overall = 0;
    double compute = 0;
    double coll_init = 0;
    double mpi_test = 0;
    double mpi_wait = 0;
    double pure_comm = 0;
    double overlap = 0; // percent
};

// Of the three lists at most one has lines.
struct QuillonData {
    std::shared_ptr<NodeData> node;
    std::shared_ptr<QuillonBaseData> base;
    std::vector<std::shared_ptr<QuillonPointToPointData>> point_to_point;
    std::vector<std::shared_ptr<QuillonBlockingCollectiveData>> blocking;
    std::vector<std::shared_ptr<QuillonNonBlockingCollectiveData>> non_blocking;
};

// By option set, then by the nodes of the run.
using SaproResultMap = std::map<std::string, std::map<std::set<std::string>, SaproData>>;

} // namespace gorv::analyzer::mpi
