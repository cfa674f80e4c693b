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
