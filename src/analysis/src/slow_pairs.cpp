#include "slow_pairs.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <utility>

namespace gorv::analysis {

namespace {

// Shares of the usual speed. A pair in between tells nothing of its nodes.
constexpr double SLOW = 1. / 3, WELL = 1. / 2;

using Names = std::array<std::string, 2>; // of nodes or kinds

Names in_order(const Names& names) {
    return {std::ranges::min(names), std::ranges::max(names)};
}

auto count_members(const Names& names, const std::set<std::string>& set) {
    return std::ranges::count_if(names,
                                 [&](const std::string& name) { return set.contains(name); });
}

struct Pair {
    std::size_t best;      // its fastest run
    double usual = 0;      // the speed that it should reach
    bool is_slow = false;  // even in its best run
    bool is_known = false; // to be so while others were fast
};

class Judge {
public:
    explicit Judge(const std::vector<PairRun>& runs) : runs_(runs) {
        for (std::size_t run = 0; run < runs.size(); ++run) {
            Pair& pair = pairs_.try_emplace(in_order(runs[run].nodes), Pair{run}).first->second;
            if (runs[run].speed > runs[pair.best].speed)
                pair.best = run;
            ran_.push_back(&pair);
        }
        usual_ = find_usual();
        for (auto& [nodes, pair] : pairs_) {
            const PairRun& best = runs[pair.best];
            pair.usual = usual_.at(in_order(best.kinds));
            for (const std::size_t end : {0, 1}) {
                const double own = usual_.at({best.kinds[end], best.kinds[end]});
                pair.usual = std::min(pair.usual, own);
                if (best.speed >= WELL * own)
                    well_.insert(best.nodes[end]);
            }
            pair.is_slow = best.speed < SLOW * pair.usual;
        }
        look_at_rounds();
    }

    // The way between two kinds may be slower, so a pair of two is never to blame itself.
    std::vector<SlowPair> judge() const {
        std::vector<SlowPair> slow;
        const std::set<std::string> culprits = find_culprits(slow);
        for (const auto& [nodes, pair] : pairs_) {
            const auto blamed = count_members(nodes, culprits), well = count_members(nodes, well_);
            if (!pair.is_slow || (blamed > 0 && blamed + well == 2))
                continue;
            const auto& [first, second] = runs_[pair.best].kinds;
            const bool is_plain = blamed == 0 && well > 0 && pair.is_known && first == second;
            slow.push_back({pair.best, pair.usual, is_plain ? Blame::pair : Blame::unknown});
        }
        return slow;
    }

private:
    // What a fifth of the pairs reaches that have a node of each of the two kinds, which may be the
    // same. The way between two kinds may be slower.
    std::map<Names, double> find_usual() const {
        std::map<Names, std::vector<double>> speeds;
        for (const auto& [nodes, pair] : pairs_) {
            const auto& [first, second] = runs_[pair.best].kinds;
            for (const Names& kinds :
                 std::set<Names>{in_order({first, second}), {first, first}, {second, second}})
                speeds[kinds].push_back(runs_[pair.best].speed);
        }
        std::map<Names, double> usual;
        for (auto& [kinds, all] : speeds) {
            const auto fifth = all.begin() + (std::ssize(all) - 1) / 5;
            std::ranges::nth_element(all, fifth, std::greater());
            usual[kinds] = *fifth;
        }
        return usual;
    }

    void look_at_rounds() {
        std::set<std::string> busy;
        std::size_t first = 0;
        for (std::size_t run = 0; run < runs_.size(); ++run) {
            const Names& nodes = runs_[run].nodes;
            if (count_members(nodes, busy) > 0) {
                look_at_round(std::exchange(first, run), run);
                busy.clear();
            }
            busy.insert(nodes.begin(), nodes.end());
        }
        look_at_round(first, runs_.size());
    }

    // Other jobs may use the network. So a pair is only known to be slow when it was so beside the
    // middle one of those that ran at the same time and whose nodes are well. Subclusters run one
    // after the other, so only pairs with a node of the same kind tell. They do by their speeds, as
    // what is usual between two kinds may come from busy rounds; only the pair that is judged may
    // be slower between these.
    void look_at_round(std::size_t first, std::size_t end) {
        std::map<std::string, std::vector<double>> speeds; // by kind
        for (std::size_t run = first; run < end; ++run)
            if (count_members(runs_[run].nodes, well_) == 2)
                for (const std::string& kind : runs_[run].kinds)
                    speeds[kind].push_back(runs_[run].speed);
        for (auto& [kind, all] : speeds)
            std::ranges::nth_element(all, all.begin() + std::ssize(all) / 2);
        for (std::size_t run = first; run < end; ++run)
            for (const std::string& kind : runs_[run].kinds) {
                const auto& all = speeds[kind];
                const double usual = ran_[run]->usual, own = usual_.at({kind, kind});
                if (!all.empty() && runs_[run].speed * own < SLOW * usual * all[all.size() / 2])
                    ran_[run]->is_known = true;
            }
    }

    // A node is to blame that is slow with several others, one of which is well, and fast with
    // none. A healthy one between two slow ones is slow with both.
    std::set<std::string> find_culprits(std::vector<SlowPair>& slow) const {
        std::map<std::string, std::vector<std::pair<std::string, const Pair*>>> partners;
        for (const auto& [nodes, pair] : pairs_) {
            partners[nodes[0]].emplace_back(nodes[1], &pair);
            partners[nodes[1]].emplace_back(nodes[0], &pair);
        }
        std::set<std::string> culprits;
        for (const auto& [node, others] : partners) {
            const auto is_slow = [](const auto& other) {
                return other.second->is_slow && other.second->is_known;
            };
            const auto is_well = [&](const auto& other) { return well_.contains(other.first); };
            if (others.size() < 2 || !std::ranges::all_of(others, is_slow) ||
                !std::ranges::any_of(others, is_well))
                continue;
            const Pair& shown = *others[0].second; // the same in all benchmarks
            const bool is_first = runs_[shown.best].nodes[0] == node;
            slow.push_back(
                {shown.best, shown.usual, is_first ? Blame::first_node : Blame::second_node});
            culprits.insert(node);
        }
        return culprits;
    }

    const std::vector<PairRun>& runs_;
    std::map<Names, Pair> pairs_;
    std::map<Names, double> usual_; // speeds, by kinds
    std::vector<Pair*> ran_;        // in each run
    std::set<std::string> well_;    // nodes that are fast with some other
};

} // namespace

std::vector<SlowPair> find_slow_pairs(const std::vector<PairRun>& runs) {
    return Judge(runs).judge();
}

} // namespace gorv::analysis
