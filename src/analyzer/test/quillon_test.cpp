#include "mpi/programs.h"
#include "support/plugin_test.h"
#include "trindle/strings.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class QuillonTest : public PluginTest {
protected:
    QuillonTest() {
        add_node("hostA");
        add_node("hostB");
    }
};

} // namespace

TEST_F(QuillonTest, LatencyBetweenNodesIsAFact) {
    auto& row = add_row("quillon_latency", "hostA",
                        "# OSU MPI Latency Test v5.6.2\n"
                        "0  9\n"
                        "# Size          Latency (us)\n"
                        "0                       1.50\n"
                        "1                       1.60\n"
                        "x 3\n"
                        "2\n");
    row.OptionID = "opt";
    row.node_names = {"hostB", "hostA"};
    row.exit_status = -1;
    EXPECT_TRUE(run("quillon"));
    EXPECT_THAT(log, HasSubstr("(make-instance of QUILLON_POINT_TO_POINT (provider QUILLON_LATENCY)"
                               " (node_id hostA hostB )(option-id opt) "
                               "(test-name \"OSU MPI Latency Test\") (test-version 5.6.2) "
                               "(exit-code -1) (stderr ) (timestamp 2001) (row-id 1) (row-db db) "
                               "(data-size (create$ 0 1)) (latency (create$ 1.500000 1.600000)) "
                               "(result FAIL))\n"));
    EXPECT_EQ(facts("QUILLON_POINT_TO_POINT").at(0).at("latency"), "(1.5 1.6)");

    const Fact tool = facts("QUILLON_LATENCY_TOOL").at(0);
    EXPECT_EQ(tool.at("node_id"), "(hostA)");
    EXPECT_EQ(tool.at("toolnames"), "(quillon_latency)");
    EXPECT_EQ(tool.at("timestamp"), "1001");
}

TEST_F(QuillonTest, EachKindOfTableHasItsLists) {
    const struct {
        const char *provider, *output, *slots;
    } cases[] = {
        {"quillon_bw", "# Size  Bandwidth (MB/s)\n1 2.5\n2 3.5 x\n4 4.5 Pass\n",
         "(data-size (create$ 1 4)) (bandwidth (create$ 2.500000 4.500000)) "},
        {"quillon_mbw_mr",
         "# [ pairs: 99999999999999999999 ] [ window size: 64 ]\n# Size MB/s Messages/s\n"
         "8 12.34 0\n16 13 154.25\n32 14\n",
         "(data-size (create$ 8 16 32)) (bandwidth (create$ 12.340000 13.000000 14.000000)) "
         "(message-rate (create$  154.250000)) "},
        {"quillon_allreduce",
         "# Size  Avg Latency(us)  Min Latency(us)  Max Latency(us)  Iterations\n1 1 1 1 1\n"
         "# Size  Avg Latency(us)  Min Latency(us)  Max Latency(us)  Iterations\n"
         "4  1.5  1.25  2  1000.00\n8 1 2 3\n",
         "(data-size (create$  4 4 4 4)) (test-parameter (create$  \"Avg Latency(us)\" "
         "\"Min Latency(us)\" \"Max Latency(us)\" \"Iterations\")) "
         "(values (create$  1.500000 1.250000 2.000000 1000)) "},
        {"quillon_ibcast",
         "# Size Overall(us) Compute(us) Coll. Init(us) MPI_Test(us) MPI_Wait(us) "
         "Pure Comm.(us) Overlap(%)\n2 1 2 3 4 5 6 70\n",
         "(data-size (create$  2 2 2 2 2 2 2)) (test-parameter (create$  \"Overall(us)\" "
         "\"Compute(us)\" \"Coll. Init(us)\" \"MPI_Test(us)\" \"MPI_Wait(us)\" "
         "\"Pure Comm.(us)\" \"Overlap(%)\")) (values (create$  1.000000 2.000000 3.000000 "
         "4.000000 5.000000 6.000000 70.000000)) "},
        {"quillon_gather", "# Size Avg Latency(us)\n1 2\n",
         "(data-size (create$ )) (test-parameter (create$ )) (values (create$ )) "},
    };
    for (const auto& row : cases)
        add_row(row.provider, "hostA", row.output);
    EXPECT_TRUE(run("quillon"));
    for (const auto& row : cases)
        EXPECT_THAT(log, HasSubstr(std::string("(row-db db) ") + row.slots + "(result PASS))"));
}

