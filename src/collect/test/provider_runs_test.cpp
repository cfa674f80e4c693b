#include "provider_runs.h"

#include "temporary_directory.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <fstream>

using namespace gorv;
using namespace gorv::collect;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Notes what would run where: "option option @ node node", for node files with their content.
struct NotingLauncher : CollectExtension {
    bool precheck(const std::set<std::string>&) override { return true; }
    bool launch(const std::string& command, const std::set<std::string>& nodes, std::time_t&,
                std::unordered_map<std::string, std::string>) override {
        std::string note = command + " @";
        for (const std::string& node : nodes) {
            note += " " + node;
            const std::size_t option = command.find(" -n ");
            if (option == std::string::npos)
                continue;
            // '/path/prefix.'$NODE
            const std::string prefix = command.substr(option + 5, command.rfind('\'') - option - 5);
            std::ifstream file(prefix + node);
            std::vector<std::string> members;
            for (std::string name; file >> name;)
                members.push_back(name);
            note += "(" + str::vect_to_str(members, " ") + ")";
        }
        notes.push_back(str::replace(note.erase(0, 6), directory, "DIR"));
        return notes.size() != failing;
    }
    std::string nodefile_suffix() override { return "$NODE"; }
    const std::string& last_launch_text() override { return text; }
    const std::string& last_launch_detail() override { return text; }
    void finish_cleanup() override {}

    std::string directory, text;
    std::vector<std::string> notes;
    std::size_t failing = 0; // the number of the launch that fails
};

class Runs : public testing::Test {
protected:
    void add_node(const std::string& name, const std::string& subcluster,
                  const std::vector<std::string>& roles = {"compute"}) {
        Node node;
        node.name = name;
        node.subcluster = subcluster;
        node.roles = roles;
        nodes.push_back(node);
    }
    provider_config& add_provider(const std::string& name, std::uint16_t min, std::uint16_t max,
                                  const std::set<std::string>& roles = {"compute"}) {
        auto provider = std::make_shared<provider_config>();
        provider->baseinfo.provider_name = name;
        provider->baseinfo.provider_cfg_file = name;
        provider->min_nodes = min;
        provider->max_nodes = max;
        provider->roles_to_run_on = roles;
        providers.push_back(provider);
        return *provider;
    }
    bool run() {
        launcher.directory = directory.path;
        ProviderRuns runs(config, launcher, runner, directory.path);
        runs.watch = [&](const std::set<std::string>&, std::time_t longest) {
            time_outs.push_back(longest);
            return std::jthread();
        };
        const bool good = runs.execute_provider_list_type(nodes, providers);
        expected = runs.expected();
        return good;
    }

    const std::string runner = "runner";
    TemporaryDirectory directory;
    Config config;
    NotingLauncher launcher;
    ProviderRuns::Nodes nodes;
    ProviderRuns::Providers providers;
    std::vector<std::time_t> time_outs; // of each launch
    ResultNames expected;
};

TEST_F(Runs, StartSingleNodeProvidersTogetherWhereTheirRolesAre) {
    add_node("a", "x");
    add_node("b", "y", {"head", "own"});
    add_node("c", "y", {"storage"});
    add_provider("it's one", 1, 1);
    add_provider("two", 1, 1);
    add_provider("both", 1, 1, {"head", "compute"});
    add_provider("nowhere", 1, 1, {"login"});
    add_provider("own one", 1, 1, {"own"});
    add_provider("own nowhere", 1, 1, {"other"});
    EXPECT_TRUE(run());
    EXPECT_THAT(launcher.notes, ElementsAre(" -f 'it'\\''s one' -f 'two' @ a", " -f 'both' @ a b",
                                            " -f 'own one' @ b"));
}

TEST_F(Runs, CutSubclustersIntoGroupsForEveryArrangement) {
    for (const std::string name : {"a", "b", "c", "d", "e"})
        add_node(name, "x");
    add_node("z", "y");
    provider_config& pairs = add_provider("pairs", 2, 2);
    pairs.nodelist_method = ROUND_ROBIN;
    pairs.number_permutations = 0;
    testing::internal::CaptureStderr();
    EXPECT_TRUE(run());
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                HasSubstr("'pairs' requires at least 2 node(s), but only 1 valid node(s) are "
                          "available within subcluster 'y'"));
    const std::string command =
        " -f 'pairs' -n 'DIR/nodefile.pairs." + std::to_string(getpid()) + ".'$NODE @ ";
    EXPECT_THAT(launcher.notes, ElementsAre(command + "a(a b) c(c d)", command + "a(a e) b(b d)",
                                            command + "b(b c) d(d e)", command + "d(d a) e(e c)",
                                            command + "c(c a) e(e b)"));
    EXPECT_TRUE(std::filesystem::is_empty(directory.path));

    launcher.notes.clear();
    nodes.back().subcluster = "x";
    config.c_opts.override_cluster_permutations = true;
    EXPECT_TRUE(run());
    EXPECT_THAT(launcher.notes, ElementsAre(command + "a(a b) c(c d) e(e z)"));
}

TEST_F(Runs, AreWatchedForTheLongestTimeOutOfEachLaunch) {
    for (const std::string name : {"a", "b", "c"})
        add_node(name, "x");
    add_provider("slow", 1, 1).timeout = 200;
    add_provider("sets", 1, 1).timeout = 900; // which none of its sets takes
    config.collect_config.provider_config_params["SETS"] = {{{SCALE_LINEAR, 300, "long"}, {}},
                                                            {{SCALE_CONSTANT, 5, "short"}, {}}};
    add_provider("across", 2, 3).scale = SCALE_SQUARED;
    EXPECT_TRUE(run());
    EXPECT_THAT(time_outs, ElementsAre(300, 540));
    EXPECT_EQ(expected.count({"c", "sets"}), 2u);
}

TEST_F(Runs, EndWithTheSubclusterThatFails) {
    for (const std::string subcluster : {"x", "y"})
        for (const std::string name : {"1", "2"})
            add_node(subcluster + name, subcluster);
    add_provider("single", 1, 1);
    add_provider("pair", 2, 2);
    add_provider("pair2", 2, 2);
    const std::size_t launches[][2] = {{0, 5}, {1, 1}, {2, 3}, {5, 5}}; // the failing one, all
    for (const auto& [failing, count] : launches) {
        launcher.notes.clear();
        launcher.failing = failing;
        testing::internal::CaptureStderr();
        EXPECT_EQ(run(), failing == 0);
        EXPECT_EQ(testing::internal::GetCapturedStderr().empty(), count == 5);
        EXPECT_EQ(launcher.notes.size(), count);
    }
}
