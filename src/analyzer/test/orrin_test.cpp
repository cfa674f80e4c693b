#include "support/plugin_test.h"

#include "trindle/strings.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

std::string computer(const std::string& content) {
    return "<?xml version=\"1.0\"?>\n<node id=\"computer\" class=\"system\">\n"
           "<product>Server</product><node id=\"core\">" +
           content + "</node></node>\n";
}

} // namespace

TEST_F(PluginTest, OrrinComparesHardwareAcrossNodes) {
    for (const char* node : {"a", "b", "broken"})
        add_node(node);
    add_node("login").roles = {"login"};
    const std::string cores = "<configuration><setting id=\"cores\" value=\"";
    add_row("orrin", "a",
            computer("<node id=\"cpu:0\"><product> P </product>" + cores +
                     "8\"/></configuration></node>"));
    add_row("orrin", "b",
            computer("<node id=\"cpu:0\"><product>P</product>" + cores +
                     "16\"/></configuration><note>say \"hi\"</note></node>"));
    add_row("orrin", "broken", "lister: command not found\n");
    add_row("orrin", "login", computer("<node id=\"cpu:0\"><product>Q</product></node>"));
    EXPECT_TRUE(run("orrin"));

    EXPECT_THAT(log, HasSubstr("unable to parse orrin xml output for node broken"));
    ASSERT_THAT(values("ORRIN", "node_id"), ElementsAre("(a)", "(b)"));
    const std::string keys = "(cpu:0-cores cpu:0-note cpu:0-product)";
    EXPECT_THAT(values("ORRIN", "keys"), ElementsAre(keys, keys));
    EXPECT_THAT(values("ORRIN", "values"),
                ElementsAre(R"(("8" "" "P"))", R"(("16" "say \"hi\"" "P"))"));
    EXPECT_THAT(values("ORRIN", "status-list"),
                ElementsAre("(non-uniform missing uniform)", "(non-uniform extra uniform)"));
    const Fact fact = facts("ORRIN").front();
    EXPECT_EQ(fact.at("timestamp"), "2001");
    EXPECT_EQ(fact.at("architecture"), "x86_64");
    EXPECT_EQ(fact.at("role"), "(compute)");
    EXPECT_EQ(fact.at("row-id"), "(1)");
}

TEST_F(PluginTest, OrrinNamesValuesByTheirPlace) {
    add_node("a");
    add_row("orrin", "a",
            computer("<node id=\"cpu:0\"><size units=\"Hz\">2</size>"
                     "<product>P</product><product>Q</product><product>[REMOVED]</product>"
                     "<product>R</product><version> </version>"
                     "<capabilities><capability id=\"fpu\">co-processor</capability></capabilities>"
                     "</node>"
                     "<node id=\"pci:0\"><width>64</width><resource type=\"irq\" value=\"16\"/>"
                     "<resource type=\"port\" value=\"1\"/><node id=\"raid\"><driver>r</driver>"
                     "</node></node>"
                     "<node id=\"firmware\"><capabilities><capability id=\"pci\">PCI bus"
                     "</capability></capabilities></node>"
                     "<node id=\"usb\"><product>U</product></node>"
                     "<node id=\"scsi:0\"><driver>d</driver><logicalname>l</logicalname>"
                     "<version>v</version></node>"));
    EXPECT_TRUE(run("orrin"));
    EXPECT_THAT(values("ORRIN", "keys"),
                ElementsAre("(cpu:0-fpu cpu:0-product cpu:0-product-0 cpu:0-product-1 "
                            "firmware-pci pci:0-port pci:0-raid-driver scsi:0-version)"));
    EXPECT_THAT(values("ORRIN", "values"),
                ElementsAre(R"(("co-processor" "P" "Q" "R" "PCI bus" "1" "r" "v"))"));
}

