// The plug-ins that say which tools a node has.
#include "support/plugin_test.h"

using testing::ElementsAre;

TEST_F(PluginTest, ToolsThatWereFoundAreListed) {
    for (const auto& [plugin, class_name] :
         {std::pair("quindle", "QUINDLE"), std::pair("larrap", "LARRAP-TOOL-SET")}) {
        EXPECT_FALSE(run(plugin)) << "without nodes and rows";
        add_node("node1");
        add_node("node2");
        add_row(plugin, "node1", "awk: /usr/bin/awk\nbc: GORV_LOCATION_NOT_FOUND\nsed: /bin/sed\n");
        add_row(plugin, "stranger", "awk: /usr/bin/awk\n");
        add_row(plugin, "node2", "awk: GORV_LOCATION_NOT_FOUND\n");
        EXPECT_TRUE(run(plugin));
        EXPECT_THAT(values(class_name, "node_id"), ElementsAre("(node1)", "(node2)"));
        EXPECT_THAT(values(class_name, "toolnames"), ElementsAre("(awk sed)", "()"));
        EXPECT_THAT(
            log, testing::HasSubstr(
                     std::string("could not find hostname in hostname_mapstranger for ") + plugin));
    }
}

TEST_F(PluginTest, ShellsCountWhenTheyRan) {
    add_node("node1");
    add_row("shells", "node1",
            "bash exit 0 printed text:ok\n"
            "zsh exit 127 printed text:\n"
            "rksh exit 126 printed text:\n"
            "ksh exit 0 printed text:\n"
            "csh exit 0 printed text:a:b\n"
            "dash exit 0 printed text:\") (system \"x\n"
            "fish exit 0 printed text:\"quote\"\\\n"
            "tcsh exit  0 printed text:ok\n"
            "sh exit 0 printed nothing\n");
    EXPECT_TRUE(run("shells"));
    const Fact fact = facts("SHELLS-TOOL-SET").at(0);
    EXPECT_EQ(fact.at("toolnames"), "(bash ksh csh fish)");
    EXPECT_EQ(fact.at("stdouts"), R"(("ok" "" "" "\"quote\"\\"))");
    EXPECT_EQ(fact.at("broken"), "(rksh)");
}

TEST_F(PluginTest, WhatIsNoListTellsNothing) {
    const struct {
        const char *plugin, *provider, *list; // of a node that has nothing
    } cases[] = {{"larrap", "larrap", "bc: GORV_LOCATION_NOT_FOUND\n"},
                 {"shells", "shells", "zsh status 127 output stdout:\n"},
                 {"pettick", "sysctl", "vm.swappiness = 60\n"},
                 {"environment", "printenv", "LANG=\n"}};
    add_node("broken");
    add_node("bare");
    for (const auto& [plugin, provider, list] : cases) {
        add_row(provider, "broken", "Cannot allocate memory\n");
        add_row(provider, "bare", list);
        EXPECT_TRUE(run(plugin));
        EXPECT_THAT(unreadable, ElementsAre("broken")) << plugin;
    }
}

TEST_F(PluginTest, VisualizationToolsStandSideBySide) {
    add_node("node1");
    add_node("node2");
    add_row("paraview", "node1", "", "cannot open display");
    add_row("paraview", "node2", "one\ntwo\n");
    add_row("mesa", "node1", "\nname: \"x\"\n  Mesa version:  21.2 \nvendor\n");
    add_row("mesa", "stranger", "Mesa version: 1\n");
    EXPECT_FALSE(run("pellow_tools")) << "one provider didn't run";

    EXPECT_THAT(values("PELLOW-TOOL-SET", "toolnames"),
                ElementsAre("(mesa paraview)", "(paraview)"));
    EXPECT_THAT(values("PELLOW-TOOL-SET", "versions"), ElementsAre("(21.2 invalid)", "(none)"));
    EXPECT_THAT(values("PELLOW-TOOL-SET", "stdouts"),
                ElementsAre(R"(("name: \"x\"vendor" ""))", R"(("nonenone"))"));
    EXPECT_THAT(values("PELLOW-TOOL-SET", "row-id"), ElementsAre("(3 1)", "(2)"));
    EXPECT_THAT(values("PELLOW-TOOL-SET", "timestamp"), ElementsAre("2001", "2002"));

    add_row("vtk", "node2", "VTK version: 9.1\n");
    EXPECT_TRUE(run("pellow_tools"));
    has_cluster = false;
    EXPECT_FALSE(run("pellow_tools"));
}
