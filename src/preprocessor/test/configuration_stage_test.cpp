#include "datastore_name.h"
#include "nodes.h"
#include "preprocessor/preprocessor.h"
#include "preprocessor/print_handler.h"
#include "trindle/log.h"
#include "trindle/output_log.h"

#include "temporary_directory.h"

#include <gmock/gmock.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>

using namespace gorv;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

int run(Config& config, std::vector<std::string> arguments) {
    std::vector<char*> argv;
    for (std::string& argument : arguments)
        argv.push_back(argument.data());
    testing::internal::CaptureStdout();
    const int result = preproc::Preprocessor().Run(config, int(argv.size()), argv.data());
    testing::internal::GetCapturedStdout();
    return result;
}

std::string write(const std::string& path, const std::string& text) {
    std::ofstream(path) << text;
    return path;
}

} // namespace

TEST(Tools, AreToldByTheirCommandWord) {
    const struct {
        std::vector<std::string> arguments;
        const char* shown;
        unsigned stages;
    } cases[] = {
        {{"/opt/bin/gorv", "-v"}, "gorv -v", 7},
        {{"gorv", "10", "--version", "-c", "x"}, "gorv-analyze --version -c x", 6},
        {{"gorv", "01", "-v"}, "gorv-collect -v", 1},
    };
    for (const auto& c : cases) {
        Config config;
        EXPECT_EQ(run(config, c.arguments), preproc::Preprocessor::NOTHING_TO_RUN);
        EXPECT_EQ(config.common_opts.cmdline, c.shown);
        EXPECT_EQ(config.operation_list.to_ulong(), c.stages);
    }
}

TEST(Tools, ACollectionTakesItsCloseDelayFromTheEnvironment) {
    const std::pair<const char*, int> cases[] = {{"3", 3},   {"15s", 15},        {"-1", 1},
                                                 {"abc", 0}, {"99999999999", 0}, {nullptr, 0}};
    log::LOG_LEVEL = 0;
    for (const auto& [text, delay] : cases) {
        if (text)
            setenv("GORV_COLLECT_DATABASE_CLOSE_DELAY", text, 1);
        else
            unsetenv("GORV_COLLECT_DATABASE_CLOSE_DELAY");
        Config config;
        run(config, {"gorv", "01", "-v"});
        EXPECT_EQ(config.c_opts.database_close_delay, delay) << (text ? text : "unset");
    }
    log::LOG_LEVEL = log::ERROR;
}

// The installed files are good up to the datastore, whose extension isn't in the tree.
TEST(Run, ReadsEverythingAndSaysWhatIsWrong) {
    const std::string root = std::string(GORV_SOURCE_DIR) + "/share";
    const TemporaryDirectory directory;
    const std::string nodes = write(directory / "nodes", "node1\nnode2\n");
    const std::string broken = write(directory / "broken.xml", "<configuration>");
    write(directory / "sets.xml", "<configuration><collector><provider><harlen><optionset/>"
                                  "</harlen></provider></collector></configuration>");
    const std::string odd =
        write(directory / "odd.xml", "<configuration><framework_definition><providers "
                                     "config_file='sets.xml' config_path='" +
                                         directory.path +
                                         "'><provider>harlen</provider></providers>"
                                         "</framework_definition></configuration>");
    const struct {
        std::vector<std::string> arguments;
        const char* error;
        const char* unsaid = "none of this";
    } cases[] = {
        {{"gorv", "-f", nodes, "-F", odd}, "sets.xml:1: Unable to find ID for optionset."},
        {{"gorv", "-f", nodes, "-F", odd, "-l", "error"}, "Database failed", "Unable to find ID"},
        {{"gorv", "-f", nodes}, "Database failed to initialize.\n"},
        {{"gorv", "10"}, "Database failed to initialize.\n"},
        {{"gorv", "-f", nodes, "-c", broken}, "Could not parse configuration XML.\n\n"},
        {{"gorv", "-f", nodes, "-F", "none"}, "Could not load framework definitions.\n\n"},
        {{"gorv", "-f", directory / "none"}, "none"},
    };
    setenv("GORV_TEST_INSTALL_ROOT", root.c_str(), 1);
    for (const auto& c : cases) {
        Config config;
        testing::internal::CaptureStderr();
        EXPECT_EQ(run(config, c.arguments), 1);
        EXPECT_THAT(testing::internal::GetCapturedStderr(),
                    testing::AllOf(HasSubstr(c.error), testing::Not(HasSubstr(c.unsaid))));
        EXPECT_EQ(log::LOG_LEVEL, log::ERROR);
        config.common_opts.fwd_attributes->resetComputedFields();
    }
    unsetenv("GORV_TEST_INSTALL_ROOT");
}

