#include "support/plugin_test.h"

using testing::ElementsAre;

static std::string section(const std::string& text) {
    return "Welcome\n#####FORMATED_DMIDECODE_BASEBOARD_BEGIN#####\n" + text +
           "#####FORMATED_DMIDECODE_BASEBOARD_END#####\nBye\n";
}

static std::string board(const std::string& product) {
    return "Handle 0x0002, DMI type 2, 15 bytes\nBase Board Information\n\tManufacturer: Acme "
           "Inc.\n"
           "\tProduct Name: " +
           product + "\n\tVersion: \n\tSerial Number: 1\n\tAsset Tag: none\n\n";
}

TEST_F(PluginTest, MotherboardReadsEveryCompleteBoard) {
    add_row("dmidecode", "node1", section(board("B 1 ") + board("B2")));
    add_row("dmidecode", "node2", board("outside of the markers"));
    add_row("dmidecode", "node3",
            section("Base Board Information\n\tProduct Name: P\n\tManufacturer: M\n\tVersion: V\n"
                    "\tSerial Number: S\n"));
    add_row(
        "dmidecode", "node4",
        section("Base Board Information\n\tManufacturer: M\n\tProduct Name: P\n\tVersion: V\n"));
    add_row("dmidecode", "node5", section(board("B5")));
    EXPECT_FALSE(run("motherboard")); // node2 is unreadable

    EXPECT_THAT(values("MOTHERBOARD", "node_id"), ElementsAre("(node1)", "(node1)", "(node5)"));
    EXPECT_THAT(values("MOTHERBOARD", "product-name"), ElementsAre("B 1 ", "B2", "B5"));
    EXPECT_THAT(values("MOTHERBOARD", "manufacturer"),
                ElementsAre("Acme Inc.", "Acme Inc.", "Acme Inc."));
}

TEST_F(PluginTest, MotherboardSucceedsWithReadableRowsOnly) {
    EXPECT_FALSE(run("motherboard"));
    add_row("dmidecode", "node1", section(""));
    EXPECT_TRUE(run("motherboard"));
}
