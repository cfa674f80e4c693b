// harlen, mossel and pirren.
#include "support/plugin_test.h"

#include "wessel/clips.h"

using testing::ElementsAre;
using testing::HasSubstr;

class MatrixMultiplyTest : public PluginTest {
protected:
    MatrixMultiplyTest() {
        for (const char* flops : {"1", "1.5e12"}) // the later one counts
            clips_eval_string(environment.get(),
                              std::string("(make-instance of PROCESSOR (model_name \"Model A\")"
                                          " (family 6) (model 1) (stepping 1) (number-of-cores 16)"
                                          " (double-precision-flops ") +
                                  flops + ") (single-precision-flops 3000000000000))");
    }

    // A machine with as many processors as there are sockets in the list.
    static std::string cpuinfo(const std::string& model, const std::vector<int>& sockets) {
        std::string text;
        for (const int socket : sockets)
            text += "processor\t: 0\nmodel name\t: " + model +
                    "\nphysical id\t: " + std::to_string(socket) + "\ncore id\t: 3\n\n";
        return text;
    }
};

TEST_F(MatrixMultiplyTest, HarlenComparesNodesWithThePeakOfTheirProcessors) {
    for (const char* node : {"node9", "node10", "silent"})
        add_node(node);
    add_row("harlen", "node9", "Run\nmemory=8000 mflops=123456.7\n");
    add_row("harlen", "node9", "memory=8000 mflops=12\nmflops=5.5\n");
    add_row("harlen", "node10", "memory=1 mflops=2.5\n");
    add_row("harlen", "stranger", "memory=1 mflops=2.5\n");
    add_row("uname", "node9", "kernel: Linux\nmachine: x86_64\n");
    add_row("cpuinfo", "node9", cpuinfo("Model A", {0, 0, 1, 1}));
    add_row("cpuinfo", "node10", cpuinfo("Model B", {0}));
    add_row("cpuinfo", "silent", cpuinfo("Model A", {0}));
    EXPECT_TRUE(run("harlen"));

    ASSERT_THAT(values("HARLEN", "node_id"), ElementsAre("(node10)", "(node9)"));
    EXPECT_THAT(values("HARLEN", "flops"), ElementsAre("2.5e+06", "1.23457e+11"));
    EXPECT_THAT(values("HARLEN", "peak"), ElementsAre("0", "3e+12"));
    EXPECT_THAT(values("HARLEN", "peak-fraction"), ElementsAre("0.9", "0.9"));
    EXPECT_THAT(values("HARLEN", "architecture"), ElementsAre("unknown", "x86_64"));
    EXPECT_THAT(values("HARLEN", "timestamp"), ElementsAre("1003", "1002"));
    EXPECT_THAT(values("HARLEN", "row-id"), ElementsAre("(3 7)", "(1 2 5 6)"));
    EXPECT_THAT(values("HARLEN", "row-db"), ElementsAre("(db db)", "(db db db db)"));
    EXPECT_THAT(log, HasSubstr("unexpected harlen data format"));
    EXPECT_THAT(log, HasSubstr("missing KB processor entry for node10"));
}

TEST_F(MatrixMultiplyTest, HarlenKeepsImpossibleResultsFromTheRules) {
    add_node("node1");
    add_row("harlen", "node1", "no result\n");
    EXPECT_TRUE(run("harlen"));
    EXPECT_THAT(values("HARLEN", "flops"), ElementsAre("0"));
    EXPECT_THAT(log, HasSubstr("Invalid value for flops 0"));

    has_cluster = false;
    EXPECT_FALSE(run("harlen"));
}

TEST_F(MatrixMultiplyTest, TheProcessorIsFoundInWhateverTheNodePrints) {
    const struct {
        std::string cpuinfo, peak, message;
    } cases[] = {
        {cpuinfo("Model A", {1, 0}), "1.5e+12", ""},
        {"model names\nmodel name:\n\n Model A\nphysical id: 1", "3e+12", ""},
        {"model name : Model A\n", "0", "no physical id match for "},
        {"model name : Model A\nphysical id : x\n", "0", "no physical id match for "},
        {"model name : Model A\nphysical id : 4294967296\n", "0", "no physical id match for "},
        {"physical id : 0\n", "0", "no model name match for "},
        {"physical id : 0\nmodel name :", "0", "missing KB processor entry for "},
        {"model name : Model A \nphysical id : 0\n", "0", "missing KB processor entry for "},
    };
    std::vector<std::string> peaks, messages;
    for (const auto& [output, peak, message] : cases) {
        const std::string node = "node" + std::to_string(peaks.size());
        add_node(node);
        add_row("harlen", node, "memory=1 mflops=1.0");
        add_row("cpuinfo", node, output);
        peaks.push_back(peak);
        messages.push_back(message.empty() ? "" : message + node);
    }
    EXPECT_TRUE(run("harlen"));
    EXPECT_EQ(values("HARLEN", "peak"), peaks);
    for (const std::string& message : messages)
        EXPECT_THAT(log, HasSubstr(message));
}

