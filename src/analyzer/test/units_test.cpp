#include "common/units.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using gorv::analyzer::AlikeNodes;
using gorv::analyzer::read_units;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// What a node prints of x.service or another unit, 1000 seconds after the machine's start and 900
// after its own. Each property ends its line.
std::string output(const std::string& state, const std::string& properties,
                   const std::string& unit = "x.service", const std::string& others = "") {
    return "UNIT LOAD ACTIVE SUB DESCRIPTION\n" +
           (state.empty() ? "" : unit + " " + state + " X\n") + others +
           "\nUptime=1000.5 9\nUserspaceTimestampMonotonic=100000000\n\n" + properties +
           "Id=" + unit + "\n\nId=other.service\nResult=exit-code\n";
}

// A monotonic time, so many seconds ago.
std::string ago(int seconds) {
    return std::to_string(1000 - seconds) + "500000\n";
}

} // namespace

TEST(Units, AreWellFaultyOrMaskedByTheirStateAndProperties) {
    const std::string waits = "loaded activating auto-restart", runs = "loaded active running",
                      starts = "loaded activating start", failed = "Result=exit-code\n",
                      ended = "Result=success\n", often = "Result=success\nNRestarts=9\n",
                      always = "Restart=always\nRestartUSec=",
                      since = "StateChangeTimestampMonotonic=",
                      up_since = "ActiveEnterTimestampMonotonic=";
    const struct {
        std::string state, properties, health;
    } cases[] = {
        {runs, "", "ok"},
        {"loaded failed failed", "", "failed"},
        {"bad-setting inactive dead", "", "unreadable"},
        {"error inactive dead", "", "unreadable"},
        {"error inactive dead", "UnitFileState=masked\n", "ok"}, // another name of a masked unit
        {"masked failed failed", "", "ok"},

        {waits, failed + always + "1min\n", "restarting"},
        {waits, ended + always + "1min\n", "ok"},
        {waits, ended + always + "5s\n", "ok"},
        {waits, often + always + "5s\n" + up_since + ago(5), "restarting"},
        {waits, often + always + "1min\n" + up_since + ago(5), "ok"},
        {starts, often + always + "100ms\n" + up_since + ago(5), "restarting"},
        {starts, often + always + "100ms\n", "restarting"}, // has never been up
        {runs, often + always + "100ms\n" + up_since + ago(5), "restarting"},
        {runs, often + always + "59s 999ms\n" + up_since + ago(5), "restarting"},
        {runs, often + always + "1min\n" + up_since + ago(5), "ok"},
        {runs, often + always + "1min 5s\n" + up_since + ago(5), "ok"},
        {runs, often + "Restart=on-failure\nRestartUSec=1min\n" + up_since + ago(5), "restarting"},
        {runs, often + always + "0\nUtmpIdentifier=tty1\n" + up_since + ago(5), "ok"},
        {runs, often + always + "100ms\n" + up_since + ago(181), "ok"},
        {runs, "NRestarts=2\n" + always + "100ms\n" + up_since + ago(5), "ok"},
        {"loaded inactive dead", often + always + "100ms\n" + up_since + ago(5), "ok"}, // stopped

        {starts, since + ago(89), "ok"},
        {starts, since + ago(91), "hanging"},
        {"loaded deactivating stop-sigterm", "Type=oneshot\n" + since + ago(91), "hanging"},
        {starts, "Type=oneshot\n" + since + ago(999), "ok"},
        {starts, "Type=oneshot\nUnitFileState=enabled\n" + since + ago(599), "ok"},
        {starts, "Type=oneshot\nUnitFileState=enabled\n" + since + ago(601), "hanging"},
        {waits, ended + since + ago(999), "ok"},
    };
    for (const auto& [state, properties, health] : cases) {
        const std::string text = output(state, properties);
        const auto units = read_units(text);
        ASSERT_TRUE(units && units->size() == 1);
        EXPECT_EQ(gorv::analyzer::health(units->front()), health) << text;
    }
}

// Some start a few times until what they need is there, and then stay.
TEST(Units, MaySettleAfterTheBoot) {
    for (const auto& [age, health] : {std::pair(30, "restarting"), std::pair(60, "ok")}) {
        const std::string text =
            "UNIT LOAD ACTIVE SUB DESCRIPTION\nx.service loaded active running X\n\nUptime=" +
            std::to_string(100 + age) +
            "\nUserspaceTimestampMonotonic=20000000\n\nId=x.service\nNRestarts=4\nRestart=always\n"
            "RestartUSec=5s\nActiveEnterTimestampMonotonic=100000000\n";
        EXPECT_EQ(gorv::analyzer::health(read_units(text).value().front()), std::string(health));
    }
}

