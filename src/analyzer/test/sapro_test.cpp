#include "support/plugin_test.h"
#include "wessel/clips.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

const std::string rank_header = "[0] MPI startup(): Rank    Pid      Node name  Pin cpu\n";

// One table as every program of the suite prints it.
std::string table(const std::string& lines) {
    return "# Benchmarking Allgather\n# #processes = 2\n#----------------\n" + lines + "\n";
}

class SaproTest : public PluginTest {
protected:
    SaproTest() {
        for (const char* name : {"node-a", "node-b", "node-c"})
            add_node(name);
    }
};

} // namespace

TEST_F(SaproTest, RunsOnSeveralNodesAreFacts) {
    auto& row = add_row("sapro_allgather", "node-a",
                        table("       #bytes #repetitions  t_min[usec]\n"
                              "            0         1000         0.05\n"));
    row.row_id = 12;
    row.row_db = "gorv_default";
    row.unique_timestamp = 160;
    row.node_names = {"node-b", "", "node-a"};
    EXPECT_TRUE(run("sapro"));
    EXPECT_THAT(log, HasSubstr("(make-instance of SAPRO (provider SAPRO_ALLGATHER) "
                               "(node_id node-a node-b )(option-id default) (test-name \"\") "
                               "(exit-code 0) (stderr ) (timestamp 160) (row-id 12) "
                               "(row-db gorv_default) (data-size (create$  0)) "
                               "(test-parameter (create$  #repetitions t_min[usec])) "
                               "(values (create$  1000 0.05)) (result PASS))\n"));
    const Fact fact = facts("SAPRO").at(0);
    EXPECT_EQ(fact.at("node_id"), "(node-a node-b)");
    EXPECT_EQ(fact.at("values"), "(1000 0.05)");
    EXPECT_EQ(fact.at("stderr"), "\"\"");
}

TEST_F(SaproTest, TablesAndHostsAreReadWhereverTheyStand) {
    add_row("sapro_bcast", "node-a",
            rank_header +
                "[0] MPI startup(): 0       12     node-b   {0,1}\n"
                "[0] MPI startup(): 1       13     node-c   {2,3}\n"
                "[0] MPI startup(): x       13     node-a   {2,3}\n"
                "[0] VELLOC_DEBUG=5\n"
                "[0] MPI startup(): 2       14     node-a   {0,1}\n" +
                table("#bytes #repetitions t[usec] Mbytes/sec\n1 2 3 4 5\n  \n6 7\n") +
                "# Benchmarking Nothing\n\n\n" + table("#bytes\n8\n"));
    EXPECT_TRUE(run("sapro"));
    const Fact fact = facts("SAPRO").at(0);
    EXPECT_EQ(fact.at("node_id"), "(node-b node-c)");
    EXPECT_EQ(fact.at("data-size"), "(1 4 6 8)"); // every title with "bytes"
    EXPECT_EQ(fact.at("test-parameter"), "(#repetitions t[usec] #repetitions)");
    EXPECT_EQ(fact.at("values"), "(2 3 7)");
}

TEST_F(SaproTest, TheLastRunOfNodesAndOptionsCounts) {
    const auto add = [this](const char* option, int exit_status, const char* values,
                            const char* errors = "") {
        auto& row =
            add_row("sapro_gather", "node-a", table(std::string("#bytes t\n") + values), errors);
        row.OptionID = option;
        row.exit_status = exit_status;
    };
    add("z", 0, "1 1\n");
    add("b", 1, "1 1\n");
    add("a", 1, "1 1\n", "sh: missing Velloc runtime environment\n");
    add("z", 1, "1 1\n");
    add("broken", 0, "1 1\n");
    add("broken", 0, "1 2)(result\n");
    add("two words", 0, "1 1\n");
    add("x)(system", 0, "1 1\n");
    add_row("sapro_gather", "stranger", table("#bytes\n1\n"));
    add_row("sapro_gather", "node-a", table("#bytes\n1\n")).node_names = {
        "node-a", "stranger"}; // which has left since
    add_row("sapro_scatter", "node-a", "").row_db = "my db";
    EXPECT_TRUE(run("sapro"));
    EXPECT_THAT(values("SAPRO", "option-id"), ElementsAre("a", "b", "default", "z", "default"));
    EXPECT_THAT(values("SAPRO", "result"), ElementsAre("ERROR", "FAIL", "PASS", "FAIL", "PASS"));
    EXPECT_EQ(values("SAPRO", "stderr").at(0), "\"missing Velloc runtime environment\"");
    EXPECT_THAT(values("SAPRO", "provider"),
                ElementsAre("SAPRO_GATHER", "SAPRO_GATHER", "SAPRO_GATHER", "SAPRO_GATHER",
                            "SAPRO_SCATTER"));
    EXPECT_EQ(values("SAPRO", "row-db").at(4), "(\"my db\")");
}

