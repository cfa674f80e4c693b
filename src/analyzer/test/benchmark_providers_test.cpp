// The providers of MPI programs and benchmarks print what the plug-ins read.
#include "support/provider_test.h"

using testing::ElementsAre;

class BenchmarkProvidersTest : public ProviderTest {
protected:
    // The second rank is on the same machine, and greets under the same name.
    void add_launcher() {
        add_tool("hostname", "node1");
        write("mpicc", "#!/bin/sh\nexit 1\n");
        write("mpirun", "#!/bin/sh\n"
                        "[ \"$1\" != -machinefile ] || shift 2\n"
                        "shift 2\n"
                        "\"$@\" && \"$@\"\n");
    }

    void run_across(const std::string& nodes) {
        write("nodes", nodes);
        set("GORV_DP_NODEFILE", folder_ / "nodes");
    }

    void run_suite(const std::string& suite, const std::string& program, int status = 0) {
        const std::string command = "'%PROVIDER_AUXILIARY_PATH%/" + suite + ".sh' " + program;
        EXPECT_EQ(run_provider(suite + "_" + program, "node1", command).exit_status, status);
        EXPECT_TRUE(run(suite));
    }
};

TEST_F(BenchmarkProvidersTest, ResultsReachTheFacts) {
    add_launcher();
    add_tool("harlen", "memory=8 mflops=1.0");
    add_tool("mossel", "memory=8 mflops=2.0");
    add_tool("torvane8", "mops=3.000");
    add_tool("torvane16", "mops=4.000");
    add_tool("yarrel", "HPCG result is VALID with a rating of 5.5");
    add_tool("corvle", "   64   4   480   512   6   923");
    add_tool("numactl", "");
    for (const char* provider :
         {"harlen", "mossel", "torvane8", "torvane16", "yarrel", "corvle", "quarrant"})
        EXPECT_EQ(run_provider(provider, "node1").exit_status, 0) << provider;
    for (const char* plugin : {"harlen", "mossel", "pirren", "yarrel", "corvle", "quarrant"})
        EXPECT_TRUE(run(plugin)) << plugin;

    EXPECT_THAT(values("HARLEN", "flops"), ElementsAre("1e+06"));
    EXPECT_THAT(values("MOSSEL", "flops"), ElementsAre("2e+06"));
    EXPECT_THAT(values("MOSSEL", "numactl"), ElementsAre(folder_ / "numactl"));
    EXPECT_THAT(values("TORVANE8", "ops"), ElementsAre("3000000"));
    EXPECT_THAT(values("TORVANE16", "ops"), ElementsAre("4000000"));
    EXPECT_THAT(values("YARREL", "perf"), ElementsAre("5.5"));
    EXPECT_THAT(values("CORVLE", "bandwidth"), ElementsAre("6"));
    EXPECT_THAT(values("QUARRANT", "valid_lines"), ElementsAre("2"));
}

TEST_F(BenchmarkProvidersTest, AMissingProgramLeavesAFact) {
    for (const char* provider : {"harlen", "corvle"}) {
        EXPECT_EQ(run_provider(provider, "node1").exit_status, 0) << provider;
        EXPECT_TRUE(run(provider));
    }
    EXPECT_THAT(values("HARLEN", "flops"), ElementsAre("0"));
    EXPECT_THAT(values("CORVLE", "bandwidth"), ElementsAre("0"));
}

TEST_F(BenchmarkProvidersTest, WithoutALauncherTheSuitesSaySo) {
    add_tool("sapro", "");
    add_tool("quillon_bw", "");
    for (const std::string tool : {"printenv", "tr"})
        std::filesystem::create_symlink("/usr/bin/" + tool, folder_ / tool);
    set("PATH", folder_.path);
    run_suite("sapro", "bcast");
    run_suite("quillon", "bw");
    EXPECT_THAT(values("SAPRO", "result"), ElementsAre("ERROR"));
    EXPECT_THAT(values("QUILLON_POINT_TO_POINT", "stderr"), ElementsAre("GORV_LOCATION_NOT_FOUND"));
}

