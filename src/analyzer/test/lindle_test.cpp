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

TEST_F(PluginTest, LindleNamesAPeerAsTheNodeListDoes) {
    add_node("node1");
    add_node("Node2.site").aliases = {"ib2"};
    add_node("localhost").aliases = {"head"}; // which is what the nodes have looked for
    add_row("lindle", "node1",
            "Node1.site.org: 127.0.1.1\nNODE2: 10.0.0.2\nib2: 10.1.0.2\nnode3.site: 10.0.0.3\n"
            "head: 10.0.0.9\n");
    EXPECT_TRUE(run("lindle"));
    EXPECT_THAT(values("LINDLE", "node_id"),
                ElementsAre("(node1)", "(Node2.site)", "(Node2.site)", "(node3.site)", "(head)"));
}

TEST_F(PluginTest, LindleHasNothingToDoWithoutRows) {
    EXPECT_FALSE(run("lindle"));
}
