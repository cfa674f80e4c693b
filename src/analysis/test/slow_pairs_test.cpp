#include "slow_pairs.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <random>
#include <set>
#include <string>
#include <vector>

using namespace gorv::analysis;

namespace {

// Nodes stand in a ring, and each runs with both neighbours, in the rounds that the collector
// makes. Speeds are shares of what is usual.
struct Cluster {
    std::vector<double> nodes;
    std::vector<double> links = std::vector<double>(nodes.size(), 1.0); // to the next node
    std::vector<double> rounds = std::vector<double>(std::min<std::size_t>(nodes.size(), 5), 1.0);
    std::string kinds = std::string(nodes.size(), 'c'); // a letter for each node

    std::size_t next(std::size_t node) const { return (node + 1) % nodes.size(); }
    double speed(std::size_t node) const {
        return std::min(nodes[node], nodes[next(node)]) * links[node];
    }

    template <class Noise>
    std::vector<PairRun> run(Noise noise) const {
        std::vector<PairRun> runs;
        for (std::size_t round = 0; round < rounds.size(); ++round)
            for (std::size_t place = 0; place + 1 < nodes.size(); place += 2) {
                const std::size_t node = (place + nodes.size() - round) % nodes.size();
                runs.push_back({{std::to_string(node), std::to_string(next(node))},
                                {kinds.substr(node, 1), kinds.substr(next(node), 1)},
                                speed(node) * rounds[round] * noise()});
            }
        return runs;
    }
};

} // namespace

TEST(SlowPairs, NodesArePlainlyToBlameElseThePairElseNobodyKnows) {
    const std::vector<double> eight(8, 1.0);
    const struct {
        Cluster cluster;
        std::set<std::string> expected; // a node, a pair, or "3-4?" for an unknown one
    } cases[] = {
        {{{1, 1, 1, 1}, {0.9, 0.6, 1, 0.55}}, {}},
        {{{1, 1, 0.1, 1}}, {"2"}},
        {{{1, 1, 1, 1}, {1, 0.1, 1, 1}}, {"1-2"}},
        {{{1, 1, 0.1, 0.1, 1, 1}}, {"2", "3"}},
        {{{0.1, 1, 0.1, 1, 0.1, 1, 1, 1}}, {"0", "4", "0-1?", "1-2?", "2-3?", "3-4?"}},
        // Two nodes on one host, or one that is slow.
        {{{1, 1, 0.1}}, {"1-2?", "2-0?"}},
        {{eight, {20, 1, 1, 1, 1, 1, 1, 1}}, {}},
        // Of the five rounds the second and fourth have the same pairs.
        {{{1, 1, 1, 0.1, 1, 1, 1, 1}, eight, {0.2, 0.2, 1, 1, 1}}, {"3"}},
        {{eight, eight, {1, 0.2, 1, 0.2, 1}}, {"7-0?", "1-2?", "3-4?", "5-6?"}},
        // Nodes of another role may have a slower network.
        {{{1, 1, 1, 1, 1, 1, 1, 0.1}, eight, {1, 1, 1, 1, 1}, "cccccccs"}, {}},
        {{{1, 0.1, 1, 1, 1, 1, 1, 1}, eight, {1, 1, 1, 1, 1}, "cccccccs"}, {"1"}},
        {{{1, 1, 1, 1, 0.1, 0.1, 0.01, 0.1}, eight, {1, 1, 1, 1, 1}, "ccccssss"}, {"6"}},
        {{{1, 1, 1, 1, 1, 1, 1, 1}, {1, 1, 1, 0.1, 1, 1, 1, 0.1}, {1, 1, 1, 1, 1}, "ccccssss"}, {}},
        // Pairs of two roles that ran only in busy rounds don't prove others slow.
        {{eight, eight, {1, 0.2, 1, 0.2, 1}, "ccccssss"}, {"1-2?", "5-6?"}},
        {{eight, {1, 1, 1, 1, 1, 0.1, 1, 1}, {1, 0.2, 1, 0.2, 1}, "ccccssss"}, {"1-2?", "5-6"}},
        // Nor do pairs of one role those of two, between which the network is slower.
        {{{1, 1, 1, 1, 1, 1, 1, 1, 1, 1},
          {1, 1, 0.3, 0.3, 1, 1, 0.3, 1, 1, 0.3},
          {1, 0.1, 1, 0.1, 1},
          "cccscccsss"},
         {"1-2?", "3-4?", "5-6?", "9-0?"}},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(&row - cases);
        const auto& [cluster, expected] = row;
        const auto runs = cluster.run([] { return 1.0; });
        std::set<std::string> found;
        for (const SlowPair& pair : find_slow_pairs(runs)) {
            const auto& [first, second] = runs[pair.run].nodes;
            found.insert(pair.blame == Blame::first_node    ? first
                         : pair.blame == Blame::second_node ? second
                         : pair.blame == Blame::pair        ? first + "-" + second
                                                            : first + "-" + second + "?");
        }
        EXPECT_EQ(found, expected);
    }
}

