#include "collect/accumulate_server.h"

#include "collect/server_key.h"
#include "memory_datastore.h"
#include "provider/czmq_ptr.h"
#include "temporary_directory.h"
#include "trindle/log.h"

#include <gmock/gmock.h>

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <thread>

using namespace gorv::collect;
using namespace std::chrono_literals;
using testing::HasSubstr;
using testing::MatchesRegex;

provider_output make_result(const std::string& out) {
    provider_output result;
    result.update_name("uname");
    result.update_nodename("node1");
    result.stdout = out;
    result.stderr = "warning";
    result.nodes_csv = "node1, node2";
    result.header.stdout_size = static_cast<std::int64_t>(out.size());
    result.header.stderr_size = 7;
    result.header.nodes_csv_size = 12;
    return result;
}

class AccumulateServer : public testing::Test {
protected:
    void start(const std::string& interface = "127.0.0.1") {
        config.network_interface = interface;
        zsys_interrupted = 0;
        good = std::async(std::launch::async, [this] {
            return server.accumulate(config, {gorv::datastore::DataStoreConfig(), datastore});
        });
        endpoint = server.get_endpoint();
    }
    bool stop() {
        server.running = false;
        return good.get();
    }
    czmq::Socket sender(const std::string& key_folder) const {
        czmq::Socket socket(zsock_new(ZMQ_PUSH));
        EXPECT_TRUE(protect_sender(socket.get(), key_folder));
        zsock_connect(socket.get(), "%s", endpoint.c_str());
        return socket;
    }
    // What has arrived once the server has nothing left to read.
    std::vector<std::string> outputs() {
        EXPECT_TRUE(stop());
        std::vector<std::string> texts;
        for (const provider_output& row : datastore->rows)
            texts.push_back(row.stdout);
        return texts;
    }

    TemporaryDirectory run_dir;
    std::shared_ptr<MemoryDatastore> datastore = std::make_shared<MemoryDatastore>();
    gorv::CollectConfig config;
    serverd server{run_dir.path};
    std::future<bool> good;
    std::string endpoint;
};

TEST_F(AccumulateServer, StoresResultsByteForByte) {
    start("lo"); // the endpoint has to name an address that can be reached
    EXPECT_THAT(endpoint, MatchesRegex("tcp://127\\.0\\.0\\.1:[0-9]+"));

    const provider_output sent = make_result(std::string("a\0b\xff", 4));
    czmq::Socket socket = sender(run_dir.path);
    EXPECT_TRUE(sent.send(socket.get()));
    EXPECT_TRUE(make_result("").send(socket.get()));
    datastore->wait_for_calls(2);
    EXPECT_TRUE(stop());

    ASSERT_EQ(datastore->rows.size(), 2u);
    const provider_output& row = datastore->rows[0];
    EXPECT_EQ(std::memcmp(&row.header, &sent.header, sizeof sent.header), 0);
    EXPECT_EQ(row.stdout, sent.stdout);
    EXPECT_EQ(row.stderr, sent.stderr);
    EXPECT_EQ(row.nodes_csv, sent.nodes_csv);
    EXPECT_EQ(datastore->rows[1].stdout, "");
    EXPECT_EQ(server.stored(), (ResultNames{{"node1", "uname"}, {"node1", "uname"}}));
}

TEST_F(AccumulateServer, WaitsForARunnerThatIsStillThere) {
    start();
    czmq::Socket socket = sender(run_dir.path);
    make_result("first").send(socket.get());
    datastore->wait_for_calls(1);
    server.stop_after_runners(1min);
    EXPECT_EQ(good.wait_for(400ms), std::future_status::timeout);
    make_result("late").send(socket.get());
    datastore->wait_for_calls(2);
    socket.reset();
    EXPECT_EQ(good.wait_for(30s), std::future_status::ready);
    EXPECT_EQ(outputs(), (std::vector<std::string>{"first", "late"}));
    EXPECT_TRUE(server.all_sent());
}

TEST_F(AccumulateServer, GivesUpARunnerThatSendsNoMore) {
    start();
    const czmq::Socket socket = sender(run_dir.path);
    make_result("only").send(socket.get());
    datastore->wait_for_calls(1);
    server.stop_after_runners(300ms);
    EXPECT_TRUE(good.get());
    EXPECT_FALSE(server.all_sent());
}

