#include "nodes_told_of.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <utility>

namespace gorv::analysis {

namespace {

// Whether each node begins a run across all, which tells what that node can do. What a pair
// reaches tells of both.
bool is_begun_by_each_node(const provider_config& provider) {
    return provider.max_nodes > 2 && provider.number_permutations == 0 &&
           (provider.nodelist_method == ROTATE_RIGHT || provider.nodelist_method == ROTATE_LEFT);
}

} // namespace

std::set<std::string> nodes_told_of(const datastore::Row& row, const provider_config& provider,
                                    bool lacks_program) {
    std::set<std::string> nodes{row.hostname};
    // Of a pair that lacks its program, the other node begins runs of its own.
    if (!is_begun_by_each_node(provider) && !(lacks_program && provider.max_nodes == 2))
        nodes.insert(row.node_names.begin(), row.node_names.end());
    return nodes;
}

void clear_nodes_that_are_well(std::vector<Result>& results) {
    std::map<Result::Collection, std::set<std::string>> well;
    for (const Result& result : results)
        if (result.failure.empty() && !result.missing_program)
            for (const Result::Collection& collection : result.collections)
                well[collection].insert(result.nodes.begin(), result.nodes.end());
    for (Result& result : results)
        if (!result.failure.empty()) {
            std::set<std::string> good, others;
            for (const Result::Collection& collection : result.collections)
                good.insert(well[collection].begin(), well[collection].end());
            std::ranges::set_difference(result.nodes, good, std::inserter(others, others.end()));
            result.is_explained =
                result.nodes.size() > 1 && others == result.nodes && !good.empty();
            if (!others.empty())
                result.nodes = std::move(others);
        }
}

} // namespace gorv::analysis
