#include "postprocessor/collapsed_issue.h"
#include "postprocessor/print.h"
#include "postprocessor/string_interface.h"
#include "printed.h"

#include <gmock/gmock.h>

using namespace gorv::postprocessor;
using testing::ElementsAre;

TEST(Text, NodesOfSeveralFindingsStandApart) {
    const struct {
        std::vector<std::vector<std::string>> lists;
        const char* expected;
    } cases[] = {
        {{}, ""},
        {{{}, {}}, ""},
        {{{"cpu1"}, {}, {"mem1"}}, "cpu1, mem1"},
        {{{"node1", "node2"}, {"gpu5"}}, "(node[1-2]), (gpu5)"},
        {{{"node1", "node2"}, {}}, "(node[1-2]), "},
    };
    for (const auto& [lists, expected] : cases)
        EXPECT_EQ(StringInterface::get_node_string(lists), expected);
}

TEST(Text, ABandHoldsItsBounds) {
    const struct {
        int severity;
        const char* name;
    } cases[] = {{-1, ""},        {0, "INFORMATIONAL"}, {24, "INFORMATIONAL"}, {25, "WARNING"},
                 {74, "WARNING"}, {75, "CRITICAL"},     {100, "CRITICAL"},     {101, ""}};
    for (const auto& [severity, name] : cases)
        EXPECT_EQ(StringInterface::get_severity_string(severity), name) << severity;
}

TEST(Text, SmallOnes) {
    EXPECT_EQ(StringInterface::get_short_name("/opt/fwd/health_base.xml"), "health_base");
    EXPECT_EQ(StringInterface::get_short_name("cpu.xml.bak"), "cpu.bak");
    EXPECT_EQ(item_number(7, 12), "7.  ");
    EXPECT_EQ(item_number(10, 12), "10. ");
    EXPECT_EQ(UtilityFunctions::GetDigits(-3), 0);
    EXPECT_EQ(UtilityFunctions::get_usable_id("cpu-speed:2:1"), "cpu-speed");
}

TEST(Text, ATerminalObeysNothingThatNodesPrint) {
    EXPECT_EQ(printed([] { write("caf\u00E9\t\x1b[2J\r\x7f\n"); }), "caf\u00E9\t?[2J??\n");
}

TEST(Text, AnIssueSpeaksThroughItsFirstFinding) {
    CollapsedAnalysisOutput issue;
    EXPECT_EQ(issue.get_message_string("> ") + issue.get_remedy_string("> ") +
                  issue.get_long_node_string("> ") + issue.get_fwd_string("> ", "Test"),
              "");

    gorv::AnalysisOutput first, second;
    first.message = "Two\nlines";
    first.nodes = {"c01", "c02"};
    second.message = "other";
    second.nodes = {"c01"};
    second.severity = 80;
    issue.append(std::make_shared<gorv::AnalysisOutput>(first));
    issue.append(std::make_shared<gorv::AnalysisOutput>(second));
    issue.fwd_paths = {"/fwd/b.xml", "/fwd/a.xml"};
    EXPECT_EQ(issue.get_message_string("> "), "> Message: Twolines\n");
    EXPECT_EQ(issue.get_remedy_string("> "), "");
    EXPECT_EQ(issue.get_severity(), 80); // the worst of all
    EXPECT_THAT(issue.get_nodes(), ElementsAre("c01", "c02", "c01"));
    EXPECT_EQ(issue.get_long_node_string("> "), "> 2 nodes: c[01-02]\n");
    EXPECT_EQ(issue.get_fwd_string("> ", "Test"), "> Tests: a, b\n");
}

TEST(Table, NodesWithTheSameValuesShareARow) {
    EXPECT_FALSE(Table().IsValid());
    EXPECT_THAT(Table().GetTableStrings(), testing::IsEmpty());
    EXPECT_FALSE(Table({"Setting", ""}).IsValid());

    Table table({"Setting", "Value"});
    EXPECT_TRUE(table.IsValid());
    EXPECT_TRUE(table.empty());
    EXPECT_THAT(table.GetTableStrings(), ElementsAre("#Nodes Setting Value Nodes "));

    EXPECT_EQ(table.InsertRow({"swap", "off"}, {"n3"}), 0);
    EXPECT_EQ(table.InsertRow({"huge", "a lot"}, {"n9"}), 0);
    EXPECT_EQ(table.InsertRow({"swap", "on"}, {"n2"}), 0);
    EXPECT_EQ(table.InsertRow({"swap", "on"}, {"n1", "n2"}), 0);
    EXPECT_EQ(table.InsertRow({"too", "many", "values"}, {"n1"}), 1);
    EXPECT_EQ(table.size(), 3u);
    EXPECT_THAT(table.GetRows()[2].GetNodes(), ElementsAre("n2", "n1"));
    table.Sort();
    EXPECT_EQ(table.InsertRow({"huge", "a lot"}, {"n9"}), 0); // still finds its row
    EXPECT_THAT(table.GetTableStrings(),
                ElementsAre("#Nodes Setting Value Nodes ", //
                            "2      swap    on    n[1-2]", "1      huge    a lot n9    ",
                            "1      swap    off   n3    "));
}
