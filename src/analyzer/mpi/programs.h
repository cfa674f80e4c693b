// The programs of the two MPI benchmark suites. The provider of one is the suite's name,
// "_" and the program's name in small letters.
#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace gorv::analyzer::mpi {

enum TestTypes : std::int32_t {
    BW,
    LATENCY,
    MBW_MR,
    BIBW,
    PINGPING,
    PINGPONG,
    ALLGATHER,
    ALLGATHERV,
    ALLTOALL,
    ALLTOALLV,
    ALLREDUCE,
    BARRIER,
    BCAST,
    GATHER,
    GATHERV,
    REDUCE,
    REDUCE_SCATTER,
    REDUCE_SCATTER_BLOCK,
    SCATTER,
    SCATTERV,
    IALLGATHER,
    IALLGATHERV,
    IALLREDUCE,
    IALLTOALL,
    IALLTOALLV,
    IALLTOALLW,
    IBARRIER,
    IBCAST,
    IGATHER,
    IGATHERV,
    IREDUCE,
    IREDUCE_SCATTER,
    ISCATTER,
    ISCATTERV,
    UNIBAND,
};

// What stands in a program's table. Only the table of pairs belongs to sapro, which prints
// the titles of all others; the rest is how quillon prints them.
enum class Table { titled, pairs, point_to_point, blocking, non_blocking };

struct Program {
    TestTypes type;
    const char* name;
    Table table;
    bool in_sapro;
    bool in_quillon;
};

// In the order of TestTypes.
inline constexpr Program programs[] = {
    {BW, "BW", Table::point_to_point, false, true},
    {LATENCY, "LATENCY", Table::point_to_point, false, true},
    {MBW_MR, "MBW_MR", Table::point_to_point, false, true},
    {BIBW, "BIBW", Table::point_to_point, false, true},
    {PINGPING, "PINGPING", Table::titled, true, false},
    {PINGPONG, "PINGPONG", Table::pairs, true, false},
    {ALLGATHER, "ALLGATHER", Table::blocking, true, true},
    {ALLGATHERV, "ALLGATHERV", Table::blocking, true, true},
    {ALLTOALL, "ALLTOALL", Table::blocking, true, true},
    {ALLTOALLV, "ALLTOALLV", Table::blocking, false, true},
    {ALLREDUCE, "ALLREDUCE", Table::blocking, true, true},
    {BARRIER, "BARRIER", Table::blocking, true, true},
    {BCAST, "BCAST", Table::blocking, true, true},
    {GATHER, "GATHER", Table::blocking, true, true},
    {GATHERV, "GATHERV", Table::blocking, true, true},
    {REDUCE, "REDUCE", Table::blocking, true, true},
    {REDUCE_SCATTER, "REDUCE_SCATTER", Table::blocking, true, true},
    {REDUCE_SCATTER_BLOCK, "REDUCE_SCATTER_BLOCK", Table::titled, true, false},
    {SCATTER, "SCATTER", Table::blocking, true, true},
    {SCATTERV, "SCATTERV", Table::blocking, true, true},
    {IALLGATHER, "IALLGATHER", Table::non_blocking, true, true},
    {IALLGATHERV, "IALLGATHERV", Table::non_blocking, true, true},
    {IALLREDUCE, "IALLREDUCE", Table::non_blocking, true, true},
    {IALLTOALL, "IALLTOALL", Table::non_blocking, true, true},
    {IALLTOALLV, "IALLTOALLV", Table::non_blocking, true, true},
    {IALLTOALLW, "IALLTOALLW", Table::non_blocking, false, true},
    {IBARRIER, "IBARRIER", Table::non_blocking, true, true},
    {IBCAST, "IBCAST", Table::non_blocking, true, true},
    {IGATHER, "IGATHER", Table::non_blocking, true, true},
    {IGATHERV, "IGATHERV", Table::non_blocking, true, true},
    {IREDUCE, "IREDUCE", Table::non_blocking, true, true},
    {IREDUCE_SCATTER, "IREDUCE_SCATTER", Table::titled, true, false},
    {ISCATTER, "ISCATTER", Table::non_blocking, true, true},
    {ISCATTERV, "ISCATTERV", Table::non_blocking, true, true},
    {UNIBAND, "UNIBAND", Table::pairs, true, false},
};

// For all programs but those with a table of pairs, whose facts have classes of their own:
// the name, and "POINT_TO_POINT" or "COLLECTIVES".
extern const std::map<TestTypes, std::string> test_names, test_categories;

} // namespace gorv::analyzer::mpi
