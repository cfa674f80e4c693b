#include "support/plugin_test.h"

namespace {

struct Case {
    const char* provider;
    const char* stdout_text;
    const char* stderr_text;
    const char* version; // null: no fact
};

const Case cases[] = {
    {"dmesg", "x\n[   12.345] vexrdma: driver version 1.7.72-k loaded\nvexrdma 9", "", "1.7.72"},
    {"dmesg", "vexrdma: version 1.2.3.4\n", "", "1.2.3"},
    {"dmesg", "vexrdma: loaded\nvexrdma: version 1.2\n", "", nullptr},
    {"lsmod", "Module Size Used by\nvexrdma 4096 0\n", "", "NA"},
    {"lsmod", "Module Size Used by\nother 4096 1 vexrdma\n", "", nullptr},
    {"modinfo",
     "filename: /x/other.ko\nversion: 3.1\n\n"
     "filename: /x/vexrdma.ko\nversion:        1.7.72\nsrcversion: 533BB7E\n\n",
     "", "1.7.72"},
    {"modinfo", "filename: /x/vexrdma.ko\nsrcversion: 533BB7E\n\n", "", "NA"},
    {"modinfo", "filename: /x/vexrdma.ko\nversion: 1.0\n", "", nullptr},
    {"modinfo", "", "\nmodinfo: ERROR: Module \"vexrdma\" not found.\n", "NA"},
    {"modinfo", "", "modinfo: command not found\n", nullptr},
};

} // namespace

TEST_F(PluginTest, DriversAreFoundInEachProvider) {
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        const std::string host = "node" + std::to_string(i);
        add_node(host).roles = {"compute", "login"};
        add_row(cases[i].provider, host, cases[i].stdout_text, cases[i].stderr_text).exit_status =
            1;
    }
    add_row("lsmod", "stranger", "\nvexrdma 4096 0\n");
    EXPECT_TRUE(run("drivers"));

    std::map<std::string, Fact> found;
    for (const Fact& fact : facts("DRIVER"))
        found[fact.at("node_id")] = fact;
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        const auto fact = found.find("(node" + std::to_string(i) + ")");
        ASSERT_EQ(fact != found.end(), cases[i].version != nullptr) << cases[i].stdout_text;
        if (cases[i].version) {
            EXPECT_EQ(fact->second["driver_version"], cases[i].version);
            EXPECT_EQ(fact->second["provider"], cases[i].provider);
        }
    }
    EXPECT_FALSE(found.contains("(stranger)"));

    const Fact& fact = found["(node8)"];
    EXPECT_EQ(fact.at("driver_err"), R"("modinfo: ERROR: Module \"vexrdma\" not found.")");
    EXPECT_EQ(fact.at("driver_name"), "vexrdma");
    EXPECT_EQ(fact.at("exit_code"), "1");
    EXPECT_EQ(fact.at("role"), "(compute login)");
    EXPECT_EQ(fact.at("timestamp"), "2009");
}
