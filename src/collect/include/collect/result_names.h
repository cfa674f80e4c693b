// Which results a collection waits for, and which have come.
#pragma once

#include <set>
#include <string>
#include <utility>

using ResultNames = std::set<std::pair<std::string, std::string>>; // node and provider

// Those that are expected but not there, in words: "cpuinfo, uname from node[1-3]; uname from
// node7". Empty when nothing is missing.
std::string missing_results(const ResultNames& expected, const ResultNames& there);
