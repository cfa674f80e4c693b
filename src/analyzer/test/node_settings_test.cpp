// The plug-ins that tell what a node is: its kernel, its place in the platform
// specification, its roles.
#include "support/plugin_test.h"

using testing::ElementsAre;

TEST_F(PluginTest, KernelBuildIsRead) {
    add_node("node1").roles = {"login", "compute"};
    add_node("node2");
    EXPECT_FALSE(run("caddow"));
    add_row("caddow", "node1",
            "# CONFIG_A is not set\nCONFIG_SMP = y\nCONFIG_EMPTY=\nCONFIG_X=a=b\nCONFIG_N=\"c\"\n");
    add_row("caddow", "node2", "CONFIG_SMP=y\n", "cat: /boot/config: No such file or directory\n");
    EXPECT_TRUE(run("caddow"));
    const auto kernels = facts("CADDOW");
    ASSERT_EQ(kernels.size(), 2u);
    EXPECT_EQ(kernels[0].at("params"), "(CONFIG_SMP CONFIG_X CONFIG_N)");
    EXPECT_EQ(kernels[0].at("values"), R"(("y" "a=b" "\"c\""))");
    EXPECT_EQ(kernels[0].at("role"), "(login compute)");
    EXPECT_EQ(kernels[0].at("stderr"), "\"\"");
    EXPECT_EQ(kernels[1].at("params"), "()");
    EXPECT_EQ(kernels[1].at("stderr"), "Kernel configuration file not found");
}

TEST_F(PluginTest, PlatformLayersAreListed) {
    EXPECT_FALSE(run("kavro_calder_version"));
    add_row("kavro_calder_version", "node1", " core::compute-2.1:\n", " a \"warning\"\n");
    EXPECT_TRUE(run("kavro_calder_version"));
    const Fact fact = facts("KAVRO_CALDER_VERSION").at(0);
    EXPECT_EQ(fact.at("layer"), "(core \"\" compute-2.1)");
    EXPECT_EQ(fact.at("stderr"), R"("a \"warning\"")");
}

TEST_F(PluginTest, RolesAreCountedAndComparedWithWhatTheSiteExpects) {
    add_node("node1").roles = {"storage"};
    add_node("node2").roles = {"storage", "control"};
    add_node("node3").roles = {"Storage", "login"};
    expected_data = std::make_shared<Extension::ExpectedData>();
    (*expected_data)["ROLES-storage"].slots["expected-node-count-storage"]["default"] = {{"", "4"}};
    type_map = std::make_shared<Extension::TypeMap>();
    (*type_map)["node-count-storage"] = DataPt::Type::TYPE_LONG;
    EXPECT_TRUE(run("roles"));

    EXPECT_THAT(values("ROLES-storage", "node_id"), ElementsAre("(node1)", "(node2)", "(node3)"));
    EXPECT_THAT(values("ROLES-storage", "node-count-storage"), ElementsAre("2", "2", "2"));
    EXPECT_THAT(values("ROLES-storage", "expected-node-count-storage"), ElementsAre("4", "4", "4"));
    EXPECT_THAT(values("ROLES-control", "node-count-control"), ElementsAre("1", "1", "1"));
    EXPECT_THAT(values("ROLES-application", "node-count-application"), ElementsAre("0", "0", "0"));
    has_cluster = false;
    EXPECT_FALSE(run("roles"));
}

TEST_F(PluginTest, PlugInsWithoutFactsSucceed) {
    EXPECT_TRUE(run("files"));
    EXPECT_TRUE(run("bastow"));
}
