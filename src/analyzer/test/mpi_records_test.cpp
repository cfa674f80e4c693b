#include "common/text.h"
#include "mpi/quillon_output.h"
#include "mpi/sapro_output.h"

#include <gmock/gmock.h>

#include <sstream>

using namespace gorv::analyzer;

TEST(MpiRecords, ARunBetweenPairsShowsAllThatWasRead) {
    gorv::datastore::Row row;
    row.stdout = "[0] MPI startup(): libfabric provider: tcp\n"
                 "[0] MPI startup(): Rank Pid Node name Pin cpu\n"
                 "[0] MPI startup(): 0 12 node-a {0}\n"
                 "[0] MPI startup(): 1 13 node-b {0}\n"
                 "# Group 0: 0 1\n# Group 1: 1 0\n"
                 "# Group #bytes #repetitions t[usec] Mbytes/sec\n"
                 "0 0 1000 0.5 0\n1 1e99 10 2 0\n0 8 1000 1 8\n";
    std::ostringstream text;
    text << mpi::read_pairs(row, mpi::PINGPONG) << '|' << mpi::Data() << '|' << mpi::Host();
    EXPECT_EQ(text.str(), "node-a, 0, node-b, 1, shm:ofi, tcp; 0: 0, 1; 1: 1, 0 ;;tests ; "
                          "0, 0, 1000, 0.5, 8, 0 ; 1, 2147483647, 10, 2, 0, 0| ;;tests ; |, -1");
}

TEST(MpiRecords, PairsAndWindowAreReadWhereTheyFit) {
    const struct {
        const char* line;
        int pairs, window_size;
    } cases[] = {{"# [ pairs: 2 ] [ window size: 64 ]", 2, 64},
                 {"# [ pairs: 99999999999999999999 ] [ window size: 8 ]", 0, 8},
                 {"# pairs: 2", 0, 0}};
    for (const auto& c : cases) {
        gorv::datastore::Row row;
        row.stdout = c.line;
        const auto base = mpi::parse_benchmark_run_info(row, {}, mpi::MBW_MR).base;
        EXPECT_EQ(base->pairs, c.pairs) << c.line;
        EXPECT_EQ(base->window_size, c.window_size) << c.line;
    }
}

TEST(MpiRecords, TheTitlesBetweenTwoRanksHaveOnePattern) {
    for (const char* titles : {"Latency (us)", "Bandwidth (MB/s)", "MB/s   Messages/s"})
        EXPECT_EQ(match(std::string("# Size  ") + titles, mpi::RE_PT2PT_COLUMNS).size(), 7)
            << titles;
}
