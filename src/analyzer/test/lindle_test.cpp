#include "support/plugin_test.h"

using testing::ElementsAre;

TEST_F(PluginTest, LindleReadsTheAddressOfEachPeer) {
    std::string output = "node2: 10.0.0.2\n"
                         "  node3 : 10.0.0.300 and more\n"
                         "a: b: ...\n"
                         "node4: unknown\n"
                         "node5:10.0.0.5\n";
    for (int i = 0; i < 1000; ++i)
        output += std::string(999, ':') + "\n";
    add_row("lindle", "node1", output + std::string(1'000'000, 'x') + ": 10.0.0.6");
    EXPECT_TRUE(run("lindle"));
    EXPECT_THAT(values("LINDLE", "node_id"), ElementsAre("(node2)", "(node3)", "(a: b)"));
    EXPECT_THAT(values("LINDLE", "ip-address"),
                ElementsAre("\"10.0.0.2\"", "\"10.0.0.300\"", "\"...\""));
    EXPECT_THAT(values("LINDLE", "perspective-node_id"), ElementsAre("node1", "node1", "node1"));
}

TEST_F(PluginTest, LindleHasNothingToDoWithoutRows) {
    EXPECT_FALSE(run("lindle"));
}