TEST_F(AccumulateServer, RefusesBadMessagesOneByOne) {
    start();
    const czmq::Socket socket = sender(run_dir.path);
    const provider_output good_one = make_result("good");
    const auto header = [&](std::int64_t out, std::int64_t err) {
        gorv::provider::header header = good_one.header;
        header.stdout_size = out;
        header.stderr_size = err;
        return std::string(reinterpret_cast<const char*>(&header), sizeof header);
    };
    const std::vector<std::vector<std::string>> bad = {
        {},
        {header(4, 7), "good", "warning"},
        {header(4, 7), "good", "warning", "node1", "more"},
        {header(4, 7).substr(1), "good", "warning", "node1"},
        {header(4, 7) + "x", "good", "warning", "node1"},
        {header(5, 7), "good", "warning", "node1"},
        {header(4, -1), "good", "warning", "node1"},
    };
    testing::internal::CaptureStderr();
    for (const auto& frames : bad) {
        zmsg_t* message = zmsg_new();
        for (const std::string& frame : frames)
            zmsg_addmem(message, frame.data(), frame.size());
        if (frames.empty())
            zmsg_addstr(message, "");
        zmsg_send(&message, socket.get());
    }
    EXPECT_TRUE(good_one.send(socket.get()));
    datastore->wait_for_calls(1);
    EXPECT_EQ(outputs(), std::vector<std::string>{"good"});
    std::istringstream errors(testing::internal::GetCapturedStderr());
    std::size_t count = 0;
    for (std::string line; std::getline(errors, line); ++count)
        EXPECT_EQ(line, "Unrecognized message format");
    EXPECT_EQ(count, bad.size());
}

TEST_F(AccumulateServer, HearsOnlySendersOfItsRun) {
    start();
    const TemporaryDirectory other_run, no_run;
    protect_server(czmq::Socket(zsock_new(ZMQ_PULL)).get(), other_run.path);
    zsys_set_linger(0);
    for (const std::string& folder : {no_run.path, other_run.path, run_dir.path}) {
        const czmq::Socket socket = sender(folder);
        make_result(folder).send(socket.get());
        std::this_thread::sleep_for(200ms);
    }
    zsys_set_linger(static_cast<std::size_t>(-1));
    server.stop_after_runners(5s);
    EXPECT_EQ(outputs(), std::vector<std::string>{run_dir.path});
    EXPECT_TRUE(server.all_sent());

    std::ofstream(no_run / "server_key") << "short";
    testing::internal::CaptureStderr();
    EXPECT_FALSE(protect_sender(czmq::Socket(zsock_new(ZMQ_PUSH)).get(), no_run.path));
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("no usable key"));
}

TEST_F(AccumulateServer, EndsAlthoughRefusedSendersKeepTrying) {
    start();
    const TemporaryDirectory other_run;
    protect_server(czmq::Socket(zsock_new(ZMQ_PULL)).get(), other_run.path);
    std::vector<czmq::Socket> strangers;
    for (int i = 0; i < 20; ++i) {
        strangers.push_back(sender(other_run.path));
        std::this_thread::sleep_for(10ms);
    }
    server.running = false;
    EXPECT_EQ(good.wait_for(5s), std::future_status::ready);
}

// Or ten of them could fill the memory with results that never end.
TEST_F(AccumulateServer, HangsUpWhenMuchComesWithoutTheKey) {
    start();
    const int connection = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(std::stoi(endpoint.substr(endpoint.rfind(':') + 1)));
    ASSERT_EQ(connect(connection, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    std::string begun("\xff\0\0\0\0\0\0\0\0\x7f\3\0CURVE", 17);
    begun.resize(64);
    begun += std::string("\6\0\0\0\0\3\0\0\0", 9); // a command of 48 MB
    begun.resize(10'000);
    EXPECT_EQ(write(connection, begun.data(), begun.size()), ssize_t(begun.size()));

    const timeval patience{10, 0};
    setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    ssize_t size = 0;
    while ((size = read(connection, begun.data(), begun.size())) > 0) {
    }
    EXPECT_TRUE(size == 0 || errno == ECONNRESET);
    close(connection);
    const czmq::Socket runner = sender(run_dir.path);
    make_result(std::string(1 << 20, 'x')).send(runner.get());
    datastore->wait_for_calls(1);
    EXPECT_EQ(outputs().size(), 1u);
}

TEST_F(AccumulateServer, GoesOnAfterALostResultButTellsInTheEnd) {
    start();
    datastore->full = true;
    const czmq::Socket socket = sender(run_dir.path);
    testing::internal::CaptureStderr();
    make_result("lost").send(socket.get());
    datastore->wait_for_calls(1);
    datastore->full = false;
    make_result("late").send(socket.get());
    datastore->wait_for_calls(2);
    EXPECT_FALSE(stop());
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Error writing to database. Data lost!\n");
    ASSERT_EQ(datastore->rows.size(), 1u);
    EXPECT_EQ(datastore->rows[0].stdout, "late");
}

TEST_F(AccumulateServer, GivesUpWithoutAnAddress) {
    testing::internal::CaptureStderr();
    start("192.0.2.77");
    EXPECT_EQ(endpoint, "");
    EXPECT_FALSE(good.get());
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                HasSubstr("Error binding socket to tcp://192.0.2.77:*"));
}

TEST_F(AccumulateServer, LeavesOnlyWhenInterrupted) {
    start();
    // Any other signal, as after Ctrl-Z and "fg", also ends a thread's wait.
    const auto before = std::signal(SIGUSR1, [](int) {});
    for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task"))
        tgkill(getpid(), std::stoi(thread.path().filename()), SIGUSR1);
    EXPECT_EQ(good.wait_for(300ms), std::future_status::timeout);
    std::signal(SIGUSR1, before);

    zsys_interrupted = 1;
    EXPECT_FALSE(good.get());
    zsys_interrupted = 0;
}
