// thessel and yarrel.
#include "support/plugin_test.h"

using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(PluginTest, YarrelReadsTheRatingOfEachRun) {
    const std::pair<const char*, const char*> cases[] = {
        {"Start 99\nHPCG result is VALID with rating 7.3\n", "7.3"},
        {"HPCG result is VALID after 3 runs: 7.25", "3"},
        {"HPCG result is VALID at 1.5e3", "1.5"},
        {"HPCG result is VALID at .5", "5"},
        {"HPCG result is VALID at +2.", "2"},
        {"HPCG result is INVALID 4", "-1"},
        {"HPCG result is VALID\nHPCG result is VALID 4", "-1"},
        {"HPCG result is VALID 0.0", "-1"},
        {"", "-1"},
    };
    add_node("node1");
    std::vector<std::string> hosts, ratings;
    for (const auto& [output, rating] : cases) {
        const std::string host = "host" + std::to_string(hosts.size());
        add_row("yarrel", host, output);
        hosts.push_back("(" + host + ")");
        ratings.push_back(rating);
    }
    EXPECT_TRUE(run("yarrel"));

    std::map<std::string, std::string> found, expected;
    for (std::size_t i = 0; i < hosts.size(); ++i)
        expected[hosts[i]] = ratings[i];
    for (Fact& fact : facts("YARREL"))
        found[fact["node_id"]] = fact["perf"];
    EXPECT_EQ(found, expected);
    EXPECT_THAT(log, HasSubstr("Invalid value for perf -1"));
}

TEST_F(PluginTest, ThesselTellsOfEachNodeAndOfTheRun) {
    add_node("node1");
    add_node("node2");
    add_row("thessel", "login", "HPCG result is VALID: 7.25\n",
            "error while loading shared libraries: libvorn_kavro_lp64.so: no such file\n"
            "missing Velloc runtime environment\n")
        .node_names = {"node1", "node2", "node9"};
    EXPECT_TRUE(run("thessel"));

    EXPECT_THAT(values("THESSEL", "node_id"), ElementsAre("(node1)", "(node2)", "(login)"));
    EXPECT_THAT(values("THESSEL", "nodes"), ElementsAre("()", "()", "(node1 node2)"));
    for (Fact& fact : facts("THESSEL")) {
        EXPECT_EQ(fact["perf"], "7.25");
        EXPECT_EQ(fact["timestamp"], "1001");
        EXPECT_EQ(fact["row-id"], "(1)");
        EXPECT_EQ(fact["row-db"], "(db)");
        EXPECT_EQ(fact["stderr"], "\"missing Velloc runtime environment\"");
    }
}

TEST_F(PluginTest, TheMathLibraryMayBeMissing) {
    add_node("node1");
    add_row("thessel", "node1", "",
            "./run: error while loading shared libraries: libvorn_kavro_lp64.so: none");
    EXPECT_TRUE(run("thessel"));
    EXPECT_THAT(values("THESSEL", "stderr"),
                testing::Each("\"missing Kavro(R) Vorn runtime environment\""));
}

TEST_F(PluginTest, ConjugateGradientsNeedAClusterAndResults) {
    for (const char* name : {"thessel", "yarrel"}) {
        has_cluster = true;
        EXPECT_FALSE(run(name));
        has_cluster = false;
        add_row(name, "node1", "");
        EXPECT_FALSE(run(name));
    }
    EXPECT_TRUE(facts("YARREL").empty());
}
