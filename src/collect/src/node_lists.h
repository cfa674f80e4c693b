// The arrangements of nodes over which a provider for several nodes runs.
#pragma once

#include "model/constants.h"
#include "model/provider.h"

#include <algorithm>
#include <cstddef>
#include <random>
#include <vector>

// How many node lists a provider gets: as many as are requested, if its method has so many;
// 0 asks for all. "all_nodes" is the size of the whole run, for the message.
int get_permutations(const gorv::provider_config& provider, std::size_t nodes, int requested,
                     std::size_t all_nodes);

// Sizes of the groups into which a node list is cut, from its beginning on. The largest size
// that leaves no node over is taken; if none does, nodes at the end stay without a group. A
// maximum of 0 makes one group of all.
std::vector<int> partition(int nodes, int maximum, int minimum);

namespace gorv::collect {

// The places around a table at which the members of a pair sit face to face: place 0 faces
// place 1, 2 faces 3. With an even number the last one is left out: who sits there stays.
std::vector<std::size_t> places_around_table(std::size_t nodes);

} // namespace gorv::collect

// So many lists of the same nodes, the given one first. Of ROUND_ROBIN's lists each pairs the
// nodes in another way, two by two, until all have met.
template <class Node>
std::vector<std::vector<Node>> generate_permutations(const std::vector<Node>& nodes,
                                                     gorv::nodelist_method_t method, int count) {
    std::vector<std::vector<Node>> lists = {nodes};
    if (method == gorv::NONE)
        return lists;
    std::mt19937 random(std::random_device{}());
    const std::vector<std::size_t> places = gorv::collect::places_around_table(nodes.size());
    while (static_cast<int>(lists.size()) < count) {
        const std::vector<Node>& last = lists.back();
        std::vector<Node> next = last;
        switch (method) {
        case gorv::ROTATE_RIGHT:
            std::rotate(next.begin(), next.end() - 1, next.end());
            break;
        case gorv::ROTATE_LEFT:
            std::rotate(next.begin(), next.begin() + 1, next.end());
            break;
        case gorv::RANDOM:
            std::shuffle(next.begin(), next.end(), random);
            break;
        default: // everybody moves on by one place
            for (std::size_t i = 0; i < places.size(); ++i)
                next[places[(i + 1) % places.size()]] = last[places[i]];
        }
        lists.push_back(std::move(next));
    }
    return lists;
}