TEST_F(SaproTest, PingPongJudgesEveryPair) {
    for (const char* device : {"(device \"Fast\") (bandwidth 12000.0) (latency 0.6)",
                               "(device \"\") (bandwidth 11000.5) (latency 1.25)"})
        clips_eval_string(environment.get(),
                          std::string("(make-instance of NETWORK_DEVICE (fabric ofi) "
                                      "(provider \"psm2\") ") +
                              device + ")");
    add_row("lspci", "node-a", "Device: Fast\n");

    const std::string output = "[0] MPI startup(): libfabric provider: auto\n"
                               "[0] MPI startup(): shm and ofi data transfer modes\n"
                               "[0] MPI startup(): libfabric provider: psm2\n" +
                               rank_header +
                               "[0] MPI startup(): 0       12     node-a   {0}\n"
                               "[0] MPI startup(): 1       13     node-b   {0}\n"
                               "[0] MPI startup(): 2       14     node-c   {0}\n"
                               "[0] MPI startup(): 3       15     node-c   {1}\n"
                               "[0] VELLOC_DEBUG=5\n"
                               "#   Group  0:     0    1\n"
                               "#   Group  1:     2    3\n"
                               "#   Group  2:     0    9\n"
                               "#   Group  3:     0    1    2\n"
                               "#   Group  x:     0    1\n"
                               "# Group #bytes #repetitions t[usec] Mbytes/sec\n"
                               "      0      0         1000    1.34       0.00\n"
                               "      1      0         1000    0.25       0.00\n"
                               "      2      0         1000    0.25       0.00\n"
                               "      3      0         1000    0.25       0.00\n"
                               "\n"
                               "      0      1         1000    1.50       0.75\n"
                               "      1      1         1000    0.50       2.00\n"
                               "\n"
                               "      0 4194304         10  400.00 1234567.0\n"
                               "      1 4194304         10  300.00    9000.5\n"
                               "      1 4194304         10  300.00      nan\n"
                               "# All processes entering MPI_Finalize\n";
    auto& row = add_row("sapro_pingpong", "node-b", output);
    row.OptionID = "default";
    row.timestamp = 5'000'000'000;
    add_row("sapro_pingpong", "node-a", "nothing\n");
    EXPECT_TRUE(run("sapro"));

    EXPECT_THAT(log, HasSubstr("(make-instance of SAPRO_PINGPONG  (node_id (create$ node-a node-b))"
                               " (timestamp 5000000000) (option_id \"default\" ) (row-id 2)"
                               " (row-db db) (arch (create$  x86_64 x86_64))"
                               " (velloc_fabrics shm:ofi) (velloc_ofi_provider \"psm2\")"
                               " (bandwidth 1.23457e+06) (latency 1.34) (endpoints remote)"
                               " (expected-bandwidth 11000.5) (expected-latency 1.25))\n"));
    EXPECT_THAT(log, HasSubstr("invalid number of hosts in the test: 0, skipping data point"));
    EXPECT_THAT(log, HasSubstr("point-to-point test hosts != 23"));
    EXPECT_THAT(log, HasSubstr("could not find host in point-to-point test 9"));
    EXPECT_THAT(values("SAPRO_PINGPONG", "endpoints"), ElementsAre("remote", "local"));
    EXPECT_THAT(values("SAPRO_PINGPONG", "bandwidth"), ElementsAre("1.23457e+06", "9000.5"));
    EXPECT_THAT(values("SAPRO_PINGPONG", "latency"), ElementsAre("1.34", "0.25"));
}

TEST_F(SaproTest, UnibandTakesTheFirstTwoRanks) {
    const std::string output = "[0] MPI startup(): shm:dapl data transfer mode\n" + rank_header +
                               "[0] MPI startup(): 0       12     node-b   {0}\n"
                               "[0] MPI startup(): 1       13     node-a   {0}\n" +
                               table("#bytes #repetitions Mbytes/sec Msg/sec\n"
                                     "     0        1000       0.00 1500000\n"
                                     "     1        1000       2.50 2500000\n"
                                     "     2        1000       5.00 2400000\n"
                                     "     4        1000      10.25 2300000\n");
    add_row("sapro_uniband", "node-a", output);
    add_row("sapro_uniband", "node-a", output);
    EXPECT_TRUE(run("sapro"));
    ASSERT_EQ(facts("SAPRO_UNIBAND").size(), 2u);
    const Fact fact = facts("SAPRO_UNIBAND").front();
    EXPECT_EQ(fact.at("node_id"), "(node-b node-a)");
    EXPECT_EQ(fact.at("velloc_fabrics"), "shm:dapl");
    EXPECT_EQ(fact.at("message-rate"), "2.5e+06");
    EXPECT_EQ(fact.at("bandwidth"), "10.25");
    for (const char* unset : {"velloc_ofi_provider", "latency", "expected-bandwidth"})
        EXPECT_EQ(fact.at(unset), "nil") << unset;
}

TEST_F(SaproTest, HostileOutputIsOnlyText) {
    std::string output = rank_header;
    for (int i = 0; i < 20000; ++i)
        output += rank_header + "# Group #bytes\n";
    output += "[0] MPI startup(): 0 1 node-a) (system {0}\n" + std::string(1'000'000, ' ') + "x\n" +
              table("#bytes \"t\n1 \xe9\n") + table("#bytes t\n1 (exit)\n");
    for (const char* provider : {"sapro_reduce", "sapro_pingpong", "sapro_uniband"})
        add_row(provider, "node-a", output);
    EXPECT_TRUE(run("sapro"));
    for (const char* name : {"SAPRO", "SAPRO_PINGPONG", "SAPRO_UNIBAND"})
        EXPECT_THAT(facts(name), IsEmpty());
    EXPECT_THAT(log, Not(HasSubstr("is refused")));
}

TEST_F(SaproTest, NothingIsReadWithoutACluster) {
    add_row("sapro_bcast", "node-a", table("#bytes\n1\n"));
    has_cluster = false;
    EXPECT_FALSE(run("sapro"));
    EXPECT_THAT(facts("SAPRO"), IsEmpty());
}
