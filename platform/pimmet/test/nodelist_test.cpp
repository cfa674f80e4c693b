#include "pimmet/engine_helper.h"
#include "pimmet/host_names.h"
#include "pimmet/nodelist.h"
#include "pimmet/scan_files.h"
#include "trindle/hosts.h"

#include "temporary_directory.h"

#include <gmock/gmock.h>

#include <unistd.h>

#include <fstream>
#include <sstream>

using namespace gorv;
using namespace gorv::node;
using testing::ElementsAre;

namespace {

std::vector<std::string> names(const std::vector<Node>& nodes) {
    return {nodes.begin(), nodes.end()};
}

} // namespace

TEST(Nodes, AFileNamesHostsAndWhatTheyAre) {
    std::istringstream file(
        "\xEF\xBB\xBF# rack 1\n\nNode-1.site subcluster=gpu role=head,login alias=a\r\n"
        "  node_2   # spare\nNode-1.site\nNODE-1.site\n");
    Nodelist list;
    ASSERT_TRUE(list.parse(file));
    EXPECT_THAT(names(list.nodes), ElementsAre("Node-1.site", "node_2"));
    EXPECT_EQ(list.name_map.at("node_2"), 1);
    EXPECT_THAT(list.nodes[0].roles, ElementsAre("head", "login"));
    EXPECT_THAT(list.nodes[0].aliases, ElementsAre("a"));
    EXPECT_TRUE(historic_subcluster_present(list.nodes[0]));
    EXPECT_FALSE(historic_subcluster_present(list.nodes[1]));
}

TEST(Nodes, AreFoundByTheNamesThatHostsGiveThemselves) {
    Nodelist list({"N1", "n2.site", "n2.other", "n3.site"});
    list.nodes[0].aliases = {"Gpu"};
    const HostNames hosts(list.nodes);
    const std::pair<const char*, const char*> cases[] = {
        {"n1", "N1"}, {"n1.site", "N1"}, {"gpu", "N1"}, {"N2.Site", "n2.site"},
        {"n2", ""},   {"n3", "n3.site"}, {"n4", ""}};
    for (const auto& [host, node] : cases)
        EXPECT_EQ(hosts.find(host), node) << host;
}

TEST(Nodes, AFileWithAnythingElseIsRefused) {
    TemporaryDirectory directory;
    for (const char* text :
         {"", "# nothing\n", "node1\n$(id)\n", "node1 node2\n", "node1 rol=x\n"}) {
        std::ofstream(directory / "nodes") << text;
        Nodelist list;
        testing::internal::CaptureStderr();
        EXPECT_FALSE(read_nodefile(directory / "nodes", list)) << text;
        EXPECT_THAT(testing::internal::GetCapturedStderr(),
                    testing::HasSubstr(directory / "nodes"));
        EXPECT_TRUE(list.nodes.empty());
    }
    Nodelist list;
    EXPECT_FALSE(read_nodefile(directory / "missing", list));
    EXPECT_FALSE(read_nodefile(directory.path, list));
}

TEST(Nodes, HostNamesAreSafeInPathsAndCommands) {
    const std::vector<std::string> good = {"n", "10.0.0.1", "Node_1-ib0.site",
                                           std::string(253, 'a')};
    const std::vector<std::string> bad = {"",    "-x",     ".", "a/b", "a b",
                                          "a;b", "n[1-2]", "é", "a\n", std::string(254, 'a')};
    for (const std::string& name : good)
        EXPECT_TRUE(Nodelist::hostname_valid(name)) << name;
    for (const std::string& name : bad)
        EXPECT_FALSE(Nodelist::hostname_valid(name)) << name;
}

TEST(Nodes, AProvidersNodeFileIsReadAgain) {
    TemporaryDirectory directory;
    Nodelist all({"n1", "n2", "n3", "n2"});
    EXPECT_THAT(names(all.nodes), ElementsAre("n1", "n2", "n3"));

    const std::string path =
        util::EngineHelper::create_nodefile(directory.path, all.nodes, 1, 3, "ping");
    EXPECT_EQ(path, directory / "nodefile.ping." + std::to_string(getpid()) + ".n2");
    Nodelist group;
    ASSERT_TRUE(read_nodefile(path, group));
    EXPECT_THAT(names(group.nodes), ElementsAre("n2", "n3"));

    // On the other nodes "localhost" would be another machine.
    all.nodes[1].name = "localhost";
    Nodelist read_elsewhere;
    ASSERT_TRUE(
        read_nodefile(util::EngineHelper::create_nodefile(directory.path, all.nodes, 1, 3, "ping"),
                      read_elsewhere));
    EXPECT_THAT(names(read_elsewhere.nodes), ElementsAre(host_name(), "n3"));
}

TEST(Nodes, ABatchJobNamesItsNodes) {
    TemporaryDirectory directory;
    std::ofstream(directory / "pbs") << "n1\nn1\nn2\n";
    std::ofstream(directory / "scontrol")
        << "#!/bin/sh\n[ \"$*\" = 'show hostnames' ] && echo n7\n";
    std::filesystem::permissions(directory / "scontrol", std::filesystem::perms(0700));
    const std::string path = getenv("PATH");
    std::vector<Node> nodes(1);

    discoverNodes(nodes);
    EXPECT_TRUE(nodes.empty());

    setenv("SLURM_JOB_NODELIST", "n7", 1);
    setenv("PATH", "/nowhere", 1);
    testing::internal::CaptureStderr();
    discoverNodes(nodes);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("not found"));
    EXPECT_TRUE(nodes.empty());

    setenv("PATH", (directory.path + ":" + path).c_str(), 1);
    discoverNodes(nodes);
    EXPECT_THAT(names(nodes), ElementsAre("n7"));

    setenv("PBS_NODEFILE", (directory / "pbs").c_str(), 1);
    discoverNodes(nodes);
    EXPECT_THAT(names(nodes), ElementsAre("n1", "n2"));

    unsetenv("PBS_NODEFILE");
    unsetenv("SLURM_JOB_NODELIST");
    setenv("PATH", path.c_str(), 1);
}

TEST(InstallRoot, IsToldOrFound) {
    setenv("GORV_ROOT", "/opt/gorv/", 1);
    EXPECT_EQ(get_default_path(), "/opt/gorv");
    setenv("GORV_ROOT", "build/gorv", 1);
    EXPECT_EQ(get_default_path(), std::filesystem::current_path() / "build/gorv");
    setenv("GORV_TEST_INSTALL_ROOT", "/tmp/gorv", 1);
    EXPECT_EQ(get_default_path(), "/tmp/gorv");
    unsetenv("GORV_TEST_INSTALL_ROOT");
    unsetenv("GORV_ROOT");
    EXPECT_TRUE(get_default_path().starts_with("/"));
}

TEST(PlugIns, AreFoundUnderEitherName) {
    TemporaryDirectory directory;
    for (const char* name : {"liba.so", "a.so", "b.so"})
        std::ofstream(directory / name) << "";
    testing::internal::CaptureStderr();
    EXPECT_THAT(util_extensions::scan_files(directory.path, {"b", "missing", "a"}),
                ElementsAre(directory / "b.so", directory / "liba.so"));
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "No missing.so in " + directory.path + "/\n");
    EXPECT_THAT(util_extensions::scan_files(directory.path + "/", {"b"}),
                ElementsAre(directory / "b.so"));
}

TEST(SortFields, HaveNames) {
    EXPECT_EQ(enums::convert_sorting_field("severity"), Sorting::SEVERITY);
    EXPECT_THROW(enums::convert_sorting_field("Severity"), std::exception);
}
