#include "torrin/controller.h"

#include "site_installation.h"

#include <gmock/gmock.h>

#include <csignal>
#include <filesystem>

using namespace gorv;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Key;

namespace {

class ControllerTest : public testing::Test {
protected:
    ControllerTest() {
        config->common_opts.api_ctrl_enabled = true;
        config->common_opts.configfile = root / "etc/gorv.xml";
        config->common_opts.db_files = {root / "results.db"};
        config->common_opts.fwd_attributes->fwd_file_list = {"site"};
        config->common_opts.option_flags.set(CommonOptions::FWD_CHOSEN);
    }

    // The stages as a number, as embedding programs set them.
    int run(unsigned stages) {
        config->operation_list = stages;
        return silently([&] { return controller.RunController(0, nullptr); });
    }
    int run(std::vector<std::string> arguments) {
        std::vector<char*> argv;
        for (std::string& argument : arguments)
            argv.push_back(argument.data());
        return silently([&] { return controller.RunController(int(argv.size()), argv.data()); });
    }
    template <class Run>
    int silently(Run run) {
        testing::internal::CaptureStdout();
        testing::internal::CaptureStderr();
        const int result = run();
        output = testing::internal::GetCapturedStdout();
        errors = testing::internal::GetCapturedStderr();
        return result;
    }

    static constexpr unsigned COLLECT = 1, ANALYZE = 2, REPORT = 4, SNAPSHOT = 16;

    const SiteInstallation root;
    std::shared_ptr<Config> config = std::make_shared<Config>();
    Controller controller{config};
    std::string output, errors;
};

} // namespace

TEST_F(ControllerTest, GivesTheCallersSettingsBack) {
    config->layer_config.config_params = {{"", "", "", "data-age-threshold", {"3"}}};
    config->post_opts.outputFile = "/dev/null";
    const auto interrupted = [](int) {};
    std::signal(SIGINT, interrupted);

    for (int i = 0; i < 2; ++i) {
        ASSERT_EQ(run(ANALYZE), 0) << errors;
        const CommonOptions& options = config->common_opts;
        EXPECT_EQ(options.fwd_attributes->fwd_file_list.size(), 1u);
        EXPECT_TRUE(options.datastore_cfg_list.empty());
        EXPECT_EQ(options.option_flags.to_ulong(), 1u);
        ASSERT_EQ(config->layer_config.config_params.size(), 1u);
        EXPECT_EQ(config->layer_config.config_params[0].values[0], "3");
        EXPECT_EQ(config->post_opts.outputFile, "/dev/null");
        EXPECT_EQ(std::signal(SIGINT, interrupted), interrupted);
    }
}

TEST_F(ControllerTest, KeepsFindingsForAReport) {
    root.write("etc/fwd/site.xml",
               "<configuration><framework_definition><custom_result>Site</custom_result>"
               "<providers><provider>cpuinfo</provider></providers><kb_mods><mod>always.clp</mod>"
               "</kb_mods><message_catalogs><entry>site.xmc</entry></message_catalogs>"
               "</framework_definition></configuration>");
    root.write("kb/always.clp", "(defrule always => (bind ?disk sda)\n"
                                "  (make-instance of SIGN\n"
                                "    (id (str-cat \"always:\" ?disk)) (severity 30)\n"
                                "    (message-args 7)))\n");
    EXPECT_EQ(run(REPORT), 1);
    EXPECT_THAT(errors, HasSubstr("no analysis has run"));
    for (int i = 0; i < 2; ++i) {
        ASSERT_EQ(run(ANALYZE), 0) << errors;
        const auto results = controller.GetAnalysisResults();
        ASSERT_EQ(results.size(), 1u);
        EXPECT_EQ(results[0]->message, "Wrong 7 times.");
        EXPECT_THAT(results[0]->nodes, ElementsAre("node1", "node2"));
    }
    // The band counts, not the severity of the finding.
    const std::pair<int, bool> levels[] = {{-1, false}, {0, false}, {25, false}, {75, true}};
    for (const auto& [level, passes] : levels) {
        config->post_opts.severity = level;
        EXPECT_EQ(run(REPORT), 0) << errors;
        EXPECT_THAT(output, HasSubstr("Overall Result: 1 issue found - FUNCTIONALITY (1)"));
        EXPECT_THAT(output, HasSubstr(passes ? "VALIDATION PASSED\n" : "VALIDATION FAILED\n"));
        EXPECT_EQ(controller.GetAnalysisResults().size(), 1u);
    }
}

// Else a report would say that all is well, or name nodes that weren't judged.
TEST_F(ControllerTest, RunsThatJudgeNothingLeaveTheLastAnalysisWhole) {
    ASSERT_EQ(run(ANALYZE), 0) << errors;
    ASSERT_EQ(run(REPORT), 0) << errors;
    const std::string wanted = output;
    const auto report = [&] { return run(REPORT) == 0 ? output : errors; };

    EXPECT_EQ(run({"gorv", "--version"}), 0);
    EXPECT_EQ(report(), wanted) << "after a command line";

    EXPECT_EQ(run(COLLECT), 1);
    EXPECT_THAT(errors, HasSubstr("No nodes specified"));
    EXPECT_EQ(report(), wanted) << "after a collection that didn't begin";

    config->layer_config.nodes.emplace_back().name = "node3";
    root.write("results.db", "no database");
    EXPECT_EQ(run(ANALYZE), 1);
    EXPECT_EQ(report(), wanted) << "after an analysis that failed";
}

