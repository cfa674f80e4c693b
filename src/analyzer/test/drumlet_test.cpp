#include "support/plugin_test.h"

using testing::ElementsAre;
using testing::HasSubstr;

static const std::string disk = R"(
      <node id="disk:0" claimed="true" class="disk" handle="SCSI:00:00:00:00">
       <description>ATA Disk</description>
       <product>Model 2.5"</product>
       <physid>0.0.0</physid>
       <logicalname>/dev/sda</logicalname>
       <logicalname>/dev/sdb</logicalname>
       <version>F1</version>
       <capabilities>
        <capability id="partitioned" >Partitioned disk</capability>
        <capability id="partitioned:dos" >MS-DOS partition table</capability>
       </capabilities>
        <node id="volume" class="volume">
         <description>EXT4 volume</description>
        </node>
      </node>)";

TEST_F(PluginTest, DrumletListsDisksAndCountsThem) {
    add_node("node1");
    add_node("node2");
    add_row("orrin", "node1",
            "<list>" + disk + "<node id=\"cdrom\" class=\"disk\">\n</node>" + disk + "\n</list>\n");
    add_row("orrin", "node2", "");
    add_row("orrin", "stranger", disk);
    EXPECT_TRUE(run("drumlet"));

    ASSERT_THAT(values("DISK", "node_id"), ElementsAre("(node1)", "(node1)"));
    Fact fact = facts("DISK").front();
    EXPECT_EQ(fact["description"], "\"ATA Disk\"");
    EXPECT_EQ(fact["product"], "\"Model 2.5\\\"\"");
    EXPECT_EQ(fact["physid"], "\"0.0.0\"");
    EXPECT_EQ(fact["logical-name"], "\"/dev/sdb\"");
    EXPECT_EQ(fact["firmware-version"], "\"F1\"");
    EXPECT_EQ(fact["capabilities"], "(\"partitioned\" \"partitioned:dos\")");
    EXPECT_EQ(fact["timestamp"], "2001");
    EXPECT_THAT(values("DISK_COUNT", "disk-count"), ElementsAre("2", "0"));
    EXPECT_THAT(log, HasSubstr("could not find stranger in hostname_map"));
}

TEST_F(PluginTest, DrumletDoesntCountTheDisksOfARaidController) {
    add_node("node1");
    add_row("orrin", "node1",
            "<node id=\"raid\" claimed=\"true\" class=\"storage\">\n<product>R</product>" + disk +
                "\n</node>");
    EXPECT_TRUE(run("drumlet"));
    EXPECT_THAT(values("RAID", "product"), ElementsAre("\"R\""));
    EXPECT_EQ(facts("DISK").size(), 1u);
    EXPECT_TRUE(facts("DISK_COUNT").empty());
}
