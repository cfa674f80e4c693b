#include "support/plugin_test.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

const std::string adapter = "Slot:\t3b:00.0\nClass:\tNetwork controller [0280]\n"
                            "Vendor:\tMellanox Technologies [15b3]\nDevice:\tA [100] [101b]\n"
                            "Rev:\t01\nDriver:\tfabric_core\nModule:\tfabric_core\n\n";

std::string port(int number, const std::string& rate = "100") {
    return "\tPort " + std::to_string(number) +
           ":\n\t\tState: Active\n\t\tPhysical state: ???\n\t\tRate: " + rate +
           "\n\t\tBase lid: 7\n\t\tLMC: 0\n\t\tSM lid: 1\n\t\tCapability mask: 0x2651\n"
           "\t\tPort GUID: 0x11\n\t\tLink layer: Sorrel\n";
}

std::string ca(const std::string& name, int ports) {
    return "CA '" + name + "'\n\tCA type: T1\n\tNumber of ports: " + std::to_string(ports) +
           "\n\tFirmware version: 20.1\n\tHardware version: 0\n\tNode GUID: 0x1\n"
           "\tSystem image GUID: 0x2\n";
}

} // namespace

TEST_F(PluginTest, SorrelFindsItsAdapters) {
    const std::string other_class =
        "Slot:\t1\nClass:\tUSB controller [0c03]\nVendor:\tQLogic Corp. [1]\n\n";
    const std::string other_maker = "Slot:\t2\nClass:\tSorrel [0207]\nVendor:\tAcme [1]\n\n";
    const std::string bare = "Slot:\t3\nClass:\tsorrel\nProgIf:\t00\n\n";
    const std::string by_code =
        "Slot:\t4\nClass:\tOther name [0207]\nVendor:\tThe QLogic Corp. X [1]\n\n";
    const std::string older = "Slot:\t6\nClass:\tOther [0c06]\nVendor:\tQLogic Corp. [1]\n\n";
    const std::string cut_off = "Slot:\t5\nClass:\tSorrel\n";
    add_row("lspci", "node1", other_class + adapter + other_maker + bare);
    add_row("lspci", "node2", by_code + older + cut_off);
    EXPECT_FALSE(run("sorrel"));

    EXPECT_THAT(values("SORREL_PCI_DEVICE", "slot"), ElementsAre("3b:00.0", "3", "4", "6"));
    EXPECT_THAT(values("SORREL_PCI_DEVICE", "vendor"),
                ElementsAre("\"Mellanox Technologies\"", "\"unknown\"", "\"The QLogic Corp. X\"",
                            "\"QLogic Corp.\""));
    const Fact device = facts("SORREL_PCI_DEVICE").front();
    EXPECT_EQ(device.at("node_id"), "(node1)");
    EXPECT_EQ(device.at("timestamp"), "1001");
    EXPECT_EQ(device.at("vendor_id"), "15b3");
    EXPECT_EQ(device.at("device"), "\"A [100]\"");
    EXPECT_EQ(device.at("device_id"), "101b");
    EXPECT_EQ(device.at("driver"), "fabric_core");
    EXPECT_EQ(device.at("rev"), "01");
    EXPECT_EQ(device.at("physlot"), "unknown");
}

TEST_F(PluginTest, SorrelReadsPortsOfCompleteAdapters) {
    add_row("lspci", "node1", adapter);
    std::string cut_off = ca("fabric3", 1) + port(1);
    cut_off.pop_back();
    add_row("ibstat", "node1",
            "A warning\n" + ca("fabric0", 2) + port(1) + port(2) + ca("fabric1", 2) + port(1) +
                ca("fabric2", 1) + port(1, "2.5") + ca("fabric x", 0) + cut_off);
    add_row("ibstat", "node2", "");
    EXPECT_FALSE(run("sorrel"));

    EXPECT_THAT(unreadable, ElementsAre("node1", "node1"));
    EXPECT_THAT(log, HasSubstr("Inconsistent number of ports for fabric1"));
    EXPECT_THAT(log, HasSubstr("Inconsistent number of ports for fabric2"));
    EXPECT_THAT(values("SORREL_HCA", "ca"), ElementsAre("fabric0", "fabric0", "fabric3"));
    EXPECT_THAT(values("SORREL_HCA", "port"), ElementsAre("1", "2", "1"));
    EXPECT_THAT(values("SORREL_HCA", "link-layer"), ElementsAre("Sorrel", "Sorrel", "Sorrel"));
    const Fact fact = facts("SORREL_HCA").front();
    EXPECT_EQ(fact.at("ca-type"), "T1");
    EXPECT_EQ(fact.at("num-ports"), "2");
    EXPECT_EQ(fact.at("physical-state"), "unknown");
    EXPECT_EQ(fact.at("rate"), "100");
    EXPECT_EQ(fact.at("base-lid"), "7");
    EXPECT_EQ(fact.at("sm-lid"), "1");
    EXPECT_EQ(fact.at("system-image-guid"), "0x2");
}

TEST_F(PluginTest, SorrelTellsTheVersionOfTheFabricsSoftware) {
    add_row("lspci", "node1", adapter);
    add_row("ibstat", "node1", "");
    add_row("ofedinfo", "node2", "OFED-1.0:\nlibrary: 1\n");
    add_row("ofedinfo", "node1", "not found\nOFED-1.0:\n");
    add_row("ofedinfo", "node2", "OFED:2.0:");
    EXPECT_TRUE(run("sorrel"));
    EXPECT_THAT(values("SORREL_CONFIG", "node_id"), ElementsAre("(node2)"));
    EXPECT_THAT(values("SORREL_CONFIG", "ofed-version"), ElementsAre("\"OFED:2.0\""));
    EXPECT_THAT(values("SORREL_CONFIG", "row-id"), ElementsAre("(3 5)"));
}
