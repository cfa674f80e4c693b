#include "support/plugin_test.h"

using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(PluginTest, VessickTellsEachNodesVersionAndTools) {
    for (const char* node : {"node1", "node2", "node3", "node4", "silent"})
        add_node(node);
    const std::string label = "Base version.......1\nClass version";
    add_row("vessick", "node1", label + "......9\n");
    add_row("vessick", "node1", label + "......2 (new)\nClass version..3\n");
    add_row("vessick", "node2", label + "..2\n");
    add_row("vessick", "node3", label + "....0\n");
    add_row("vessick", "node4", "no answer\n");
    for (const char* node : {"node1", "node3", "node4", "silent"})
        add_row("tarntools", node, "one: /bin/one\ntwo: GORV_LOCATION_NOT_FOUND\n");
    EXPECT_FALSE(run("vessick"));

    EXPECT_THAT(log, HasSubstr("No tarntools provider data for node node2"));
    EXPECT_THAT(log, HasSubstr("No vessick provider data for node silent"));
    EXPECT_THAT(values("VESSICK_INFO", "node_id"), ElementsAre("(node1)", "(node3)", "(node4)"));
    EXPECT_THAT(values("VESSICK_INFO", "class_version"), ElementsAre("2", "0", "-1"));
    EXPECT_THAT(values("VESSICK_INFO", "error"),
                ElementsAre("\"\"", "Vessick failed to be parsed for nodenode3", "\"\""));
    const Fact fact = facts("VESSICK_INFO").front();
    EXPECT_EQ(fact.at("toolnames"), "(one)");
    EXPECT_EQ(fact.at("timestamp"), "1002");
    EXPECT_EQ(fact.at("row-id"), "(2 6)");
    EXPECT_EQ(fact.at("row-db"), "(db db)");
}