TEST_F(MatrixMultiplyTest, MosselNamesTheToolsOfTheRun) {
    add_row("mossel", "node1",
            "numactl: /usr/bin/numactl -C 0-3\nmemory=8000 mflops=7.5\ntaskset: /bin/taskset");
    add_row("mossel", "node2", "taskset: \r\ntaskset: /bin/taskset\n").timestamp = 5'000'000'000;
    add_row("uname", "node1", "machine: x86_64\n");
    add_row("cpuinfo", "node1", cpuinfo("Model A", {0, 1}));
    has_cluster = false;
    EXPECT_TRUE(run("mossel"));

    ASSERT_THAT(values("MOSSEL", "node_id"), ElementsAre("(node1)", "(node2)"));
    EXPECT_THAT(values("MOSSEL", "numactl"), ElementsAre("/usr/bin/numactl -C 0-3", "unknown"));
    EXPECT_THAT(values("MOSSEL", "taskset"), ElementsAre("unknown", "/bin/taskset"));
    EXPECT_THAT(values("MOSSEL", "flops"), ElementsAre("7.5e+06", "0"));
    EXPECT_THAT(values("MOSSEL", "peak"), ElementsAre("6e+12", "0"));
    EXPECT_THAT(values("MOSSEL", "peak-fraction"), ElementsAre("0.7", "0.7"));
    EXPECT_THAT(values("MOSSEL", "timestamp"), ElementsAre("1001", "5000000000"));
    for (const char* message :
         {"unexpected mossel data format", "numactl path not found", "taskset path not found",
          "Unknown peak fraction value for mossel."})
        EXPECT_THAT(log, HasSubstr(message));
}

TEST_F(MatrixMultiplyTest, MosselNeedsResults) {
    add_row("uname", "node1", "machine: x86_64\n");
    EXPECT_FALSE(run("mossel"));
}

TEST_F(MatrixMultiplyTest, PirrenCountsWholeMillionsOfOperations) {
    const std::pair<const char*, const char*> cases[] = {
        {"mops=1234.5", "1234000000"},
        {"mops=0.999", "0"},
        {"mops=12", "0"},
        {"mops=.5", "0"},
        {"mops=+1.5", "0"},
        {"mops=9999999999999.0", "0"},
    };
    std::vector<std::string> expected;
    for (const auto& [output, ops] : cases) {
        add_row("torvane8", "node" + std::to_string(expected.size()), output);
        expected.push_back(ops);
    }
    add_row("torvane16", "node0", "mops=2.0\ntaskset: /bin/taskset\n"); // row 7
    add_row("torvane16", "node0", "");
    add_row("uname", "node0", "machine: x86_64");
    EXPECT_TRUE(run("pirren"));

    EXPECT_EQ(values("TORVANE8", "ops"), expected);
    EXPECT_EQ(facts("TORVANE8").front()["row-id"], "(1 9)");
    ASSERT_EQ(facts("TORVANE16").size(), 1u);
    Fact fact = facts("TORVANE16").front();
    EXPECT_EQ(fact["ops"], "2000000");
    EXPECT_EQ(fact["taskset"], "/bin/taskset");
    EXPECT_EQ(fact["architecture"], "x86_64");
    EXPECT_EQ(fact["timestamp"], "2008");
    EXPECT_EQ(fact["row-id"], "(7 8 9)");
}

TEST_F(MatrixMultiplyTest, PirrenNeedsBothBenchmarks) {
    add_row("torvane8", "node1", "mops=1.0");
    EXPECT_FALSE(run("pirren"));
    EXPECT_TRUE(facts("TORVANE8").empty());
}
