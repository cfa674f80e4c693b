#include "support/plugin_test.h"

TEST_F(PluginTest, CorvleTakesTheFifthNumberOfTheTable) {
    const std::pair<const char*, const char*> cases[] = {
        {"Result\n   64   4   480   512   901   923\n   1   2   3   4   5   6\n", "901"},
        {"   64   4   480   512   901   923   7", "901"},
        {"   64   4   480   512   901  ", "901"},
        {"x  1\t 2  3  4  5  end", "5"},
        {"64 4 480 512 901\n", "901"},
        {"\t64\t\t4 480 512 901 923\r", "901"},
        {"sizes: 1 2 4 8 16 32\n1 2 3 4 5 s\n1 2 3 4 MB\n1 2 3 4\n", "0"},
        {"no table", "0"},
        {"  1  2  3  4  16777217  6", "1.67772e+07"},
        {"  1  2  3  4  9999999999999999999999999999999999999999  6", "0"},
    };
    std::vector<std::string> expected;
    for (const auto& [output, bandwidth] : cases) {
        add_row("corvle", "node1", output);
        expected.push_back(bandwidth);
    }
    add_row("corvle", "node1", "");
    add_row("corvle", "stranger", "say \"hello\"\n");
    expected.push_back("0");
    EXPECT_TRUE(run("corvle"));

    EXPECT_EQ(values("CORVLE", "bandwidth"), expected);
    Fact last = facts("CORVLE").back();
    EXPECT_EQ(last["node_id"], "(stranger)");
    EXPECT_EQ(last["stdout"], "\"say \\\"hello\\\"\n\"");
    EXPECT_EQ(last["timestamp"], "1012");
}

TEST_F(PluginTest, CorvleNeedsResults) {
    EXPECT_FALSE(run("corvle"));
}
