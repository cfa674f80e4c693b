#include "support/plugin_test.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

std::string device(const std::string& device_class, const std::string& maker) {
    return "Slot:\t18:00.0\nClass:\t" + device_class + "\nVendor:\t" + maker +
           " [1234]\nDevice:\tSeries 100 [24f0]\nPhySlot:\t2\nDriver:\tfabric\n\n";
}
const std::string adapter = device("Fabric controller [0208]", "Kavro Corporation");

std::string port_state(int port, const std::string& guid, const std::string& lines = "") {
    return "####LOOKING AT PORT " + std::to_string(port) +
           "####\nMasterSMLID....... : 0x1\nLID........ : 0x7\n" + "PortGUID...... : " + guid +
           "\nNodeGUID....... : 0x5\n" + lines +
           "PortStates.s.PortState....... : 4 (Active)\n"
           "PortStates.s.PortPhysicalState....... : 0x5\nLinkSpeed.Active...... : 2\n"
           "CapabilityMask.AsReg32..... : 0x410022\nSystemImageGUID..... : 0x6\n####END PORT " +
           std::to_string(port) + "####\n";
}
const std::string lmc = "s1.LMC........ : 0\n";

std::string identity(const std::string& ca, const std::string& guid) {
    return "HFI 0000:18:00.0\nHFI:   " + ca +
           "\nBoard: Series \"100\"\nSN:    0x1\nGUID:  " + guid + "\nSiRev: B1\n";
}

} // namespace

TEST_F(PluginTest, TarnNeedsAnAdapterForAnyReport) {
    add_row("lspci", "node1",
            device("Network controller", "Acme") +
                device("fabric controller", "Kavro Corporation") +
                device("Ethernet controller", "Kavro Corporation"));
    add_row("fw_ver", "node1", "1.0\n");
    EXPECT_FALSE(run("tarn"));
    EXPECT_TRUE(facts("TARN_PCI_DEVICE").empty());
    EXPECT_TRUE(facts("TARN_FW_VER").empty());

    add_row("lspci", "node1", adapter);
    EXPECT_FALSE(run("tarn"));
    const Fact fact = facts("TARN_PCI_DEVICE").at(0);
    EXPECT_EQ(fact.at("device"), "\"Series 100\"");
    EXPECT_EQ(fact.at("driver"), "fabric");
    EXPECT_EQ(fact.at("physlot"), "2");
    EXPECT_EQ(fact.at("slot"), "18:00.0");
    EXPECT_EQ(fact.at("vendor_id"), "1234");
    EXPECT_EQ(facts("TARN_FW_VER").size(), 1u);
    EXPECT_THAT(log, HasSubstr("TARN information is incomplete in the database."));
}

TEST_F(PluginTest, TarnJoinsBothReportsOfAPort) {
    add_row("lspci", "node1", adapter);
    add_row("tarnsmaquery", "node1", "an older report");
    add_row("tarnsmaquery", "node1",
            port_state(1, "0x0011223344556677", lmc) + port_state(2, "0x0"));
    add_row("tarnhfirev", "node1",
            "HFI 1\nHFI: fabric9\nBoard: none\n" + identity("fabric0", "0011:2233:4455:6677") +
                identity("fabric1", "0011:2233:4455:9999"));
    add_row("tarnsmaquery", "node2", port_state(1, "0x21"));
    add_row("tarnhfirev", "node3", identity("fabric0", "0:0:0:31"));
    add_row("tarntools", "node1", "");
    add_row("fw_ver", "node1", "\nfirst\n\nlast\n");
    EXPECT_TRUE(run("tarn"));

    const std::string class_name = "TARN_HFI_INFO";
    EXPECT_THAT(values(class_name, "node_id"),
                ElementsAre("(node1)", "(node1)", "(node2)", "(node3)"));
    EXPECT_THAT(values(class_name, "ca"), ElementsAre("fabric0", "fabric1", "unknown", "fabric0"));
    EXPECT_THAT(values(class_name, "port"), ElementsAre("1", "0", "1", "0"));
    EXPECT_THAT(values(class_name, "stderr"), ElementsAre("(0 0)", "(0 0)", "(75 75)", "(75 0)"));
    EXPECT_THAT(values(class_name, "row-id"), ElementsAre("(3)", "(3)", "(5)", "(6)"));
    const Fact fact = facts(class_name).front();
    const std::pair<const char*, const char*> slots[] = {
        {"base-lid", "7"},
        {"sm-lid", "1"},
        {"state", "Active"},
        {"physical-state", "LinkUp"},
        {"rate", "25"},
        {"capability-mask", "0x410022"},
        {"node-guid", "0x5"},
        {"system-image-guid", "0x6"},
        {"port-guid", "0x0011223344556677"},
        {"hardware-version", "\"Series \\\"100\\\"\""},
        {"error", "\"\""},
    };
    for (const auto& [slot, value] : slots)
        EXPECT_EQ(fact.at(slot), value) << slot;
    EXPECT_EQ(
        facts(class_name)[2].at("error"),
        "\"tarnsmaquery failed to be parsed for nodetarnhfirev failed to be parsed for node\"");
    EXPECT_THAT(values("TARN_FW_VER", "fw_ver"), ElementsAre("(first \"\" last)"));
}

TEST_F(PluginTest, TarnReadsPortsWhateverTheirGuid) {
    add_row("lspci", "node1", adapter);
    add_row("tarnsmaquery", "node1",
            port_state(1, "0x8011223344556677", lmc) + port_state(2, "0xffffffffffffffff", lmc));
    add_row("tarnhfirev", "node1", identity("fabric0", "8011:2233:4455:6677"));
    run("tarn");
    EXPECT_THAT(values("TARN_HFI_INFO", "ca"), ElementsAre("fabric0", "unknown"));
    EXPECT_THAT(values("TARN_HFI_INFO", "state"), ElementsAre("Active", "Active"));
}

TEST_F(PluginTest, TarnListsTheToolsOfANode) {
    add_row("lspci", "node1", adapter);
    add_row("tarntools", "node2", "old: /bin/old\n");
    add_row("tarntools", "node1", "one: /bin/one\n");
    add_row("tarntools", "node2", "one: GORV_LOCATION_NOT_FOUND\ntwo: /bin/two\n");
    EXPECT_FALSE(run("tarn"));
    EXPECT_THAT(values("TARN_CONFIG", "node_id"), ElementsAre("(node1)", "(node2)"));
    EXPECT_THAT(values("TARN_CONFIG", "toolnames"), ElementsAre("(one)", "(two)"));
    EXPECT_THAT(values("TARN_CONFIG", "row-id"), ElementsAre("(3)", "(2 4)"));
}

TEST_F(PluginTest, TarnReadsOnBehindLongLines) {
    const std::string long_text = std::string(1'000'000, 'x') + " [1]";
    add_row("lspci", "node1", device("Network controller", "Acme" + long_text) + adapter);
    add_row("tarnsmaquery", "node1", long_text + port_state(1, "0x21", lmc));
    add_row("tarnhfirev", "node1",
            "HFI 1\nHFI: " + long_text + "\n" + long_text + "\n" + identity("fabric0", "0:0:0:21"));
    EXPECT_FALSE(run("tarn"));
    EXPECT_THAT(values("TARN_HFI_INFO", "ca"), ElementsAre("fabric0"));
}
