// Which results a collection waits for, and which have come.
#pragma once

#include <set>
#include <string>
#include <utility>

namespace gorv::collect {

// Node and provider, as often as the provider runs there.
using ResultNames = std::multiset<std::pair<std::string, std::string>>;

// The provider's name as far as a result has room for it.
ResultNames::value_type result_name(const std::string& node, const std::string& provider);

// Those that are expected but not there, in words: "cpuinfo, uname from node[1-3]; uname from
// node7". Empty when nothing is missing.
std::string missing_results(const ResultNames& expected, const ResultNames& there);
// The nodes that they should come from.
std::set<std::string> lacking_nodes(const ResultNames& expected, const ResultNames& there);

// Only its runner knows that a provider isn't made for a node. It says so in the run's directory.
void note_skipped(const std::string& run_dir, const std::string& node, const std::string& provider);
ResultNames read_skipped(const std::string& run_dir, const std::set<std::string>& nodes);

} // namespace gorv::collect
