// The runner program as a collection starts it on a node.
#include "collect/accumulate_server.h"
#include "memory_datastore.h"
#include "pimmet/command.h"
#include "temporary_directory.h"

#include <gmock/gmock.h>

#include <fstream>

using namespace std::chrono_literals;
using gorv::util::cmd;
using testing::HasSubstr;

class Runner : public testing::Test {
protected:
    Runner() {
        write("config.xml", "<configuration><collector><async_output_dir>" + folder.path +
                                "/out</async_output_dir></collector></configuration>");
        write("plain.xml", provider("hostname"));
        write("many.xml", provider("sh -c 'echo $GORV_PROVIDER_MANY_SIZE'"));
        write("options.xml", R"(<configuration><collector><provider><many>
                                  <optionset id="small"><size>1</size></optionset>
                                  <optionset id="large"><size>9</size></optionset>
                                </many></provider></collector></configuration>)");
        std::filesystem::create_directory(folder / "out");
    }

    static std::string provider(const std::string& command) {
        return "<configuration><command>" + command + "</command></configuration>";
    }
    void write(const std::string& name, const std::string& content) const {
        std::ofstream(folder / name) << content;
    }
    // In a process group of its own, whose leader it signals when it is interrupted.
    cmd run(const std::string& options) const {
        cmd command("cd " + folder.path +
                        "; export GORV_TEST_INSTALL_ROOT=" GORV_SOURCE_DIR "/share"
                        "; setsid " GORV_RUNNER " -c config.xml " +
                        options,
                    60);
        EXPECT_EQ(command.popen3(), 0);
        return command;
    }
    static std::string text(const std::vector<char>& bytes) { return {bytes.begin(), bytes.end()}; }

    TemporaryDirectory folder;
};

TEST_F(Runner, SendsOneResultForEachOptionSet) {
    const auto datastore = std::make_shared<MemoryDatastore>();
    gorv::CollectConfig config;
    config.network_interface = "127.0.0.1";
    serverd server(folder.path);
    auto stored = std::async(std::launch::async, [&] {
        return server.accumulate(config, {gorv::datastore::DataStoreConfig(), datastore});
    });
    // One runs once although it is named twice, in the order of their names.
    const cmd runner = run("-H node1 -f plain.xml -f many.xml -f ./plain.xml -f missing.xml "
                           "-f .xml -p options.xml -e " +
                           server.get_endpoint());
    EXPECT_EQ(runner.exit_status(), 0);
    EXPECT_EQ(text(runner.err()), "Could not open 'missing.xml'. Skipping...\n");
    server.stop_after_runners(5s);
    EXPECT_TRUE(stored.get());
    EXPECT_TRUE(server.all_sent());

    std::vector<std::string> results;
    for (const provider_output& row : datastore->rows) {
        EXPECT_STREQ(row.header.nodename, "node1");
        results.push_back(std::string(row.header.name) + " " + row.header.OptionID);
    }
    EXPECT_THAT(results, testing::ElementsAre("many small", "many large", "plain None"));
    EXPECT_EQ(datastore->rows[1].stdout, "9\n");
    const std::string host = datastore->rows[2].header.hostname;
    EXPECT_EQ(datastore->rows[2].stdout, host + "\n");

    pid_t group = 0;
    std::ifstream(folder / "pidfile_" + host) >> group;
    EXPECT_GT(group, 1);
}

TEST_F(Runner, LeavesFilesInAsynchronousMode) {
    EXPECT_EQ(run("-A -f many.xml -p options.xml").exit_status(), 0);
    std::vector<std::string> outputs;
    for (const auto& file : std::filesystem::directory_iterator(folder / "out")) {
        EXPECT_THAT(file.path().filename(), testing::StartsWith("GORV_MANY_"));
        std::ifstream stream(file.path());
        stream.seekg(sizeof(gorv::provider::header));
        std::getline(stream, outputs.emplace_back());
    }
    EXPECT_THAT(outputs, testing::UnorderedElementsAre("1", "9"));
}

TEST_F(Runner, SaysWhyItCannotRun) {
    std::filesystem::remove(folder / "out");
    struct {
        const char* options;
        const char* message;
    } const cases[] = {
        {"", "Please specify atleast one provider file"},
        {"-f .xml", "Please specify atleast one provider file"},
        {"-f plain.xml", "The accumulate server endpoint is unknown."},
        {"-f plain.xml -e nowhere", "Unable to connect to the accumulate server (22): "},
        {"-f plain.xml -A", "Unable to access output directory"},
        {"-f plain.xml -p plain.xml", "Failed to open and validate xml plain.xml"},
        {"-f plain.xml -c missing.xml", "Could not validate the xml file: missing.xml"},
    };
    for (const auto& c : cases) {
        const cmd runner = run(c.options);
        EXPECT_EQ(runner.exit_status(), 1) << c.options;
        EXPECT_THAT(text(runner.err()), HasSubstr(c.message));
        EXPECT_THAT(text(runner.err()), testing::Not(HasSubstr("dangling"))) << c.options;
    }
    const cmd help = run("-h");
    EXPECT_EQ(help.exit_status(), 1);
    EXPECT_THAT(text(help.out()), HasSubstr("[default = " GORV_SOURCE_DIR "/share/etc/gorv.xml]"));
}

// A result that nobody takes would keep an ordinary exit waiting for ever.
TEST_F(Runner, EndsAtOnceWhenInterrupted) {
    write("mark.xml", provider("touch ran"));
    const cmd runner = run("-f mark.xml -e tcp://127.0.0.1:9 & "
                           "until [ -e ran ]; do sleep 0.1; done; kill -INT $!; wait $!");
    EXPECT_THAT(text(runner.err()), HasSubstr("caught signal. Cleaning up."));
    EXPECT_EQ(runner.exit_status(), 15);
}
