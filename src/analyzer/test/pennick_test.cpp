#include "support/plugin_test.h"

using testing::ElementsAre;

namespace {

const std::string fabric = "[0] MPI startup(): ofi data transfer mode\n";
const std::string provider = "[0] MPI startup(): libfabric provider: psm2\n";
const std::string rank_header = "[0] MPI startup(): Rank    Pid      Node name  Pin cpu\n";

std::string rank(const std::string& host) {
    return "[0] MPI startup(): 0       12     " + host + "   {0}\n";
}

std::string greeting(const std::string& host) {
    return "Hello world: rank 0 of 2 running on " + host + "\n";
}

} // namespace

TEST_F(PluginTest, PennickTellsWhereRanksHaveStarted) {
    for (const char* name : {"node1", "node2", "node3", "node4"})
        add_node(name);
    add_row("pennick", "node1",
            greeting("node2") + fabric + rank_header + rank("node1.site") + rank("stranger") +
                "[0] VELLOC_DEBUG=5\n" + rank("node4") + provider + greeting("node1") +
                greeting("stranger"));
    add_row("pennick", "node3", "", "missing Velloc runtime environment\n").node_names = {
        "node3", "", "node4", "stranger"};
    add_row("pennick", "stranger", greeting("node4")); // it has left since
    EXPECT_TRUE(run("pennick"));

    EXPECT_THAT(values("PENNICK", "node_id"),
                ElementsAre("(node1)", "(node2)", "(node3)", "(node4)"));
    EXPECT_THAT(values("PENNICK", "status"), ElementsAre("PASS", "PASS", "FAIL", "PASS"));
    EXPECT_THAT(values("PENNICK", "velloc_fabrics"), ElementsAre("shm:ofi", "nil", "nil", "nil"));
    EXPECT_THAT(values("PENNICK", "velloc_ofi_provider"),
                ElementsAre("\"psm2\"", "auto", "auto", "auto"));
    const std::string error = "\"missing Velloc runtime environment\"";
    EXPECT_THAT(values("PENNICK", "stderr"), ElementsAre("\"\"", "\"\"", error, "\"\""));
}

TEST_F(PluginTest, PennickKeepsTheNewestResultOfEachOptionSet) {
    add_node("node1");
    add_node("node2");
    const auto add = [this](const char* option, long time, const std::string& output) {
        auto& row = add_row("pennick", "node1", output);
        row.OptionID = option;
        row.timestamp = row.unique_timestamp = time;
    };
    const std::string failure = rank_header + rank("node2"); // which wasn't asked for
    add("a", 200, greeting("node2"));
    add("a", 100, failure);
    add("b", 100, greeting("node2"));
    add("b", 100, failure);
    EXPECT_TRUE(run("pennick"));
    EXPECT_THAT(values("PENNICK", "option_id"), ElementsAre("a", "b"));
    EXPECT_THAT(values("PENNICK", "status"), ElementsAre("PASS", "FAIL"));
    EXPECT_THAT(values("PENNICK", "timestamp"), ElementsAre("200", "100"));
}

TEST_F(PluginTest, PennickNeedsNodesAndRows) {
    add_node("node1");
    EXPECT_FALSE(run("pennick"));
    add_row("pennick", "node1", greeting("node1"));
    has_cluster = false;
    EXPECT_FALSE(run("pennick"));
}