// Clusters that are made by chance, so that their truth is known. What nobody can tell apart is
// left out: a bad link beside a slow node looks like two slow nodes. Where less than a fifth of a
// role's pairs are fast, nothing shows what is usual. The network between two roles may be slow by
// itself. Beside few others, two nodes that share a host make a busy round look quiet, and a good
// link slow, so neither other jobs nor a bad link come with them.
TEST(SlowPairs, NoHealthyNodeIsNamedAndNoSlowOnePasses) {
    std::mt19937 random(1);
    const auto below = [&](std::size_t end) {
        return std::uniform_int_distribution<std::size_t>(0, end - 1)(random);
    };
    const auto between = [&](double low, double high) {
        return std::exp(std::uniform_real_distribution(std::log(low), std::log(high))(random));
    };
    std::size_t slow_nodes = 0, named = 0;
    for (int i = 0; i < 500; ++i) {
        SCOPED_TRACE(i);
        const std::size_t size = 3 + below(38);
        Cluster cluster{std::vector<double>(size, 1.0)};
        for (std::size_t slow = below(below(2) ? 2 : size / 2 + 1); slow > 0; --slow)
            cluster.nodes[below(size)] = 1 / between(3, 20);
        const auto is_healthy = [&](std::size_t first, std::size_t count) {
            for (std::size_t node = first; node < first + count; ++node)
                if (cluster.nodes[node % size] < 1)
                    return false;
            return true;
        };
        for (char role = 's'; role < 'v'; ++role)
            if (below(2))
                std::fill(cluster.kinds.begin() + below(size), cluster.kinds.end(), role);
        std::size_t bad_link = size;
        const std::size_t place = below(size);
        const bool shares_host = below(4) == 0, is_busy = !shares_host && below(2);
        if (shares_host && is_healthy(place, 2))
            cluster.links[place] = between(2, 20);
        if (!shares_host && below(3) == 0 && is_healthy(place + size - 1, 4))
            cluster.links[bad_link = place] = 1 / between(5, 20);
        if (is_busy) // with other jobs
            for (int round : {0, 1})
                cluster.rounds[below(cluster.rounds.size())] = 1 / between(2 + round, 20);
        const auto runs = cluster.run([&] { return between(0.8, 1.25); });

        std::vector<double> best(size); // of each node with the next one
        for (const PairRun& run : runs) {
            double& speed = best[std::stoul(run.nodes[0])];
            speed = std::max(speed, run.speed);
        }
        const auto shows_usual = [&](char role) {
            std::size_t all = 0, fast = 0;
            for (std::size_t node = 0; node < size; ++node)
                if (cluster.kinds[node] == role || cluster.kinds[cluster.next(node)] == role) {
                    ++all;
                    fast += best[node] > 0.7;
                }
            return fast * 5 >= all;
        };
        if (!std::ranges::all_of(cluster.kinds, shows_usual))
            continue;
        std::set<std::size_t> told;
        for (const SlowPair& pair : find_slow_pairs(runs)) {
            const std::size_t first = std::stoul(runs[pair.run].nodes[0]);
            const std::size_t culprit =
                pair.blame == Blame::second_node ? cluster.next(first) : first;
            told.insert({first, cluster.next(first)});
            if (pair.blame == Blame::unknown) {
                EXPECT_TRUE(shares_host || is_busy || bad_link < size || !is_healthy(0, size))
                    << first;
            } else if (pair.blame == Blame::pair) {
                EXPECT_TRUE(first == bad_link || !is_healthy(first, 2)) << first;
            } else {
                EXPECT_LT(cluster.nodes[culprit], 1) << culprit;
                ++named;
            }
        }
        for (std::size_t node = 0; node < size; ++node) {
            slow_nodes += cluster.nodes[node] < 1;
            const bool is_slow = cluster.nodes[node] < 0.2 || node == bad_link;
            const bool has_peer = cluster.kinds[node] == cluster.kinds[cluster.next(node)];
            EXPECT_TRUE(!is_slow || !has_peer || told.contains(node)) << node;
        }
    }
    EXPECT_GT(named, slow_nodes / 2);
}