// What the second of two nodes lacks, where the first has started "first.target" too.
TEST(Units, AreMissingWhereHalfOfTheAlikeNodesHaveThemForBootAndRunThem) {
    const std::string runs = "loaded active running", off = "loaded inactive dead",
                      done = "loaded active exited", mounted = "loaded active mounted",
                      wanted = "WantedBy=x.service boot.target\n",
                      enabled = "UnitFileState=enabled\n" + wanted,
                      is_static = "UnitFileState=static\n" + wanted,
                      by_first = "UnitFileState=enabled\nWantedBy=first.target\n",
                      by_none = "UnitFileState=enabled\nWantedBy=none.target\n",
                      in_fstab = "UnitFileState=generated\nRequiredBy=mounts.target\n",
                      by_socket = "TriggeredBy=y.path x.socket\n", skipped = "ConditionResult=no\n",
                      met = "ConditionResult=yes\n";
    const std::string socket = "x.socket loaded active listening X\n";
    const struct {
        std::string unit, state, properties, state_of_second, properties_of_second, missing,
            others = {};
    } cases[] = {
        {"x.service", runs, enabled, off, enabled, "x.service"},
        {"x.service", runs, enabled, "", "", "x.service"},                      // not installed
        {"x.service", runs, enabled, off, "WantedBy=y.service\n", "x.service"}, // disabled
        {"x.service", runs, enabled, "masked inactive dead", by_socket, "x.service", socket},
        {"x.service", runs, enabled, done, enabled,
         "x.service"}, // an old script, its daemon has ended
        {"x.service", runs, enabled, runs, "", ""},
        {"x.service", runs, enabled, off, enabled + by_socket, "", socket},
        {"x.service", runs, enabled, off, enabled + by_socket, "x.service"}, // that is off as well
        {"x.service", runs, enabled, "loaded activating start", enabled, ""},
        {"x.service", runs, enabled, "loaded failed failed", enabled,
         ""},                                                        // has a finding of its own
        {"x.service", done, enabled, off, enabled, ""},              // a task
        {"x.service", runs, "UnitFileState=enabled\n", off, "", ""}, // by D-Bus only
        {"x.service", runs, by_none, off, by_none, ""},              // the same
        {"x.service", runs, by_first, off, by_first, "x.service"},   // after "systemctl isolate"
        {"x.service", runs, is_static, "masked inactive dead", wanted, "x.service"},
        {"x.service", runs, is_static, off, is_static + met, "x.service"},
        {"x.service", runs, is_static, off, is_static + skipped, ""},
        {"x.service", runs, enabled, off, enabled + skipped, "x.service"}, // lacks its settings
        {"x.mount", mounted, in_fstab, "", "", "x.mount"},
        {"x.mount", mounted, in_fstab, off, in_fstab, "x.mount"},
        {"x.mount", mounted, "UnitFileState=generated\n", off, "", ""}, // noauto
        {"x.mount", mounted, "Type=overlay\n", "", "", ""},             // of a container
        {"x.mount", mounted, enabled + "Type=squashfs\n", "", "", ""},  // a package
        {"x.mount", mounted, is_static, off, is_static + skipped, ""},  // needs a module
        {"x.automount", "loaded active waiting", in_fstab, "", "", "x.mount"},
        {"x.mount", mounted, in_fstab, off, "", "", "x.automount loaded active waiting X\n"},
        {"x.timer", "loaded active waiting", enabled, "", "", ""},
    };
    // A target is stopped with a mount that it requires.
    const std::string targets = "boot.target loaded active active B\n"
                                "mounts.target loaded inactive dead M\n",
                      wants = "\nId=mounts.target\nWantedBy=boot.target\n";
    for (const auto& [unit, state, properties, state_of_second, properties_of_second, missing,
                      others] : cases) {
        const std::string first = output(state, properties, unit,
                                         targets + "first.target loaded active active F\n") +
                                  wants,
                          second = output(state_of_second, properties_of_second, unit,
                                          targets + others) +
                                   wants;
        AlikeNodes nodes;
        for (const std::string* text : {&first, &second})
            nodes.add(read_units(*text).value());
        EXPECT_THAT(nodes.missing(read_units(first).value()), IsEmpty()) << first;
        const auto units = read_units(second).value();
        EXPECT_EQ(nodes.missing(units),
                  missing.empty() ? std::vector<std::string>() : std::vector{missing})
            << first << second;
        nodes.add(units);
        EXPECT_THAT(nodes.missing(units), IsEmpty()) << "One of three has it: " << first;
    }
}

// Only lists, as older versions have stored them: what runs there counts.
TEST(Units, AreMissingAlsoWhereOneHalfOfTheNodesHasOtherSoftware) {
    const struct {
        std::vector<std::vector<std::string>> nodes;
        std::vector<std::string> missing; // on the last one
    } cases[] = {
        {{{"chrony"}, {"chrony", "cron"}, {"timesyncd", "cron"}, {"timesyncd", "cron"}},
         {"chrony.service"}},
        {{{"chrony", "cron"}, {"chrony", "cron"}, {"timesyncd", "cron"}, {"timesyncd"}},
         {"chrony.service", "cron.service"}},
        {{{"osd@1", "x"}, {"osd@2", "x"}, {"osd@3"}}, {"x.service"}},
        {{{"user@7"}, {"user@7"}, {"x"}}, {}},
        {{{"a"}, {"b"}}, {"a.service"}},
        {{{"a"}, {"b"}, {"b"}}, {}},
    };
    for (const auto& [nodes, missing] : cases) {
        std::vector<std::string> outputs;
        for (const auto& services : nodes) {
            std::string& text = outputs.emplace_back("UNIT LOAD ACTIVE SUB DESCRIPTION\n");
            for (const std::string& service : services)
                text += service + ".service loaded active running X\n";
            text += "\nx.service wanted\n"; // no longer looked at
        }
        AlikeNodes alike;
        for (const std::string& text : outputs)
            alike.add(read_units(text).value());
        EXPECT_EQ(alike.missing(read_units(outputs.back()).value()), missing) << outputs.back();
    }
}
