#include "support/plugin_test.h"

using testing::ElementsAre;

static const std::string heading = "Time | EventID | Severity | Action | Code | Message\n====\n";

TEST_F(PluginTest, DallowEventsListsEventsSideBySide) {
    add_node("node1");
    add_node("silent").subcluster = "storage";
    add_row("dallow_event", "node1",
            heading + "01/02/2020 10:00:00 | 7 | Warning | 1 | 4294967298 | DIMM 0x1 and DIMM "
                      "0x0001 say \"no\" | more\n"
                      "too | few | fields\n"
                      "2020 | 8 | Info | 0 | 3 | names no module\n");
    add_row("dallow_event", "node1", heading + "2021 | 9 | Info | 0 | 3 | DIMM 0x2 is new\n");
    add_row("dallow_event", "stranger", "");
    EXPECT_TRUE(run("dallow_events"));

    ASSERT_THAT(values("DALLOW_EVENTS", "node_id"),
                ElementsAre("(node1)", "(silent)", "(stranger)"));
    Fact fact = facts("DALLOW_EVENTS").at(0);
    EXPECT_EQ(fact["dimm-identifier"], "(0x0001 0x2)");
    EXPECT_EQ(fact["event-timestamp"], "(01/02/2020 10:00:00 2021)");
    EXPECT_EQ(fact["event-identifier"], "(7 9)");
    EXPECT_EQ(fact["event-severity"], "(Warning Info)");
    EXPECT_EQ(fact["action-required"], "(1 0)");
    EXPECT_EQ(fact["event-code"], "(2 3)");
    EXPECT_EQ(fact["event-message"],
              R"(("DIMM 0x1 and DIMM 0x0001 say \"no\"" "DIMM 0x2 is new"))");
    EXPECT_EQ(fact["row-id"], "(1 2)");
    EXPECT_EQ(fact["timestamp"], "2002");
    EXPECT_EQ(fact["role"], "(compute)");
    fact = facts("DALLOW_EVENTS").at(1);
    EXPECT_EQ(fact["subcluster"], "storage");
    EXPECT_EQ(fact["timestamp"], "0");
    EXPECT_EQ(fact["row-id"], "()");
}

TEST_F(PluginTest, DallowEventsSaysWhyThereAreNone) {
    const struct {
        std::string output, errors, error, ids;
    } cases[] = {
        {"", "", "No events found.", "()"},
        {heading, "", "No events found.", "()"},
        {"A non-root user is restricted to run only version command\n", "",
         "Insufficient Privileges", "()"},
        {heading + "t | 1 | s | 0 | 1 | DIMM 1 x", "GORV_LOCATION_NOT_FOUND", "\"\"", "()"},
        {heading + "t | 1 | s | 0 | 1 | DIMM 1 x\nt | x | s | 0 | 1 | DIMM 1 x", "",
         "Could not parse memory events information.", "(1)"},
        {heading + "t | 1 | s | 4294967296 | 1 | DIMM 1 x", "",
         "Could not parse memory events information.", "()"},
    };
    std::vector<std::string> errors, ids;
    for (const auto& expected : cases) {
        const std::string node = "node" + std::to_string(errors.size());
        add_node(node);
        add_row("dallow_event", node, expected.output, expected.errors);
        errors.push_back(expected.error);
        ids.push_back(expected.ids);
    }
    EXPECT_TRUE(run("dallow_events"));
    EXPECT_EQ(values("DALLOW_EVENTS", "events-err"), errors);
    EXPECT_EQ(values("DALLOW_EVENTS", "event-identifier"), ids);
}

TEST_F(PluginTest, DallowEventsIsSilentWhereTheProviderNeverRan) {
    add_node("node1");
    EXPECT_FALSE(run("dallow_events"));
    EXPECT_TRUE(facts("DALLOW_EVENTS").empty());
}
