// The providers of the operating system and its tools print what the plug-ins read.
#include "support/provider_test.h"
#include "trindle/strings.h"

using testing::HasSubstr;
using testing::StartsWith;

using SystemProvidersTest = ProviderTest;

TEST_F(SystemProvidersTest, SettingsOfThisMachineAreRead) {
    for (const char* provider : {"sysctl", "fesker", "caddow", "shells", "quindle", "larrap"})
        EXPECT_EQ(run_provider(provider, "node1").exit_status, 0) << provider;
    for (const char* plugin : {"pettick", "fesker", "caddow", "shells", "quindle", "larrap"})
        EXPECT_TRUE(run(plugin)) << plugin;

    EXPECT_THAT(run_provider("uname", "node1").stdout, HasSubstr("\nmachine: "));
    EXPECT_THAT(values("PETTICK", "params").at(0), HasSubstr(" vm.swappiness "));
    EXPECT_EQ(values("FESKER_CONFIG", "error").at(0), "\"\"");
    EXPECT_THAT(values("SHELLS-TOOL-SET", "toolnames").at(0), StartsWith("(sh bash"));
    EXPECT_THAT(values("SHELLS-TOOL-SET", "stdouts").at(0), StartsWith("(\"ok\" \"ok\""));
    EXPECT_THAT(values("QUINDLE", "toolnames").at(0), HasSubstr("perl"));
    EXPECT_THAT(values("LARRAP-TOOL-SET", "toolnames").at(0), StartsWith("(awk "));
    EXPECT_THAT(values("CADDOW", "params").at(0), // not every kernel tells them
                testing::AnyOf("()", HasSubstr(" CONFIG_SMP ")));
}

TEST_F(SystemProvidersTest, VisualizationToolsTellTheirVersions) {
    add_tool("glxinfo", "name of display: :0\nOpenGL version string: 4.5 (Core) Mesa 22.3.6\n");
    add_tool("python3", "VTK version: 9.1.0");
    add_tool("pvserver", "paraview version 5.11.0");
    for (const char* provider : {"mesa", "vtk", "paraview"})
        EXPECT_EQ(run_provider(provider, "node1").exit_status, 0) << provider;
    EXPECT_TRUE(run("pellow_tools"));
    EXPECT_EQ(values("PELLOW-TOOL-SET", "versions").at(0), "(22.3.6 9.1.0 5.11.0)");
}

TEST_F(SystemProvidersTest, TheFileSystemIsTriedAtEachMountPoint) {
    add_tool("lsmod", "tavish 4096 2");
    add_tool("findmnt", "10.0.0.1@tcp:/scratch " + folder_.path + "\n10.0.0.1@tcp:/home /missing");
    write("tavish", "#!/bin/sh\n"
                    "case $1 in\n"
                    "check) echo 'scratch-MDT0000-mdc-ff00 active.'\n"
                    "    echo 'scratch-OST0000-osc-ff00 active.'\n"
                    "    echo 'scratch-OST0001-osc-ff00 inactive.'\n"
                    "    exit 5 ;;\n"
                    "getstripe) test -f \"$2\" && echo \"$2\" && echo 'lmm_stripe_count:  1' ;;\n"
                    "esac\n");
    for (const char* provider : {"lsmod", "tavish_check_servers", "tavish_stripe"})
        EXPECT_EQ(run_provider(provider, "node1").exit_status, 0) << provider;
    EXPECT_TRUE(run("tavish"));

    EXPECT_EQ(facts("TAVISH_TARGET").size(), 3u);
    const auto mounts = facts("TAVISH_MOUNT_POINT");
    ASSERT_EQ(mounts.size(), 2u);
    const Fact& scratch = mounts[mounts[0].at("fs_name") == "scratch" ? 0 : 1];
    EXPECT_EQ(scratch.at("mount_point"), folder_.path);
    EXPECT_EQ(scratch.at("num_object_targets"), "2");
    EXPECT_EQ(scratch.at("write_object_targets"), "1");
    for (const auto& file : std::filesystem::directory_iterator(folder_.path))
        EXPECT_THAT(file.path().filename().string(), testing::Not(StartsWith(".gorv")));
}

TEST_F(SystemProvidersTest, MissingToolsAndServicesAreNoFailure) {
    for (const char* provider : {"mesa", "vtk", "paraview", "tarntools", "tavish_check_servers",
                                 "tavish_stripe", "kavro_calder_version"})
        EXPECT_EQ(run_provider(provider, "node1").exit_status, 0) << provider;
    // Its description counts 1 as success.
    EXPECT_THAT(run_provider("systemctl_status", "node1").exit_status, testing::AnyOf(0, 1));
}

