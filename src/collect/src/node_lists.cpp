#include "node_lists.h"

#include "trindle/log.h"

using namespace gorv;

int get_permutations(const provider_config& provider, std::size_t nodes, int requested,
                     std::size_t all_nodes) {
    const nodelist_method_t method = provider.nodelist_method;
    int maximum = static_cast<int>(nodes);
    switch (method) {
    case ROTATE_RIGHT:
    case ROTATE_LEFT:
        break;
    case ROUND_ROBIN:
        maximum -= nodes % 2 == 0;
        break;
    case RANDOM:
        if (requested != 0)
            return requested;
        log::ErrorLog(log::WARNING)
            << "all is not a valid choice for number of permutations in a "
               "random shuffling of node lists. Only 1 permutation will run";
        return 1;
    default:
        if (requested != 1)
            log::ErrorLog(log::WARNING) << "Since no permutations are required for this provider "
                                           "only 1 iteration will be run";
        return 1;
    }
    if (requested > maximum)
        log::ErrorLog(log::INFO)
            << "The maximum number of iterations required to cover all variations when running "
            << provider.baseinfo.provider_name << " with a nodelist permutation method of "
            << nodelist_method_names[method] << " for " << all_nodes << " nodes is " << maximum
            << ". Since the requested number of iterations (" << requested << ") is greater, only "
            << maximum << " iterations will be run.";
    return requested == 0 ? maximum : std::min(requested, maximum);
}

std::vector<int> partition(int nodes, int maximum, int minimum) {
    if (maximum == 0)
        return {nodes};
    if (minimum <= 0) {
        log::ErrorLog(log::ERROR) << "Invalid minimum cluster size";
        return {};
    }
    for (int size = maximum; size > minimum; --size) {
        const int rest = nodes % size;
        if (rest != 0 && rest < minimum)
            continue;
        std::vector<int> sizes(nodes / size, size);
        if (rest != 0)
            sizes.push_back(rest);
        return sizes;
    }
    return std::vector<int>(nodes / minimum, minimum);
}

namespace gorv::collect {

std::vector<std::size_t> places_around_table(std::size_t nodes) {
    std::vector<std::size_t> places;
    for (std::size_t place = 0; place < nodes; place += 2)
        places.push_back(place);
    for (std::size_t place = nodes - nodes % 2 - 1; place < nodes; place -= 2)
        if (place != nodes - 1)
            places.push_back(place);
    return places;
}

} // namespace gorv::collect