TEST(Nodes, HaveEachRoleOnceAndComputeWithoutAKnownOne) {
    const TemporaryDirectory directory;
    Config config;
    config.common_opts.nodefile =
        write(directory / "nodes", "a role=head\nb role=login,gpu\nc role=gpu\nd\n"
                                   "e role=,head,boot role=head\n");
    ASSERT_TRUE(preproc::find_nodes(config));
    std::vector<std::vector<std::string>> roles;
    for (const Node& node : config.layer_config.nodes)
        roles.push_back(node.roles);
    EXPECT_THAT(roles, ElementsAre(ElementsAre("head"), ElementsAre("gpu", "login"),
                                   ElementsAre("compute", "gpu"), ElementsAre("compute"),
                                   ElementsAre("boot", "head")));
}

TEST(Datastores, AreShownWithoutPasswords) {
    const std::pair<std::string, const char*> cases[] = {
        {"DSN=g;UID=me;PWD=secret;Port=1", "DSN=g;UID=me;PWD=***;Port=1"},
        {"password = {se;cr}}et};DSN=g", "password = ***;DSN=g"},
        {"DSN=g;Password=" + std::string(1'000'000, 'x'), "DSN=g;Password=***"},
        {"PWD={" + std::string(1'000'000, 'x') + "};DSN=g", "PWD=***;DSN=g"},
        {"DSN=g;OLDPWD=/;pwd", "DSN=g;OLDPWD=/;pwd"},
    };
    datastore::DataStoreConfig config;
    config.type = datastore::DatabaseType::ODBC;
    for (const auto& [parameters, shown] : cases) {
        config.source_parameters = parameters;
        EXPECT_EQ(preproc::datastore_name(config), shown);
    }
    config.type = datastore::DatabaseType::SQLITE;
    config.source_parameters = "read_only=true|source=\"/tmp/x.db\"";
    EXPECT_EQ(preproc::datastore_name(config), "/tmp/x.db");
}

TEST(Suppressions, CombineNodesSeveritiesAndIds) {
    Config config;
    ASSERT_TRUE(set_suppressions(config, {{{"nodes", {"alpha", "beta"}},
                                           {"severities", {"warning", "critical"}},
                                           {"message_ids", {"m-one", "m-two"}}},
                                          {{"message_ids", {"alone"}}},
                                          {}}));
    std::vector<std::string> all;
    for (const Suppression& s : config.a_opts.suppressions)
        all.push_back(s.node + " " + std::to_string(s.severity) + " " + s.id);
    EXPECT_THAT(all, ElementsAre("alpha 25 m-one", "beta 25 m-one", "alpha 75 m-one",
                                 "beta 75 m-one", "alpha 25 m-two", "beta 25 m-two",
                                 "alpha 75 m-two", "beta 75 m-two", " -1 alone"));

    log::LOG_LEVEL = 0;
    EXPECT_FALSE(set_suppressions(config, {{{"severities", {"warning", "awful"}}}}));
    log::LOG_LEVEL = log::ERROR;
    EXPECT_EQ(config.a_opts.suppressions.size(), 9u);
}

TEST(Listings, DescribeADefinition) {
    if (!std::freopen("/dev/null", "r", stdin))
        FAIL();
    log::OutputLog::set_out_streams("", std::ios::out);
    testing::internal::CaptureStdout();
    preproc::PrintHandler::print_fwd_rules_header("base", "/f/base.xml", "/kb", "/p", "  ", "Text");
    preproc::PrintHandler::print_string_with_border("Rules", '-');
    EXPECT_EQ(testing::internal::GetCapturedStdout(), std::string(80, '-') +
                                                          "\nFramework definition name: base\n"
                                                          "Framework definition path: /f/base.xml\n"
                                                          "Rule Path: /kb/rules/\n"
                                                          "Provider Path: /p\n\n"
                                                          "Description:\n"
                                                          "  Text\n"
                                                          "\nRules\n-----\n\n");
}