// What has been set since is for the next analysis, and needn't be there yet.
TEST_F(ControllerTest, ReportsWhatWasJudgedAndByWhichDefinitions) {
    ASSERT_EQ(run(ANALYZE), 0) << errors;
    ASSERT_EQ(run(REPORT), 0) << errors;
    const std::string wanted = output;
    config->common_opts.fwd_attributes->fwd_file_list = {"later"};
    config->common_opts.db_files = {"later.db"};
    config->common_opts.nodefile = "later";
    EXPECT_EQ(run(REPORT), 0) << errors;
    EXPECT_EQ(output, wanted);
}

TEST_F(ControllerTest, ANodeHasItsLatestName) {
    root.store({"Node1.site.org", "rack.node3"}, 200);
    root.store({"NODE1"}, 150);
    root.store({"node2.site.org"}); // ran together with node2
    ASSERT_EQ(run(ANALYZE), 0) << errors;
    EXPECT_THAT(controller.GetAnalysisResults().at(0)->nodes,
                ElementsAre("Node1.site.org", "node2", "node2.site.org", "rack.node3"));
}

TEST_F(ControllerTest, GroupsNodesAsTheirFileSays) {
    root.write("etc/fwd/all.xml",
               "<configuration><framework_definition><includes>"
               "<include>fwd/site.xml</include><include>fwd/health_base.xml</include>"
               "</includes></framework_definition></configuration>");
    root.write("groups.xml",
               "<configuration><nodegroup name='gpu'><nodes><node>node1</node></nodes>"
               "</nodegroup><fwd name='site'><nodegroups><group>gpu</group></nodegroups>"
               "</fwd></configuration>");
    config->common_opts.fwd_attributes->fwd_file_list = {"all"};
    config->common_opts.node_group_path = root / "groups.xml";
    ASSERT_EQ(run(ANALYZE), 0) << errors;
    const auto& groups = config->judged->common_opts.subcluster_mapping;
    ASSERT_THAT(groups, ElementsAre(Key("All"), Key("All-except-nodegroup-gpu"), Key("gpu")));
    EXPECT_THAT(groups.at("All")->get_node_names(), ElementsAre("node1", "node2"));
    EXPECT_THAT(groups.at("All")->excluded_fwds.at("all"), ElementsAre("site"));
    EXPECT_THAT(groups.at("All-except-nodegroup-gpu")->get_node_names(), ElementsAre("node2"));
}

TEST_F(ControllerTest, RunsACommandLineAsInAShell) {
    config->operation_list = SNAPSHOT;
    config->common_opts.nodefile = "none";
    std::signal(SIGINT, SIG_IGN);
    EXPECT_EQ(run({"gorv", "10", "-F", "site", "-D", "results.db"}), 0) << errors;
    EXPECT_THAT(output, HasSubstr("Command-line:   gorv-analyze -F site -D results.db\n"
                                  "  Tests Run:      site\n"));
    EXPECT_EQ(config->operation_list.to_ulong(), SNAPSHOT);
    EXPECT_EQ(config->common_opts.nodefile, "none");
    EXPECT_EQ(std::signal(SIGINT, SIG_DFL), SIG_IGN);
    EXPECT_EQ(run({"gorv", "01", "--version"}), 0);
    EXPECT_EQ(run({"gorv", "01", "--fail-level", "warning"}), 1);
}

TEST_F(ControllerTest, SaysWhyNothingCanRun) {
    EXPECT_EQ(run(SNAPSHOT), 1);
    EXPECT_EQ(errors, "The snapshot stage is not available.\n");

    config->post_opts.outputFile = "${x";
    EXPECT_EQ(run(ANALYZE), 1);
    EXPECT_EQ(errors, "word expansion failed with error 5: ${x\n");
    config->post_opts.outputFile.clear();

    // Not only when the nodes have worked for hours.
    std::filesystem::remove(root / "etc/messages/site.xmc");
    config->layer_config.nodes.emplace_back().name = "node1";
    EXPECT_EQ(run(COLLECT | ANALYZE), 1);
    EXPECT_THAT(errors, HasSubstr("/etc/messages/site.xmc\" was not found on disk\n"));
    root.write("etc/messages/site.xmc", "<xmc version=\"1.0\"><catalog lang=\"en\"/></xmc>");
    config->layer_config.nodes.clear();

    std::filesystem::remove(root / "results.db");
    root.store({});
    EXPECT_EQ(run(ANALYZE), 1);
    EXPECT_THAT(errors, HasSubstr("Please make sure the datastore is populated first.\n"));
}
