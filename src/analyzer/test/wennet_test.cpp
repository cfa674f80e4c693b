#include "support/plugin_test.h"

using testing::ElementsAre;

TEST_F(PluginTest, WennetListsTheUnitsBelowTheHeader) {
    add_node("node1");
    add_node("node2");
    add_node("node3");
    add_row("systemctl_status", "node1",
            "early.service loaded active running Before the header\n"
            "  UNIT          LOAD      ACTIVE   SUB     DESCRIPTION\n"
            "  cron.service  loaded    active   running Regular   \"background\" jobs\n"
            "  x.mount       not-found inactive dead    x.mount\n"
            "  bare.service  loaded    active   running\n"
            "* old.service   loaded    failed   failed  Marked\n"
            "\n"
            "LOAD   = Reflects whether the unit definition was properly loaded.\n"
            "ACTIVE = The high-level unit activation state, i.e. generalization of SUB.\n"
            "SUB    = The low-level unit activation state, values depend on unit type.\n"
            "2 loaded units listed.\n"
            "To show all installed unit files use 'systemctl list-unit-files'.\n");
    add_row("systemctl_status", "node2", "a.service loaded active running No header\n");
    add_row("systemctl_status", "stranger", "UNIT LOAD ACTIVE SUB DESCRIPTION\n");
    add_row("systemctl_status", "node1",
            "UNIT LOAD ACTIVE SUB DESCRIPTION\nd.service loaded failed failed D\n");
    EXPECT_TRUE(run("wennet"));

    ASSERT_THAT(values("SYSCTL_STATUS", "node_id"), ElementsAre("(node1)", "(node2)"));
    const Fact fact = facts("SYSCTL_STATUS").front();
    EXPECT_EQ(fact.at("service-names"), R"(("cron.service" "x.mount" "old.service" "d.service"))");
    EXPECT_EQ(fact.at("load-statuses"), R"(("loaded" "not-found" "loaded" "loaded"))");
    EXPECT_EQ(fact.at("active-states"), R"(("active" "inactive" "failed" "failed"))");
    EXPECT_EQ(fact.at("sub-states"), R"(("running" "dead" "failed" "failed"))");
    EXPECT_EQ(fact.at("descriptions"), R"(("Regular \"background\" jobs" "x.mount" "Marked" "D"))");
    EXPECT_EQ(fact.at("row-id"), "(4)");
    EXPECT_EQ(fact.at("timestamp"), "1004");
    EXPECT_EQ(fact.at("role"), "(compute)");
    EXPECT_EQ(facts("SYSCTL_STATUS").back().at("service-names"), "()");
    EXPECT_THAT(unreadable, ElementsAre("node2"));
}

TEST_F(PluginTest, WennetKeepsTheJobOfAUnitOutOfItsDescription) {
    add_node("node1");
    add_row("systemctl_status", "node1",
            "UNIT      LOAD   ACTIVE     SUB     JOB   DESCRIPTION\n"
            "a.service loaded activating start   start A's database\n"
            "b.service loaded active     running       start page\n");
    EXPECT_TRUE(run("wennet"));
    EXPECT_THAT(values("SYSCTL_STATUS", "descriptions"),
                ElementsAre(R"(("A's database" "start page"))"));
}
