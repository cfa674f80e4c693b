// What the programs of the sapro suite print.
#pragma once

#include "mpi/startup.h"

#include <string>
#include <string_view>
#include <vector>

namespace gorv::analyzer::mpi {

struct Cell {
    std::string_view title;
    std::string_view value;
};

// All tables of an output, line by line.
std::vector<Cell> read_tables(Lines lines);

struct Pair {
    std::string hosts[2];
    double latency;      // of the smallest message, in microseconds
    double bandwidth;    // of the largest message, in MB/s
    double message_rate; // of the smallest message, per second
};

struct PairRun {
    std::string fabric;
    std::string provider;
    std::vector<Pair> pairs;
};

// Ping-pong between any number of pairs at once: latency and bandwidth.
PairRun read_pingpong(Lines lines);

// Messages in one direction between the first two ranks: bandwidth and message rate.
PairRun read_uniband(Lines lines);

} // namespace gorv::analyzer::mpi
