// Finds nodes, and pairs of nodes, that are much slower than others in a benchmark of pairs.
#pragma once

#include <array>
#include <cstddef>
#include <string>
#include <vector>

namespace gorv::analysis {

// What two nodes have reached together. Nodes of the same kind should be equally fast.
struct PairRun {
    std::array<std::string, 2> nodes, kinds;
    double speed; // higher is better
};

enum class Blame { pair, first_node, second_node, unknown };

struct SlowPair {
    std::size_t run; // its best
    double usual;    // the speed that it should reach
    Blame blame;
};

// Judges the runs of one benchmark in one collection, in the order in which they were stored: a new
// round begins where a node runs again. What is slow says doc/checks.md. A node that is to blame is
// told once.
std::vector<SlowPair> find_slow_pairs(const std::vector<PairRun>& runs);

} // namespace gorv::analysis
