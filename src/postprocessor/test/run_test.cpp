#include "folder_run.h"

#include <gmock/gmock.h>

#include <fcntl.h>
#include <poll.h>
#include <sys/stat.h>
#include <unistd.h>

#include <thread>

using namespace gorv;
using namespace gorv::postprocessor;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// A run with extensions that behave as they are called.
struct TestExtensionsRun : FolderRun {
    explicit TestExtensionsRun(const std::vector<std::string>& extensions)
        : FolderRun(extensions, "") {
        for (const std::string& name : extensions)
            std::filesystem::copy_file(EXTENSIONS "/libtest_extension.so",
                                       directory / ("lib" + name + ".so"));
    }
};

} // namespace

TEST(ReportRun, EveryExtensionWritesWhereItBelongs) {
    TestExtensionsRun run(
        {"fennimar", "tamsel", "gorv_output_log", "gorv_execution_warnings", "gorv_json"});
    std::ofstream("gorv_results.log") << "of an earlier run";
    EXPECT_EQ(run.report(), 0);
    EXPECT_THAT(run.errors, IsEmpty());
    EXPECT_EQ(run.screen, "fennimar 80\nSee the following files for more information: "
                          "gorv_results.log, gorv_execution_warnings.log, gorv_results.json\n");
    EXPECT_EQ(run.file("gorv_results.log"), "tamsel 80\ngorv_output_log 80\n");
    EXPECT_EQ(run.file("gorv_execution_warnings.log"), "gorv_execution_warnings 80\n");
    EXPECT_EQ(run.file("gorv_results.json"), "gorv_json 80\n");
}

TEST(ReportRun, TheUserNamesTheLogAndTheJsonLiesBesideIt) {
    const std::pair<std::string, std::string> cases[] = {
        {"out.txt", "out.json"},
        {"./out", "./out.json"},
        {"a.b/out", "a.b/out.json"},
        {"out.json", "out.json.json"},
        {"my run(1).log", "my run(1).json"},
    };
    for (const auto& [log, json] : cases) {
        TestExtensionsRun run({"tamsel", "gorv_json"});
        std::filesystem::create_directory("a.b");
        run.config->post_opts.outputFile = log;
        EXPECT_EQ(run.report(), 0);
        EXPECT_THAT(run.screen, testing::EndsWith(": " + log + ", " + json + "\n"));
        EXPECT_EQ(run.file(log), "tamsel 80\n");
        EXPECT_EQ(run.file(json), "gorv_json 80\n");
    }
}

TEST(ReportRun, OverwritesNothingThatTheRunReads) {
    const TestExtensionsRun run({"tamsel"});
    CommonOptions& options = run.config->common_opts;
    options.db_files = {"t.db"};
    options.nodefile = "nodes";
    options.configfile = "gorv.xml";
    options.node_group_path = "groups.json";
    options.datastores = {"$HOME_OF_TEST/configured.db", "host=a;password=$(x)"};
    setenv("HOME_OF_TEST", ".", 1);
    options.datastores.push_back("a=b.db");
    Fwd& definition = *(options.fwd_attributes->fwds["site.xml"] = std::make_shared<Fwd>());
    definition.kb_mods = {"site.clp"};
    definition.rule_list = {{"more", "more.clp", ""}};
    definition.message_catalogs = {{{"site.xmc"}, "./"}};
    run.config->a_opts.kb_configs = {"expected.xml"};
    run.config->post_opts.postproc_configs = {"table.xml"};
    run.config->post_opts.message_schema_configs = {"categories.xml"};
    options.m_provider_configs["cpuinfo"] = std::make_shared<provider_config>();
    options.m_provider_configs["cpuinfo"]->baseinfo.provider_cfg_file = "cpuinfo.xml";
    for (const char* name : {"t.db", "nodes", "gorv.xml", "groups.json", "configured.db", "a=b.db",
                             "site.xml", "site.clp", "more.clp", "site.xmc", "expected.xml",
                             "table.xml", "categories.xml", "cpuinfo.xml"})
        std::ofstream(name) << "text";
    std::filesystem::create_symlink("nodes", "link");

    const std::pair<std::string, std::string> cases[] = {
        {"./t.db", "t.db"},
        {"link", "nodes"},
        {std::filesystem::current_path() / "gorv.xml", "gorv.xml"},
        {"groups.log", "groups.json"}, // the other report beside it
        {"configured.db", "./configured.db"},
        {"site.xml", "site.xml"},
        {"a=b.db", "a=b.db"},
        {"site.clp", "site.clp"},
        {"more.clp", "more.clp"},
        {"site.xmc", "./site.xmc"},
        {"expected.xml", "expected.xml"},
        {"table.xml", "table.xml"},
        {"categories.xml", "categories.xml"},
        {"cpuinfo.xml", "cpuinfo.xml"},
        {"new.log", ""},
        {"", ""},
    };
    for (const auto& [log, endangered] : cases) {
        run.config->post_opts.outputFile = log;
        EXPECT_EQ(endangered_file(*run.config), endangered) << log;
    }
}