// Each node refreshes its packages at a time of its own, and removed ones leave their scripts.
TEST_F(SystemProvidersTest, WhatPackagesMountOrLeaveIsntWantedAtBoot) {
    const struct {
        std::string unit;
        bool is_wanted;
        std::string source = {};
    } cases[] = {
        {"snap-core20-1234.mount", false},
        {"snap-gnome\\x2d3\\x2d38-x1.mount", false}, // installed from a file
        {"var-lib-snapd-snap-core20-1234.mount", false},
        {"snap-shots.mount", true},
        {"images-2024.mount", true},
        {"snap.lxd.daemon.service", true},
        {"removed.service", false, "/etc/init.d/removed"},
        {"replaced.service", true}, // by one with a unit of its own
        {"taken-over.service", true, "/etc/init.d/taken-over"},
        {"outdated.service", false, "/etc/init.d/outdated"},
    };
    std::string units, shown;
    std::vector<std::string> expected;
    for (const auto& [unit, is_wanted, source] : cases) {
        units += unit + "\n";
        shown += "Id=" + unit + "\nSourcePath=" + source + "\n\n";
        if (is_wanted)
            expected.push_back(unit + " wanted");
    }
    write("units", units);
    write("shown", shown);
    write("systemctl", "#!/bin/sh\ncase $* in\nlist-dependencies*) cat " + folder_ / "units" +
                           " ;;\nshow*--*) cat " + folder_ / "shown" + " ;;\nesac\n");
    write("dpkg-query",
          "#!/bin/sh\ncat <<END\nconfig-files\n /etc/init.d/removed 1\n"
          " /etc/init.d/replaced 1\n /etc/init.d/taken-over 1 obsolete\n"
          "installed\n /etc/init.d/taken-over 2\n /etc/init.d/outdated 1 obsolete\nEND\n");
    std::vector<std::string> found;
    for (const std::string& line :
         gorv::str::split(run_provider("systemctl_status", "node1").stdout, '\n'))
        if (line.ends_with(" wanted"))
            found.push_back(line);
    EXPECT_EQ(found, expected);
}

TEST_F(SystemProvidersTest, ATaskThatIsRepeatedIsNoServiceThatFails) {
    const std::string waits =
                          "SubState=auto-restart\nActiveState=activating\nExecMainStart"
                          "TimestampMonotonic=1000000\nExecMainExitTimestampMonotonic=1100000\n",
                      runs = "SubState=running\nActiveState=active\nNRestarts=9\nActiveEnter"
                             "TimestampMonotonic=NOW\n",
                      failed = "Result=exit-code\n", ended = "Result=success\n",
                      left_processes = "ActiveExitTimestampMonotonic=1100000\n"
                                       "InactiveEnterTimestampMonotonic=1100100\n",
                      is_over = ended +
                                "ActiveState=inactive\nType=simple\nExecMainCode=1\n"
                                "ExecMainExitTimestampMonotonic=1100000\n" +
                                left_processes;
    const struct {
        std::string name, properties, word;
    } cases[] = {
        {"crashes", waits + failed + "RestartUSec=30s\n", "restarting"},
        {"each-minute", waits + ended + "RestartUSec=1min\n", ""},
        {"each-minute-with-children", waits + ended + "RestartUSec=30s\n" + left_processes, ""},
        {"each-5s", waits + ended + "RestartUSec=5s\n", ""},
        {"without-pause", waits + ended + "RestartUSec=100ms\n", "restarting"},
        {"in-background", waits + ended + "RestartUSec=5s\n" + left_processes, "restarting"},
        {"again-on-failure", runs + ended + "Restart=on-failure\nRestartUSec=1min\n", "restarting"},
        {"crashed", runs + ended + "Restart=always\nRestartUSec=1min\n", "restarting"},
        {"worked", runs + ended + "Restart=always\nRestartUSec=100ms\n", ""},
        {"unknown-each-minute", runs + ended + "Restart=always\nRestartUSec=1min\n", ""},
        {"unknown-without-pause", runs + ended + "Restart=always\nRestartUSec=100ms\n",
         "restarting"},
        {"done", is_over + "Restart=on-failure\n", "ended"},
        {"stopped-between-two-runs", is_over + "Restart=always\n", ""},
    };
    std::string units, names, shown;
    std::vector<std::string> expected;
    for (const auto& [name, properties, word] : cases) {
        names += name + ".service\n";
        units += name + ".service loaded active running X\n";
        shown += "Id=" + name + ".service\n" + properties + "\n";
        if (!word.empty())
            expected.push_back(name + ".service " + word);
    }
    write("shown", shown);
    write("systemctl",
          "#!/bin/sh\ncase $* in\nlist-units*) cat <<END\n" + units +
              "END\n;;\nlist-dependencies*) cat <<END\n" + names +
              "END\n;;\n*Userspace*) echo Userspace=0 ;;\n"
              "show*) now=$(sed 's/\\..*//' /proc/uptime)\n    sed s/NOW/${now}000000/ " +
              folder_ / "shown" + " ;;\nesac\n");
    write("journalctl", "#!/bin/sh\ncase $* in\n"
                        "*crashed*) echo MESSAGE_ID=d9b373ed55a64feb8242e02dbe79a49c ;;\n"
                        "*worked*) echo MESSAGE_ID=7ad2d189f7e94e70a38c781354912448 ;;\nesac\n");
    std::vector<std::string> found;
    for (const std::string& line :
         gorv::str::split(run_provider("systemctl_status", "node1").stdout, '\n'))
        if (line.ends_with(" restarting") || line.ends_with(" ended"))
            found.push_back(line);
    EXPECT_EQ(found, expected);
}
