#include "support/plugin_test.h"

using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(PluginTest, TesketReadsTheLeadingNumber) {
    for (const char* output : {"3\n", " \n4 \n", "3.0", "", "none", "99999999999", "5 GT/s"})
        add_row("lspci_version", "node1", output);
    EXPECT_TRUE(run("tesket"));
    EXPECT_THAT(values("TESKET", "version"), ElementsAre("3", "4", "3", "5"));
    EXPECT_THAT(values("TESKET", "row-id"), ElementsAre("(1)", "(2)", "(3)", "(7)"));
    EXPECT_EQ(facts("TESKET").front()["timestamp"], "2001");
    EXPECT_THAT(log, HasSubstr("There is no PCI Express version from node1"));
}
