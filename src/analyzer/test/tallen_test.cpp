#include "support/plugin_test.h"

using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(PluginTest, TallenListsTheDevicesOfEachNode) {
    add_node("node10");
    add_node("node2");
    add_row("ethernet_info", "node2", "a line too much\nX_DEVICE_ID\neth0\n");
    add_row("ethernet_info", "node10",
            "X_DEVICE_VENDOR\nlost\n"
            "X_DEVICE_ID\n0000:3b:00.0\nX_DEVICE_VENDOR\nAcme\nX_DEVICE_STATE\nup\n"
            "X_DEVICE_SPEED\n25000Mb/s\nX_DEVICE_MODEL\nA \"B\"\nX_DEVICE_COLOUR\nred\n"
            "X_DEVICE_FW\nnew DEVICE\nX_DEVICE_FW\n1.2\n",
            "a \"warning\"");
    add_row("nvme_info", "node10",
            "X_DEVICE_ID\nnvme0\nX_DEVICE_CAPACITY\n5000000000\nX_DEVICE_LABEL\nScratch\n"
            "X_DEVICE_ID\n");
    add_row("nvme_info", "node3", "");
    EXPECT_TRUE(run("tallen"));

    EXPECT_THAT(values("REPORT_DEVICE", "node_id"),
                ElementsAre("(node10)", "(node10)", "(node10)"));
    EXPECT_THAT(values("REPORT_DEVICE", "device_id"), ElementsAre("0000:3b:00.0", "nvme0", "nil"));
    const Fact device = facts("REPORT_DEVICE").front();
    EXPECT_EQ(device.at("device_type"), "ethernet");
    EXPECT_EQ(device.at("device_vendor"), "Acme");
    EXPECT_EQ(device.at("device_label"), "\"ETHERNET device\"");
    EXPECT_EQ(device.at("device_fw"), "\"1.2\"");
    EXPECT_EQ(device.at("err"), R"("a \"warning\"")");
    EXPECT_EQ(device.at("role"), "(compute)");
    EXPECT_EQ(device.at("row-id"), "(2)");
    EXPECT_EQ(device.at("row-db"), "(db)");

    ASSERT_THAT(values("TALLEN", "node_id"), ElementsAre("(node10)", "(node2)"));
    const Fact node = facts("TALLEN").front();
    EXPECT_EQ(node.at("timestamp"), "2002");
    EXPECT_EQ(node.at("device_idxs"), "(1 2 3)");
    EXPECT_EQ(node.at("device_types"), "(ethernet nvme nvme)");
    EXPECT_EQ(node.at("device_vendors"), "(Acme -1 -1)");
    EXPECT_EQ(node.at("device_state"), R"(("up" N/A N/A))");
    EXPECT_EQ(node.at("device_speed"), "(25000 0 0)");
    EXPECT_EQ(node.at("device_size"), "(0 5000000000 0)");
    EXPECT_EQ(node.at("device_model"), R"(("A \"B\"" N/A N/A))");
    EXPECT_EQ(node.at("device_label"), R"(("ETHERNET device" "Scratch" "NVME device"))");
    EXPECT_EQ(node.at("device_fw"), R"(("1.2" Unknown Unknown))");
    EXPECT_EQ(facts("TALLEN").back().at("device_ids"), "()");
}

TEST_F(PluginTest, TallenGoesOnBehindANumberThatItCantRead) {
    add_node("node1");
    add_row("nvme_info", "node1", "DEVICE_ID\nnvme0\nDEVICE_CAPACITY\nn/a\nDEVICE_MODEL\nM\n");
    add_row("nvme_info", "node2", "DEVICE_ID\nnvme0\nDEVICE_CAPACITY\n960\n");
    EXPECT_FALSE(run("tallen"));
    EXPECT_THAT(log, HasSubstr("Could not parse device -1:nvme0 size, exception stol thrown."));
    EXPECT_THAT(values("TALLEN", "device_size"), ElementsAre("(0)", "(960)"));
    EXPECT_THAT(values("TALLEN", "device_model"), ElementsAre("(\"M\")", "(N/A)"));
    EXPECT_THAT(values("TALLEN", "role"), ElementsAre("(compute)", "()"));
}

TEST_F(PluginTest, TallenKnowsWhatTheSiteExpects) {
    add_node("node1");
    add_row("ethernet_info", "node1", "DEVICE_ID\neth0\n");
    expected_data = std::make_shared<Extension::ExpectedData>();
    EXPECT_TRUE(run("tallen"));
    EXPECT_THAT(*expected_data, ElementsAre(testing::Key("REPORT_DEVICE"), testing::Key("TALLEN")));
}
