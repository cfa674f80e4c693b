#include "collect/result_names.h"

#include "model/result_header.h"
#include "pimmet/shared_file.h"
#include "trindle/hosts.h"
#include "trindle/strings.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <vector>

namespace gorv::collect {

namespace {

// The providers of each node.
std::map<std::string, std::vector<std::string>> find_missing(const ResultNames& expected,
                                                             const ResultNames& there) {
    std::set<ResultNames::value_type> missing;
    std::ranges::set_difference(expected, there, std::inserter(missing, missing.end()));
    std::map<std::string, std::vector<std::string>> providers;
    for (const auto& [node, provider] : missing)
        providers[node].push_back(provider);
    return providers;
}

std::string skipped_file(const std::string& run_dir, const std::string& node) {
    return run_dir + "/skipped_" + node;
}

} // namespace

ResultNames::value_type result_name(const std::string& node, const std::string& provider) {
    return {node, provider.substr(0, sizeof gorv::provider::header::name - 1)};
}

std::string missing_results(const ResultNames& expected, const ResultNames& there) {
    std::map<std::vector<std::string>, std::vector<std::string>> nodes; // that lack the same ones
    for (const auto& [node, lacking] : find_missing(expected, there))
        nodes[lacking].push_back(node);
    std::vector<std::string> parts;
    for (const auto& [lacking, names] : nodes)
        parts.push_back(gorv::str::vect_to_str(lacking, ", ") + " from " +
                        gorv::TokenizedHost::get_merged_hosts(names));
    return gorv::str::vect_to_str(parts, "; ");
}

std::set<std::string> lacking_nodes(const ResultNames& expected, const ResultNames& there) {
    std::set<std::string> nodes;
    for (const auto& [node, lacking] : find_missing(expected, there))
        nodes.insert(node);
    return nodes;
}

void note_skipped(const std::string& run_dir, const std::string& node,
                  const std::string& provider) {
    const std::string path = skipped_file(run_dir, node);
    gorv::shared_file::write(path, gorv::shared_file::read(path).value_or("") + provider + "\n");
}

ResultNames read_skipped(const std::string& run_dir, const std::set<std::string>& nodes) {
    ResultNames skipped;
    for (const std::string& node : nodes) {
        const auto file = gorv::shared_file::read(skipped_file(run_dir, node));
        for (const std::string& provider : gorv::str::split(file.value_or(""), '\n'))
            skipped.insert(result_name(node, provider));
    }
    return skipped;
}

} // namespace gorv::collect
