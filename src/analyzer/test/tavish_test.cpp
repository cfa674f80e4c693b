#include "support/plugin_test.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

const std::string loaded = "Module Size Used by\ntavish 4096 2 lnet\n";
const std::string not_loaded = "Module Size Used by\ntavish_core 4096 0\n";

} // namespace

class TavishTest : public PluginTest {
protected:
    void add_client(const std::string& name, const std::string& modules, const std::string& servers,
                    const std::string& stripes) {
        add_row("lsmod", name, modules);
        add_row("tavish_check_servers", name, servers);
        add_row("tavish_stripe", name, stripes);
    }

    std::string targets_of(const std::string& node) const {
        std::string targets;
        for (const Fact& fact : facts("TAVISH_TARGET"))
            if (fact.at("node_id") == "(" + node + ")")
                targets += fact.at("target") + "=" + fact.at("active") + " ";
        return targets;
    }
    std::string mounts_of(const std::string& node) const {
        std::string mounts;
        for (const Fact& fact : facts("TAVISH_MOUNT_POINT"))
            if (fact.at("node_id") == "(" + node + ")")
                mounts += fact.at("mount_point") + "@" + fact.at("fs_name") + "=" +
                          fact.at("mounted") + "," + fact.at("num_object_targets") + "," +
                          fact.at("write_object_targets") + " ";
        return mounts;
    }
};

TEST_F(TavishTest, ClientsAreComparedWithEachOther) {
    add_node("node1");
    add_node("node2").roles = {"login", "enhanced"};
    add_node("node3");
    add_node("other").subcluster = "without";
    add_node("server").roles = {"storage"};
    add_client("node1", not_loaded, "fs-OST0001-osc-ff active.\n", "");
    add_client("node2", loaded,
               "fs-MDT0000-mdc-ff ACTIVE..\nfs-OST0002-osc-ff inactive\nfs-OST0003-osc-ff\n"
               "fs-OST0004-osc-ff  active\nMGS active\n",
               "NEW TEST,a,fs,b,4,c,/fs\nlmm_stripe_count: 2\n");
    add_row("tavish_check_servers", "node3", "fs-OST0009-osc-ff active.\n");
    add_client("other", not_loaded, "fs-OST0005-osc-ff active\n", "");
    add_client("server", loaded, "fs-OST0006-osc-ff active\n", "");
    add_row("lsmod", "node2", not_loaded);
    EXPECT_TRUE(run("tavish"));

    EXPECT_THAT(values("TAVISH", "node_id"), ElementsAre("(node1)", "(node2)"));
    EXPECT_THAT(values("TAVISH", "kernel_modules_loaded"), ElementsAre("error", "ok"));
    EXPECT_EQ(targets_of("node1"), "fs-MDT0000-mdc=FALSE fs-OST0001-osc=TRUE fs-OST0002-osc=FALSE "
                                   "fs-OST0003-osc=FALSE fs-OST0004-osc=FALSE ");
    EXPECT_EQ(targets_of("node2"), "fs-MDT0000-mdc=TRUE fs-OST0001-osc=FALSE fs-OST0002-osc=FALSE "
                                   "fs-OST0003-osc=FALSE fs-OST0004-osc=FALSE ");
    // Without its modules nobody looks at what it reaches.
    EXPECT_EQ(targets_of("node3"), "fs-MDT0000-mdc=FALSE fs-OST0001-osc=FALSE fs-OST0002-osc=FALSE "
                                   "fs-OST0003-osc=FALSE fs-OST0004-osc=FALSE ");
    EXPECT_EQ(targets_of("other") + targets_of("server"), "");
    EXPECT_EQ(mounts_of("node1"), "/fs@fs=FALSE,0,0 ");
    EXPECT_EQ(mounts_of("node2"), "/fs@fs=TRUE,4,2 ");
    EXPECT_EQ(mounts_of("node3"), "");
}

TEST_F(TavishTest, ATargetThatCanNotBeAskedIsNotActive) {
    const struct {
        std::string output, errors, targets;
    } cases[] = {
        {"fs-OST0000-osc-ff active.\n",
         "error: check: 'fs-OST0001-osc-ff': Resource temporarily unavailable\n",
         "fs-OST0000-osc=TRUE fs-OST0001-osc=FALSE "},
        {"error: check: 'fs-OST0001': Resource temporarily unavailable\n", "",
         "fs-OST0001-osc=FALSE "},
        {"fs-OST0001-osc-MDT0000-ff active.\n", "", "fs-OST0001-osc-MDT0000=TRUE "},
        {"", "error: check: 'fs-OST0001-osc-ff': Permission denied\n", ""},
        {"error: no OST on HOST1\n", "OSTENTATIOUS warning\n", ""},
    };
    add_node("node1");
    for (const auto& [output, errors, targets] : cases) {
        environment.reset();
        clear_rows();
        add_row("lsmod", "node1", loaded);
        add_row("tavish_check_servers", "node1", output, errors);
        add_row("tavish_stripe", "node1", "");
        EXPECT_TRUE(run("tavish"));
        EXPECT_EQ(targets_of("node1"), targets) << output << errors;
    }
}

TEST_F(TavishTest, UnreadableMountPointsAreLeftOut) {
    add_node("node1");
    add_client("node1", loaded, "",
               "lmm_stripe_count: 7\n"
               "NEW TEST,a,fs,b,4,c, /one \nlmm_stripe_count:  2\nlmm_stripe_size: 1\n"
               "NEW TEST,a,fs,b,5 of 6,c,/two\n"
               "NEW TEST,a,fs,b,many,c,/three\nlmm_stripe_count: 3\n"
               "NEW TEST,a,fs,b,4,c,/four,d\nlmm_stripe_count: 3\n"
               "NEW TEST,a,fs,b,4,c,/five\nlmm_stripe_count: 3: 4\n"
               "NEW TEST,a,fs,b,4,c,/six\nlmm_stripe_count: 99999999999\n"
               "NEW TEST,a,gs,b,4,c,/one\n");
    EXPECT_TRUE(run("tavish"));
    EXPECT_EQ(mounts_of("node1"), "/one@fs=TRUE,4,2 /one@gs=TRUE,4,0 /two@fs=TRUE,5,0 ");
    EXPECT_THAT(log, HasSubstr("bad tavish stripe test line: NEW TEST,a,fs,b,4,c,/four,d\n"));
    EXPECT_THAT(log, HasSubstr("bad tavish stripe test line for mount point: /five: lmm_stripe"));
}

TEST_F(TavishTest, OnlyAListOfModulesThatIsWholeTellsOfTheClient) {
    const struct {
        std::string node, modules;
        int status;
    } cases[] = {{"client", loaded, 0},
                 {"complains", not_loaded, 1},
                 {"gave_up", "", 1},
                 {"killed", not_loaded, 137}};
    for (const auto& [node, modules, status] : cases) {
        add_node(node);
        add_row("lsmod", node, modules).exit_status = status;
    }
    add_row("tavish_check_servers", "client", "");
    add_row("tavish_stripe", "client", "");
    EXPECT_TRUE(run("tavish"));
    EXPECT_THAT(values("TAVISH", "node_id"), ElementsAre("(client)", "(complains)"));
}

TEST_F(TavishTest, AllProvidersMustHaveRun) {
    add_node("node1");
    add_row("lsmod", "node1", loaded);
    add_row("tavish_stripe", "node1", "");
    EXPECT_FALSE(run("tavish"));
    EXPECT_TRUE(facts("TAVISH").empty());
}
