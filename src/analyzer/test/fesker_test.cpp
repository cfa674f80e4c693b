#include "support/plugin_test.h"

using testing::ElementsAre;

TEST_F(PluginTest, FeskerReadsTheLimitOfLockedMemory) {
    const char* const outputs[] = {
        "open files (-n) 1024\nmax locked memory           (kbytes, -l) 64\nstack size 5\n",
        "max locked memory           (kbytes, -l) unlimited",
        "max locked memory           (kbytes, -l) infinity\n",
        "max locked memory\t(kbytes, -l) 8192 kB\n",
        "open files (-n) 1024\n",
        "max locked memory(kbytes, -l) 64\n",
        "max locked memory (kbytes, -l) 4294967296\n", // 4 TiB
        "max locked memory (kbytes, -l) 99999999999999999999\n",
    };
    for (const char* output : outputs)
        add_row("fesker", "node1", output);
    EXPECT_TRUE(run("fesker"));

    const std::string error = "Could not find memlock for node in fesker";
    EXPECT_THAT(values("FESKER_CONFIG", "memlock"),
                ElementsAre("64", "-1", "-1", "8192", "0", "0", "4294967296", "0"));
    EXPECT_THAT(values("FESKER_CONFIG", "error"),
                ElementsAre("\"\"", "\"\"", "\"\"", "\"\"", error, error, "\"\"", error));
    const Fact fact = facts("FESKER_CONFIG").front();
    EXPECT_EQ(fact.at("node_id"), "(node1)");
    EXPECT_EQ(fact.at("timestamp"), "2001");
    EXPECT_EQ(fact.at("row-id"), "(1)");
    EXPECT_EQ(fact.at("row-db"), "(db)");
}

TEST_F(PluginTest, FeskerHasNothingToDoWithoutRows) {
    EXPECT_FALSE(run("fesker"));
    EXPECT_TRUE(facts("FESKER_CONFIG").empty());
}