TEST(ReportRun, ALogCanGoToADevice) {
    TestExtensionsRun run({"tamsel", "gorv_json"});
    run.config->post_opts.outputFile = "/dev/null";
    EXPECT_EQ(run.report(), 0);
    EXPECT_EQ(run.file("gorv_results.json"), "gorv_json 80\n");
}

// Its reader leaves when it is closed, and who opens it again waits for ever.
TEST(ReportRun, AFifoStaysOpenUntilItsLastReport) {
    TestExtensionsRun run(
        {"tamsel", "gorv_json", "gorv_execution_warnings", "gorv_output_log", "fennimar"});
    for (const char* fifo :
         {"gorv_results.log", "gorv_results.json", "gorv_execution_warnings.log"})
        ASSERT_EQ(mkfifo(fifo, 0600), 0);
    pollfd log{open("gorv_results.log", O_RDONLY | O_NONBLOCK), 0, 0};
    const auto closed = [&] { return poll(&log, 1, 0) == 1; };
    std::thread reader([&] { // the run stands still between these two files
        run.file("gorv_results.json");
        EXPECT_FALSE(closed());
        run.file("gorv_execution_warnings.log");
    });
    EXPECT_EQ(run.report(), 0);
    reader.join();
    EXPECT_TRUE(closed());
    char text[64] = {};
    EXPECT_GT(read(log.fd, text, sizeof text - 1), 0);
    EXPECT_STREQ(text, "tamsel 80\ngorv_output_log 80\n");
    close(log.fd);
}

TEST(ReportRun, ALogOnAFullDiskIsAFailure) {
    TestExtensionsRun run({"tamsel", "gorv_json"});
    run.config->post_opts.outputFile = "/dev/full";
    EXPECT_EQ(run.report(), 1);
    EXPECT_EQ(run.errors, "Error writing output file /dev/full.\n");
    EXPECT_EQ(run.file("gorv_results.json"), "gorv_json 80\n");
}

TEST(ReportRun, ABlankNameIsNone) {
    TestExtensionsRun run({"tamsel"});
    run.config->post_opts.outputFile = " ";
    EXPECT_EQ(run.report(), 0);
    EXPECT_EQ(run.file("gorv_results.log"), "tamsel 80\n");
}

TEST(ReportRun, ABrokenExtensionCostsOnlyItsOwnReport) {
    const struct {
        std::string name;
        const char* error;
    } cases[] = {
        {"text", "Error opening extension library "},
        {"gorv_json", "No gorv_json.so in "},
        {"none", "Error creating constructor for: "},
        {"fails", "Error running postprocessor extension: "},
        {"throws", "throws.so: out of ink"},
        {"shouts", "Error running postprocessor extension: "},
    };
    for (const auto& [name, error] : cases) {
        TestExtensionsRun run({name, "tamsel"});
        if (name == "text")
            std::ofstream("libtext.so") << "no library\n";
        if (name == "gorv_json") {
            std::filesystem::remove("libgorv_json.so");
            std::ofstream("gorv_results.json") << "of an earlier run";
        }
        EXPECT_EQ(run.report(), 1);
        EXPECT_THAT(run.file("gorv_results.json"), IsEmpty());
        EXPECT_THAT(run.errors, HasSubstr(error));
        EXPECT_EQ(run.file("gorv_results.log"), "tamsel 80\n");
    }
}

TEST(ReportRun, ALogThatCannotBeWrittenEndsTheRun) {
    for (const char* log : {"missing/out.log", "${broken"}) {
        TestExtensionsRun run({"tamsel", "fennimar"});
        run.config->post_opts.outputFile = log;
        EXPECT_EQ(run.report(), 1);
        EXPECT_THAT(run.errors, HasSubstr("Error opening output file " + std::string(log) + ".\n"));
        EXPECT_THAT(run.screen, IsEmpty());
    }
}

TEST(ReportRun, ThreeExtensionsRunWhenNobodyNamesAny) {
    TestExtensionsRun run({"gorv_json", "gorv_execution_warnings", "tamsel", "fennimar"});
    run.config->post_opts.postproc_extensions.clear();
    std::filesystem::create_directories("postprocessor/kavro64");
    std::filesystem::create_directory_symlink("../..", "postprocessor/kavro64/extensions");
    EXPECT_EQ(run.report(), 0);
    EXPECT_EQ(run.screen, "fennimar 80\nSee the following files for more information: "
                          "gorv_results.log, gorv_execution_warnings.log\n");
}

TEST(ReportRun, DefinitionsNameExtensionsWhenTheConfigurationDoesNot) {
    TestExtensionsRun run({"fennimar"});
    auto& wanted = run.config->post_opts.postproc_extensions;
    // Two definitions that name the same one make one report.
    for (const auto& [path, fwd] : run.config->common_opts.fwd_attributes->fwds)
        fwd->postproc_extensions = wanted;
    wanted.clear();
    EXPECT_EQ(run.report(), 0);
    EXPECT_EQ(run.screen, "fennimar 80\nSee the following files for more information: \n");

    // Nobody names one, and the installation has none.
    for (const auto& [path, fwd] : run.config->common_opts.fwd_attributes->fwds)
        fwd->postproc_extensions.clear();
    EXPECT_EQ(run.report(), 1);
    EXPECT_THAT(run.screen, IsEmpty());
}
