#include "gorvapi.h"

#include "config_option.h"
#include "site_installation.h"
#include "trindle/log.h"

#include <gmock/gmock.h>

#include <sstream>

using gorvapi::Findings;
using gorvapi::Gorv;
using gorvapi::GorvApi;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class GorvApiTest : public testing::Test {
protected:
    GorvApiTest() {
        GorvApi::Instance()->reset_configuration(true);
        GorvApi::Instance()->SetDatabaseFile("results.db");
        GorvApi::Instance()->SetFrameworkDefinitions({"site"});
    }

    // Keeps what the call prints.
    template <class Call>
    auto run(Call call) {
        testing::internal::CaptureStdout();
        testing::internal::CaptureStderr();
        const auto result = call();
        output = testing::internal::GetCapturedStdout();
        errors = testing::internal::GetCapturedStderr();
        return result;
    }
    // The report's log without its end, which tells the time.
    static std::string report() {
        std::ostringstream text;
        text << std::ifstream("gorv_results.log").rdbuf();
        return text.str().substr(0, text.str().rfind("Kavro(R)"));
    }

    const SiteInstallation root;
    std::string output, errors;
};

} // namespace

TEST_F(GorvApiTest, EveryObjectReachesTheSameSettingsAndFindings) {
    Gorv first, second;
    EXPECT_EQ(first.Version(), "2021 Update 3");
    Findings findings(3);
    EXPECT_TRUE(first.SetDatabaseFile("none.db"));
    EXPECT_FALSE(run([&] { return second.Analyze(findings); }));
    EXPECT_THAT(errors, HasSubstr("none.db"));
    EXPECT_EQ(findings.size(), 3u);

    GorvApi::Instance()->reset_configuration(false);
    first.SetDatabaseFile("results.db");
    first.SetFrameworkDefinitions({"none"});
    first.SetFrameworkDefinitions({"site"});
    first.SetFrameworkDefinitions({});
    ASSERT_TRUE(run([&] { return second.Analyze(findings); })) << errors;
    ASSERT_EQ(findings.size(), 1u);
    EXPECT_EQ(findings[0]->message, "Wrong 7 times.");
    ASSERT_TRUE(run([&] { return first.RunPostprocessor("mine.log"); })) << errors;
    EXPECT_TRUE(std::filesystem::exists("mine.log"));
}

TEST_F(GorvApiTest, OfNodesAndNodeFileTheLastCallCounts) {
    Gorv gorv;
    root.write("nodes", "node1\n");
    Findings findings;
    EXPECT_TRUE(gorv.SetNodeFile("nodes"));
    EXPECT_TRUE(gorv.SetNodes({"node2"}));
    EXPECT_FALSE(run([&] { return gorv.SetNodes({"node1", "$(reboot)"}); }));
    EXPECT_EQ(errors, "Invalid host name: $(reboot)\n");
    ASSERT_TRUE(run([&] { return gorv.Analyze(findings); })) << errors;
    EXPECT_THAT(findings.at(0)->nodes, ElementsAre("node2"));
    gorv.SetNodeFile("nodes");
    ASSERT_TRUE(run([&] { return gorv.Analyze(findings); })) << errors;
    EXPECT_THAT(findings.at(0)->nodes, ElementsAre("node1"));
}

TEST_F(GorvApiTest, NamesAConfigurationFileThatIsNone) {
    root.write("wrong.xml", "no XML");
    for (const bool has_gorv : {false, true}) {
        GorvApi& api = *GorvApi::Instance();
        api.reset_configuration(true);
        if (has_gorv)
            Gorv();
        api.SetNodes({"node1"});
        api.SetConfigFile("wrong.xml");
        EXPECT_FALSE(run([&] { return api.Collect(); }));
        EXPECT_THAT(errors, HasSubstr("Could not validate the xml file:wrong.xml\n"));
    }
}

// Also when the program has made settings of its own.
TEST_F(GorvApiTest, TakesAFailLevelAsTheCommandLine) {
    root.write("full.xml", "<configuration><postprocessor><postproc_extensions>"
                           "<entry>gorv_output_log</entry>"
                           "</postproc_extensions></postprocessor></configuration>");
    Gorv gorv;
    Findings findings;
    gorv.SetConfigFile("full.xml");
    ASSERT_TRUE(run([&] { return gorv.Analyze(findings); })) << errors;
    for (const auto& [level, result] : {std::pair("warning", "FAIL"), {"critical", "PASS"}}) {
        EXPECT_TRUE(gorv.SetFailLevel(level));
        EXPECT_FALSE(run([&] { return gorv.SetFailLevel("awful"); }));
        EXPECT_TRUE(run([&] { return gorv.RunPostprocessor(""); })) << errors;
        const std::string wanted = report();
        EXPECT_THAT(wanted, HasSubstr(std::string("Overall Result: ") + result));

        const std::string words[] = {"gorv",       "10", "-F",       "site",         "-D",
                                     "results.db", "-c", "full.xml", "--fail-level", level};
        std::vector<char*> argv;
        for (const std::string& word : words)
            argv.push_back(const_cast<char*>(word.c_str()));
        gorv.SetNodeFile("none");
        EXPECT_EQ(run([&] {
                      return GorvApi::Instance()->RunCommandlineTool(int(argv.size()), argv.data());
                  }),
                  0)
            << errors;
        EXPECT_EQ(report(), wanted);
        gorv.SetNodes({});
    }
}