TEST_F(PluginTest, OrrinLeavesOutWhatDiffersBetweenAlikeNodes) {
    const std::string report = R"(
        <node id="cpu"><product>P</product><size units="Hz">@</size></node>
        <node id="pci"><node id="nvme">
          <logicalname>/dev/nvme@</logicalname><version>F1</version>
          <configuration><setting id="nqn" value="nqn.2014-08.org:serial@"/></configuration>
          <node id="namespace">
            <size units="bytes">960</size>
            <configuration>
              <setting id="guid" value="@"/><setting id="wwid" value="eui.@"/>
              <setting id="modified" value="2024-01-0@"/><setting id="mount.options" value="@"/>
            </configuration>
            <hints><hint name="guid" value="@"/></hints>
          </node>
        </node></node>
        <node id="scsi"><node id="disk"><businfo>scsi@:0.0.0</businfo><dev>8:@</dev></node></node>
        <node id="network:@"><logicalname>veth@</logicalname><version>@</version></node>
        <node id="network:1@"><logicalname>enx00000@</logicalname><product>N</product>
          <configuration><setting id="firmware" value="2"/></configuration>
        </node>
        <node id="display"><product>D</product><configuration>
          <setting id="mode" value="1024x76@"/><setting id="xres" value="102@"/>
          <setting id="depth" value="@"/><setting id="driver" value="d"/>
        </configuration></node>
        <node id="input:@"><product>Virtual Keyboard</product></node>
        <node id="generic:@" handle="PCI:0000:3b:00.@"><product>@</product></node>)";
    for (const std::string node : {"1", "2"}) {
        add_node(node);
        add_row("orrin", node, computer(gorv::str::replace(report, "@", node)));
    }
    EXPECT_TRUE(run("orrin"));
    const Fact fact = facts("ORRIN").at(0);
    EXPECT_EQ(fact.at("keys"),
              "(cpu-product display-driver display-product network:0-firmware network:0-product "
              "pci-nvme-namespace-size pci-nvme-version)");
    EXPECT_EQ(fact.at("status-list"), "(uniform uniform uniform uniform uniform uniform uniform)");
}

TEST_F(PluginTest, OrrinTellsPciDevicesByTheirNumbers) {
    const struct {
        const char *printed, *told;
    } cases[] = {{"A 100 [Series A] [15B3:101B]", "A 100 [Series A] [15B3:101B]"},
                 {"Adapter 100 [15B3:101B]", "A 100 [Series A] [15B3:101B]"},
                 {"[15B3:101B]", "A 100 [Series A] [15B3:101B]"},
                 {"A 100 [Series A] [15B3:D57]", "A 100 [Series A] [15B3:D57]"},
                 {"A 100 [Series A]", "A 100 [Series A]"}};
    std::vector<std::string> told;
    for (const auto& [printed, name] : cases) {
        add_node(printed);
        add_row("orrin", printed,
                computer("<node id=\"network\" handle=\"PCI:0000:3b:00.0\"><description>" +
                         std::string(printed) + "</description><product>" + printed +
                         "</product></node>"));
        told.push_back("(\"" + std::string(name) + "\")");
    }
    EXPECT_TRUE(run("orrin"));
    EXPECT_EQ(values("ORRIN", "values"), told);
}

TEST_F(PluginTest, OrrinTakesDisksInAnyOrder) {
    const auto disk = [](const std::string& number, const std::string& size) {
        return "<node id=\"disk:" + number + "\"><size>" + size + "</size></node>";
    };
    const std::vector<std::string> reports = {disk("0", "960") + disk("1", "4000"),
                                              disk("0", "4000") + disk("1", "960"),
                                              disk("0", "4000") + disk("1", "480")};
    for (std::size_t i = 0; i < reports.size(); ++i) {
        add_node(std::to_string(i));
        add_row("orrin", std::to_string(i),
                computer("<node id=\"sata\">" + reports[i] + "</node>"));
    }
    EXPECT_TRUE(run("orrin"));
    EXPECT_THAT(values("ORRIN", "values"),
                ElementsAre("(\"960\" \"4000\")", "(\"960\" \"4000\")", "(\"480\" \"4000\")"));
}

TEST_F(PluginTest, OrrinLimitsWhatANodeCanSend) {
    add_node("a");
    std::string copies, entities = "<!ENTITY e0 \"eeeeeeeeee\">"; // ten times as long each
    for (int i = 0; i < 1100; ++i)
        copies += "<product>P</product>";
    for (int i = 1; i < 12; ++i) {
        entities += "<!ENTITY e" + std::to_string(i) + " \"";
        for (int copy = 0; copy < 10; ++copy)
            entities += "&e" + std::to_string(i - 1) + ";";
        entities += "\">";
    }
    add_row("orrin", "a", computer("<node id=\"x\">" + copies + "</node>"));
    add_row("orrin", "a", "<!DOCTYPE a [" + entities + "]><a id=\"x\" value=\"&e11;\">&e11;</a>");
    add_row("orrin", "a", "<a id=\"" + std::string(1'000'000, 'x') + "\" value=\"1\"/>");
    EXPECT_TRUE(run("orrin"));
    EXPECT_THAT(values("ORRIN", "row-id"), ElementsAre("(1)"));
    const std::string keys = facts("ORRIN").front().at("keys");
    EXPECT_THAT(keys, HasSubstr("x-product-1024 "));
    EXPECT_EQ(keys.find("x-product-1025"), keys.npos);
}

TEST_F(PluginTest, OrrinNeedsNodesAndRows) {
    add_node("a");
    EXPECT_FALSE(run("orrin"));
    add_row("orrin", "a", computer(""));
    has_cluster = false;
    EXPECT_FALSE(run("orrin"));
}
