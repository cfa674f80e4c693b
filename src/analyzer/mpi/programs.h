// The programs of the two MPI benchmark suites. The provider of one is the suite's name,
// "_" and the program's name in small letters.
#pragma once

namespace gorv::analyzer::mpi {

// What stands in a program's table. Only the table of pairs belongs to sapro, which prints
// the titles of all others; the rest is how quillon prints them.
enum class Table { titled, pairs, bandwidth, latency, message_rate, blocking, non_blocking };

struct Program {
    const char* name;
    Table table;
    bool in_sapro;
    bool in_quillon;
};

inline constexpr Program programs[] = {
    {"BW", Table::bandwidth, false, true},
    {"LATENCY", Table::latency, false, true},
    {"MBW_MR", Table::message_rate, false, true},
    {"BIBW", Table::bandwidth, false, true},
    {"PINGPING", Table::titled, true, false},
    {"PINGPONG", Table::pairs, true, false},
    {"ALLGATHER", Table::blocking, true, true},
    {"ALLGATHERV", Table::blocking, true, true},
    {"ALLTOALL", Table::blocking, true, true},
    {"ALLTOALLV", Table::blocking, false, true},
    {"ALLREDUCE", Table::blocking, true, true},
    {"BARRIER", Table::blocking, true, true},
    {"BCAST", Table::blocking, true, true},
    {"GATHER", Table::blocking, true, true},
    {"GATHERV", Table::blocking, true, true},
    {"REDUCE", Table::blocking, true, true},
    {"REDUCE_SCATTER", Table::blocking, true, true},
    {"REDUCE_SCATTER_BLOCK", Table::titled, true, false},
    {"SCATTER", Table::blocking, true, true},
    {"SCATTERV", Table::blocking, true, true},
    {"IALLGATHER", Table::non_blocking, true, true},
    {"IALLGATHERV", Table::non_blocking, true, true},
    {"IALLREDUCE", Table::non_blocking, true, true},
    {"IALLTOALL", Table::non_blocking, true, true},
    {"IALLTOALLV", Table::non_blocking, true, true},
    {"IALLTOALLW", Table::non_blocking, false, true},
    {"IBARRIER", Table::non_blocking, true, true},
    {"IBCAST", Table::non_blocking, true, true},
    {"IGATHER", Table::non_blocking, true, true},
    {"IGATHERV", Table::non_blocking, true, true},
    {"IREDUCE", Table::non_blocking, true, true},
    {"IREDUCE_SCATTER", Table::titled, true, false},
    {"ISCATTER", Table::non_blocking, true, true},
    {"ISCATTERV", Table::non_blocking, true, true},
    {"UNIBAND", Table::pairs, true, false},
};

} // namespace gorv::analyzer::mpi