// The rules take the best of them.
TEST_F(QuillonTest, EveryGoodRunOfAPairIsTold) {
    const auto add = [this](const char* host, const std::string& figures, int exit_status) {
        auto& row = add_row("quillon_bw", host, "# Size\n" + figures + "\n");
        row.node_names = {"hostB", "hostA"};
        row.exit_status = exit_status;
    };
    add("hostB", "1 50", 124);
    add("hostA", "1 9", 0);
    add("hostA", "1 27", 0);
    add("hostB", "1 99", 124);
    EXPECT_TRUE(run("quillon"));
    EXPECT_THAT(values("QUILLON_POINT_TO_POINT", "bandwidth"), ElementsAre("(9)", "(27)"));
}

TEST_F(QuillonTest, EveryProgramHasItsClass) {
    for (const auto& program : gorv::analyzer::mpi::programs)
        add_row("quillon_" + gorv::str::lower(program.name), "hostA", "");
    EXPECT_TRUE(run("quillon"));
    for (const auto& program : gorv::analyzer::mpi::programs)
        EXPECT_EQ(facts(std::string("QUILLON_") + program.name + "_TOOL").size(),
                  program.in_quillon);
}

TEST_F(QuillonTest, MissingProgramsAndStrangersAreTold) {
    add_row("quillon_bw", "hostA", "", "sh: program: command not found\n");
    add_row("quillon_bw", "hostB", "", "GORV_LOCATION_NOT_FOUND\n").OptionID = "b";
    add_row("quillon_bw", "hostB", "").node_names = {"hostB", "stranger"};
    add_row("quillon_bw", "hostB", "").OptionID = "(exit)";
    add_row("quillon_bw", "stranger", "");
    EXPECT_TRUE(run("quillon"));
    EXPECT_THAT(values("QUILLON_BW_TOOL", "toolnames"),
                ElementsAre("()", "()", "(quillon_bw)", "(quillon_bw)"));
    EXPECT_THAT(values("QUILLON_POINT_TO_POINT", "node_id"), ElementsAre("(hostB)", "(hostA)"));
    EXPECT_THAT(values("QUILLON_POINT_TO_POINT", "stderr"),
                ElementsAre("GORV_LOCATION_NOT_FOUND", "GORV_LOCATION_NOT_FOUND"));
}

TEST_F(QuillonTest, HostileOutputIsOnlyText) {
    std::string output = "# OSU \") (system \"x\") v1.2.3\n" + std::string(1'000'000, '#') + "\n";
    for (int i = 0; i < 20000; ++i)
        output += "# OSU" + std::string(100, ' ') + "v1.\n# Size\n\xe9 1 2\n";
    add_row("quillon_barrier", "hostA",
            output + "# Size\n99999999999999999999 1 1 1 1\n1 1e999 1 1 1\n");
    EXPECT_TRUE(run("quillon"));
    const Fact fact = facts("QUILLON_COLLECTIVES").at(0);
    EXPECT_EQ(fact.at("test-name"), R"x("OSU \") (system \"x\")")x");
    EXPECT_EQ(fact.at("values"), "()");
}

TEST_F(QuillonTest, NothingIsReadWithoutACluster) {
    add_row("quillon_bw", "hostA", "");
    has_cluster = false;
    EXPECT_FALSE(run("quillon"));
    EXPECT_THAT(facts("QUILLON_BW_TOOL"), IsEmpty());
}
