#include "collect/result_names.h"

#include "trindle/hosts.h"
#include "trindle/strings.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <vector>

std::string missing_results(const ResultNames& expected, const ResultNames& there) {
    std::vector<ResultNames::value_type> missing;
    std::ranges::set_difference(expected, there, std::back_inserter(missing));
    std::map<std::string, std::vector<std::string>> providers; // of each node
    for (const auto& [node, provider] : missing)
        providers[node].push_back(provider);
    std::map<std::vector<std::string>, std::vector<std::string>> nodes; // that lack the same ones
    for (const auto& [node, lacking] : providers)
        nodes[lacking].push_back(node);
    std::vector<std::string> parts;
    for (const auto& [lacking, names] : nodes)
        parts.push_back(gorv::str::vect_to_str(lacking, ", ") + " from " +
                        gorv::TokenizedHost::get_merged_hosts(names));
    return gorv::str::vect_to_str(parts, "; ");
}