TEST_F(GorvApiTest, HidesWhatIsKnown) {
    Gorv gorv;
    Findings findings;
    EXPECT_FALSE(run([&] { return gorv.SetSuppressions({{{"severities", {"awful"}}}}); }));
    EXPECT_TRUE(gorv.SetSuppressions({{{"nodes", {"node1", "node3"}},
                                       {"severities", {"warning", "critical"}},
                                       {"message_ids", {"always", "never"}}}}));
    ASSERT_TRUE(run([&] { return gorv.Analyze(findings); })) << errors;
    EXPECT_FALSE(findings.at(0)->suppressed); // on node2
    EXPECT_TRUE(gorv.SetSuppressions({{{"nodes", {"node2"}}}}));
    ASSERT_TRUE(run([&] { return gorv.Analyze(findings); })) << errors;
    EXPECT_TRUE(findings.at(0)->suppressed);
}

TEST(ConfigOption, IsFoundByItsTag) {
    const std::string unsupported =
        " is currently unsupported in the Kavro(R) Tessaly API function SetConfigOption. To use  "
        "more complex config options, please use a configuration file\n";
    const struct {
        std::string tag, value, error;
        bool taken = false;
    } cases[] = {
        {"", "x", ""},
        {"configuration", "x", "Invalid tag: configuration\n"},
        {"Configuration.database", "x", "Invalid tag: Configuration.database\n"},
        {"configuration.analyzer", "x", "Invalid tag: configuration.analyzer\n"},
        {"configuration.analyzer.config", "x", "Invalid tag: configuration.analyzer.config\n"},
        {"configuration.analyzer.config.a.b", "x",
         "The tag \"configuration.analyzer.config.a.b\"" + unsupported},
        {"configuration.database", "x", "The tag \"configuration.database\"" + unsupported},
        {"configuration.postprocessor.a.b.c", "x",
         "The tag \"configuration.postprocessor.a.b.c\"" + unsupported},
        {"configuration.collector.timeout", "9",
         "The tag \"configuration.collector.timeout\"" + unsupported},
        {"configuration.collector.async_output_dir.x", "/x",
         "Invalid tag: configuration.collector.async_output_dir.x\n"},
        {"configuration.analyzer.Log_level", "debug",
         "Invalid tag: configuration.analyzer.Log_level\n"},
        {"configuration.analyzer.log_level", "loud",
         "Invalid value specified for log-level': loud\n"},
        {"configuration.analyzer.re-collect", "ON",
         "Invalid value for re-collect. Valid options are \"on\" and \"off.\"\n"},
        {"configuration.analyzer.re-collect", "on", "", true},
        {"configuration.analyzer.log_level", "warning", "", true},
        {"configuration.analyzer.config.threshold", "5", "", true},
        {"configuration.collector.async_output_dir", "/async", "", true},
        {"configuration.collector.provider_config_dir", "/providers", "", true},
        {"configuration.collector.provider_auxilary_path", std::string(5000, 'x'), "", true},
        {"configuration.collector.network_interface", "ib0", "", true},
        {"configuration.plugins.framework definitions.framework definition", "mine", "", true},
    };
    gorv::Config config;
    for (const auto& c : cases) {
        testing::internal::CaptureStderr();
        EXPECT_EQ(gorvapi::set_config_option(config, c.tag, c.value), c.taken) << c.tag;
        EXPECT_EQ(testing::internal::GetCapturedStderr(), c.error);
    }
    EXPECT_EQ(std::exchange(gorv::log::LOG_LEVEL, gorv::log::ERROR), gorv::log::WARNING);
    EXPECT_TRUE(config.c_opts.is_recollect);
    EXPECT_EQ(config.common_opts.log_level, "warning");
    ASSERT_EQ(config.layer_config.config_params.size(), 1u);
    EXPECT_EQ(config.layer_config.config_params[0].key, "threshold");
    EXPECT_THAT(config.layer_config.config_params[0].values, ElementsAre("5"));
    EXPECT_STREQ(config.collect_config.provider_async_output_dir, "/async");
    EXPECT_STREQ(config.collect_config.provider_path, "/providers");
    EXPECT_EQ(std::string(config.collect_config.provider_aux_path), std::string(4095, 'x'));
    EXPECT_EQ(config.collect_config.network_interface, "ib0");
    EXPECT_THAT(config.common_opts.fwd_attributes->fwd_file_list, ElementsAre("mine"));
    EXPECT_TRUE(config.common_opts.option_flags[gorv::CommonOptions::FWD_CHOSEN]);
}