TEST_F(BenchmarkProvidersTest, PingPongNeedsNoGroupsOrRanksButFigures) {
    add_node("node2");
    run_across("node2\nnode1\n");
    write("mpirun", "#!/bin/sh\nshift 4\n\"$@\"\n");
    run_suite("sapro", "pingpong", 127);
    add_tool("sapro", "#bytes #repetitions t[usec] Mbytes/sec\n 0 1000 time-out");
    run_suite("sapro", "pingpong", 1);
    EXPECT_THAT(facts("SAPRO_PINGPONG"), testing::IsEmpty());

    add_tool("sapro", "#bytes #repetitions t[usec] Mbytes/sec\n 0 1000 1.5 0.00\n 8 1000 2.0 4.00");
    run_suite("sapro", "pingpong");
    EXPECT_THAT(values("SAPRO_PINGPONG", "node_id"), ElementsAre("(node2 node1)"));
    EXPECT_THAT(values("SAPRO_PINGPONG", "latency"), ElementsAre("1.5"));
    EXPECT_THAT(values("SAPRO_PINGPONG", "bandwidth"), ElementsAre("4"));
}

// As where ~/.bashrc loads modules that a node doesn't have.
TEST_F(BenchmarkProvidersTest, WhatAnotherNodesShellMissesIsntTheProgram) {
    write("mpirun", "#!/bin/sh\nshift 4\necho 'module: command not found' >&2\n\"$@\"\n");
    add_tool("osu_bw", "# Size Bandwidth (MB/s)\n1 5.0");
    run_suite("quillon", "bw");
    EXPECT_THAT(values("QUILLON_POINT_TO_POINT", "stderr"), ElementsAre("\"\""));
}

TEST_F(BenchmarkProvidersTest, TheLauncherGetsPathAndArgumentsButNoBatchJob) {
    write("mpirun", "#!/bin/sh\nshift 4\necho \"$@\" $PBS_NODEFILE $SLURM_JOBID $HYDRA_BOOTSTRAP "
                    "$HYDRA_LAUNCHER $HYDRA_LAUNCHER_EXTRA_ARGS\n");
    set("PBS_NODEFILE", "nodes");
    set("SLURM_JOBID", "7");
    set("HYDRA_BOOTSTRAP", "slurm");
    set("HYDRA_LAUNCHER", "pbs");
    set("HYDRA_LAUNCHER_EXTRA_ARGS", "--external-launcher");
    set("GORV_TIMEOUT", "600");
    set("GORV_PROVIDER_THESSEL_ARGUMENTS", "--nx=32");
    for (const char* program : {"osu_bw", "osu_bcast", "sapro", "other", "xhpcg"})
        add_tool(program, "");
    set("GORV_PROVIDER_SAPRO_REDUCE_PROGRAM", "other");
    set("GORV_PROVIDER_SAPRO_GATHER_ARGUMENTS", "Gather  *");
    set("GORV_PROVIDER_QUILLON_BCAST_ARGUMENTS", "-i 5");
    const std::pair<std::string, std::string> cases[] = {
        {"quillon.sh bw", "osu_bw"},
        {"quillon.sh bcast", "osu_bcast -f -i 5"},
        {"sapro.sh reduce", "other reduce"},
        {"sapro.sh gather", "sapro Gather *"},
        {"conjugate_gradient.sh yarrel", "xhpcg --nx=104 --ny=104 --nz=104 --rt=30"},
        {"conjugate_gradient.sh thessel", "xhpcg --nx=32"}};
    for (const auto& [script, launched] : cases)
        EXPECT_THAT(run_provider("any", "node1", "'%PROVIDER_AUXILIARY_PATH%'/" + script).stdout,
                    testing::StartsWith(folder_ / launched + "\n"));
}

TEST_F(BenchmarkProvidersTest, TheLauncherKeepsASitesOwnWayToTheNodes) {
    write("mpirun", "#!/bin/sh\necho $HYDRA_LAUNCHER $HYDRA_LAUNCHER_EXTRA_ARGS\n");
    set("HYDRA_LAUNCHER", "ssh");
    set("HYDRA_LAUNCHER_EXTRA_ARGS", "-p 2222");
    EXPECT_EQ(run_provider("any", "node1", "'%PROVIDER_AUXILIARY_PATH%'/mpi_run.sh x").stdout,
              "ssh -p 2222\n");
}

