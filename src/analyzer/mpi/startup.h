// What an MPI run prints beside its results: the library's lines about ranks and fabrics,
// and the greetings of a program that only shows that ranks start.
#pragma once

#include "mpi/records.h"

#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace gorv::analyzer::mpi {

// What the providers say of a job whose ranks have done all that they should, but that didn't end,
// or not well.
inline constexpr std::string_view NO_GOOD_END = "the job doesn't end well";

using Lines = std::span<const std::string_view>;

// A line of the table of ranks: "[0] MPI startup(): 1 28071 node-b {2,3}".
struct RankLine {
    std::string_view line;
    std::string_view rank;
    std::string_view host;
};

// The table whose header stands before these lines. It ends at the library's settings, at
// another header or with the output; lines of another form are left out.
std::vector<RankLine> read_rank_table(Lines lines);

// The ranks of all tables whose header has these titles.
std::vector<Host> parse_hosts(Lines lines, std::initializer_list<std::string_view> titles);

// What the ranks speak through, by a line with "data transfer mode": "ofi" or "shm:ofi".
std::string get_fabric(std::string_view line);

// The fabric's provider; empty when the line doesn't tell it. libfabric's line also settles
// the fabric.
std::string get_provider(std::string_view line, std::string& fabric);

// Where a rank says that it runs: "Hello world: rank 0 of 4 running on node-a".
std::optional<std::string> greeting_host(std::string_view line);

} // namespace gorv::analyzer::mpi
