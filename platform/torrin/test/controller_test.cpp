#include "torrin/controller.h"

#include "keeve/schema.h"
#include "temporary_directory.h"
#include "trindle/log.h"

#include <gmock/gmock.h>
#include <sqlite3.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

using namespace gorv;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Key;

namespace {

// An installation of its own whose database knows two nodes.
class ControllerTest : public testing::Test {
protected:
    ControllerTest() {
        std::filesystem::create_directories(root / "datastore/kavro64/extensions");
        std::filesystem::create_symlink(SQLITE_EXTENSION,
                                        root / "datastore/kavro64/extensions/sqlite.so");
        for (const char* part : {"etc", "kb", "provider"})
            std::filesystem::create_symlink(std::string(GORV_SOURCE_DIR "/share/") + part,
                                            root / part);
        setenv("GORV_TEST_INSTALL_ROOT", root.path.c_str(), 1);
        store({"node1", "node2"});

        config->common_opts.api_ctrl_enabled = true;
        config->common_opts.configfile = root / "etc/gorv.xml";
        config->common_opts.db_files = {root / "results.db"};
    }
    ~ControllerTest() override { unsetenv("GORV_TEST_INSTALL_ROOT"); }

    void store(const std::vector<std::string>& hosts) {
        sqlite3* database = nullptr;
        sqlite3_open((root / "results.db").c_str(), &database);
        std::string sql =
            datastore::default_create_table_query + datastore::default_create_view_query;
        for (const std::string& host : hosts)
            sql += "INSERT INTO provider_datastore(Provider,Hostname,num_nodes,node_names,"
                   "Exit_status,Timestamp,Duration,Encoding,STDOUT,STDERR,OptionID,version,"
                   "Username,Unique_timestamp) VALUES('cpuinfo','" +
                   host + "',1,'" + host + "',0,100,1,0,'','','',1,'root',100);";
        EXPECT_EQ(sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(database);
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

    static constexpr unsigned ANALYZE = 2, REPORT = 4, SNAPSHOT = 16;

    TemporaryDirectory root;
    std::shared_ptr<Config> config = std::make_shared<Config>();
    Controller controller{config};
    std::string output, errors;
};

} // namespace

TEST_F(ControllerTest, GivesTheCallersSettingsBack) {
    config->common_opts.fwd_attributes->fwd_file_list = {"health_base"};
    config->common_opts.option_flags.set(CommonOptions::FWD_CHOSEN);
    config->layer_config.config_params = {{"", "", "", "data-age-threshold", {"3"}}};
    config->post_opts.outputFile = "/dev/null";

    for (int i = 0; i < 2; ++i) {
        ASSERT_EQ(run(ANALYZE), 0) << errors;
        const CommonOptions& options = config->common_opts;
        EXPECT_EQ(options.fwd_attributes->fwd_file_list.size(), 1u);
        EXPECT_TRUE(options.datastore_cfg_list.empty());
        EXPECT_EQ(options.option_flags.to_ulong(), 1u);
        ASSERT_EQ(config->layer_config.config_params.size(), 1u);
        EXPECT_EQ(config->layer_config.config_params[0].values[0], "3");
        EXPECT_EQ(config->post_opts.outputFile, "/dev/null");
        // What a later report needs stays.
        ASSERT_THAT(options.subcluster_mapping, ElementsAre(Key(DEFAULT_CLUSTER)));
        const ClusterDefinition& group = *options.subcluster_mapping.at(DEFAULT_CLUSTER);
        EXPECT_THAT(group.get_node_names(), ElementsAre("node1", "node2"));
        EXPECT_THAT(group.get_root_fwd_names(), ElementsAre("health_base"));
    }
}

TEST_F(ControllerTest, ACommandLineTakesTheFrontOfWhatTheProgramHasSet) {
    config->operation_list = ANALYZE;
    EXPECT_EQ(run({"gorv", "01", "--version"}), 0);
    EXPECT_THAT(output, HasSubstr("2021 Update 3"));
    EXPECT_EQ(config->operation_list.to_ulong(), ANALYZE);
    EXPECT_TRUE(config->common_opts.api_ctrl_enabled);
    EXPECT_EQ(run({"gorv", "01", "--fail-level", "warning"}), 1);
}

TEST_F(ControllerTest, SaysWhyNothingCanRun) {
    config->common_opts.fwd_attributes->fwd_file_list = {"health_base"};
    config->common_opts.option_flags.set(CommonOptions::FWD_CHOSEN);

    EXPECT_EQ(run(SNAPSHOT), 1);
    EXPECT_EQ(errors, "The snapshot stage is not available.\n");

    config->post_opts.outputFile = "${x";
    EXPECT_EQ(run(ANALYZE), 1);
    EXPECT_EQ(errors, "word expansion failed with error 5: ${x\n");
    config->post_opts.outputFile.clear();

    std::filesystem::remove(root / "results.db");
    store({});
    EXPECT_EQ(run(ANALYZE), 1);
    EXPECT_THAT(errors, HasSubstr("Please make sure the datastore is populated first.\n"));
}