// A launcher may leave a process behind that keeps its error output, such as an SSH connection.
TEST_F(BenchmarkProvidersTest, ALauncherHasItsLastWordsAndIsNotWaitedForAfterwards) {
    write("mpirun",
          "#!/bin/sh\nsleep 20 >/dev/null &\nprintf 'module: command not found' >&2\nexit 3\n");
    const auto& row =
        run_provider("any", "node1", "timeout 9 '%PROVIDER_AUXILIARY_PATH%'/mpi_run.sh x");
    EXPECT_EQ(row.exit_status, 3);
    EXPECT_EQ(row.stderr, "module: command not found\n");
}

TEST_F(BenchmarkProvidersTest, ABenchmarkThatHangsLeavesWhatItHasPrinted) {
    add_tool("osu_bcast", "");
    write("mpirun", "#!/bin/sh\necho '# Size'\nexec sleep 100\n");
    set("GORV_TIMEOUT", "12");
    const auto& row = run_provider("any", "node1", "'%PROVIDER_AUXILIARY_PATH%'/quillon.sh bcast");
    EXPECT_EQ(row.exit_status, 124);
    EXPECT_EQ(row.stdout, "# Size\n");
}

// A job that hangs has failed, unless all ranks have done their work before.
TEST_F(BenchmarkProvidersTest, AJobThatHangsIsEnded) {
    add_node("node2");
    add_launcher();
    set("GORV_TIMEOUT", "4");
    run_across("node1\nnode2 # role: compute\n");
    const std::string greetings = "echo Hello world: rank 0 of 2 running on node1\n"
                                  "echo Hello world: rank 1 of 2 running on node2\n";
    for (const std::string& work : {std::string(), greetings}) {
        write("mpirun", "#!/bin/sh\n" + work + "sleep 100\n");
        auto& row = run_provider("pennick", "node1");
        row.node_names = {"node1", "node2"};
        row.OptionID = work.empty() ? "before" : "behind";
        EXPECT_EQ(row.exit_status, 0);
    }
    EXPECT_TRUE(run("pennick"));
    EXPECT_THAT(values("PENNICK", "option_id"),
                ElementsAre("before", "behind", "before", "behind"));
    EXPECT_THAT(values("PENNICK", "status"), ElementsAre("FAIL", "PASS", "FAIL", "PASS"));
    EXPECT_THAT(values("PENNICK", "ends"), ElementsAre("TRUE", "FALSE", "TRUE", "FALSE"));
}

// A name server that is gone takes its time for each name.
TEST_F(BenchmarkProvidersTest, PeersWithoutAnAddressAreLeftOut) {
    write("getent", "#!/bin/sh\n"
                    "case $3 in\n"
                    "node2) echo '10.9.0.1   STREAM node2.site\n10.0.0.2   STREAM' ;;\n"
                    "slow*) sleep 3; exit 2 ;;\n"
                    "*) exit 2 ;;\n"
                    "esac\n");
    std::string slow;
    for (int i = 0; i < 40; ++i)
        slow += "slow" + std::to_string(i) + "\n";
    const struct {
        std::string peers;
        std::vector<std::string> found;
    } cases[] = {{"\nnode3\nnode2 # role: compute\n", {"(node2)"}},
                 {slow + "node2\n", {"(node2)"}},
                 {"node3\n", {"(node1)"}}};
    for (const auto& [peers, found] : cases) {
        environment.reset();
        clear_rows();
        run_across("# all\nnode1 # role: compute\n" + peers);
        EXPECT_EQ(run_provider("lindle", "node1").exit_status, 0);
        EXPECT_TRUE(run("lindle"));
        EXPECT_EQ(values("LINDLE", "node_id"), found);
        EXPECT_EQ(values("LINDLE", "ip-address").back(),
                  found.back() == "(node1)" ? "\"127.0.0.1\"" : "\"10.0.0.2\"");
    }
}
