#include "support/plugin_test.h"

using testing::ElementsAre;

TEST_F(PluginTest, QuarrantCountsTheRanksOfALocalRun) {
    const std::string separator(40, '*');
    const std::string greetings = "Hello world: rank 0 of 2 running on node1\n"
                                  "Hello world: rank x of 2 running on node1\n"
                                  "1: Hello world: rank 1 of 2 running on \n";
    add_row("quarrant", "node1", "/opt/\"mpi\"\n" + separator + "\n" + greetings);
    add_row("quarrant", "node1", separator + "\n" + greetings,
            "sh: missing Velloc runtime environment\n");
    add_row("quarrant", "node1", greetings + separator);
    EXPECT_TRUE(run("quarrant"));
    EXPECT_THAT(values("QUARRANT", "mpi_path"), ElementsAre(R"("/opt/\"mpi\"")", "\"\"", "\"\""));
    EXPECT_THAT(values("QUARRANT", "valid_lines"), ElementsAre("2", "2", "0"));
    EXPECT_THAT(values("QUARRANT", "stderr"),
                ElementsAre("\"\"", "\"missing Velloc runtime environment\"", "\"\""));
}

TEST_F(PluginTest, QuarrantHasNothingToDoWithoutRows) {
    EXPECT_FALSE(run("quarrant"));
}
