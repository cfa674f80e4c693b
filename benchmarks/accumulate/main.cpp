// How fast the accumulate server stores what eight nodes send, against a loop that does
// nothing but insert the same rows one by one. Takes a folder on the disk to be used.
#include "collect/accumulate_server.h"
#include "collect/server_key.h"
#include "keeve/datastore.h"
#include "trindle/output_log.h"

#include <czmq.h>
#include <sqlite3.h>

#include <chrono>
#include <filesystem>
#include <iostream>
#include <thread>
#include <vector>

using namespace gorv::collect;
using namespace std::chrono_literals;
using gorv::datastore::DataStoreParseUtility;

constexpr int SENDERS = 8;
constexpr auto SECONDS = 5s;

provider_output make_result(std::size_t size) {
    provider_output result;
    result.update_name("benchmark");
    result.update_hostname();
    result.stdout.assign(size, 'x');
    result.header.stdout_size = static_cast<std::int64_t>(size);
    return result;
}

// Makes the database as a collection does.
provider_output::Datastore open_database(const std::string& file) {
    DataStoreParseUtility::clear_db_vector();
    std::vector<gorv::datastore::DataStoreConfig> config = {
        {gorv::datastore::DatabaseType::SQLITE, "", "sqlite", SQLITE_EXTENSION,
         "read_only=false|source=\"" + file + "\""}};
    DataStoreParseUtility::insert_db_instance(config);
    return DataStoreParseUtility::get_datastore_vector().front();
}

void send_results(const std::string& folder, const std::string& endpoint, std::size_t size,
                  int rows) {
    zsock_t* socket = zsock_new(ZMQ_PUSH);
    protect_sender(socket, folder);
    zsock_connect(socket, "%s", endpoint.c_str());
    const provider_output result = make_result(size);
    for (int row = 0; row < rows; ++row)
        result.send(socket);
    zsock_destroy(&socket);
}

double time_server(const std::string& folder, std::size_t size, int rows) {
    const provider_output::Datastore datastore = open_database(folder + "/server.db");
    gorv::CollectConfig config;
    config.network_interface = "127.0.0.1";
    serverd server(folder);
    auto stored =
        std::async(std::launch::async, [&] { return server.accumulate(config, datastore); });
    const std::string endpoint = server.get_endpoint();
    const auto start = std::chrono::steady_clock::now();
    std::vector<std::jthread> senders;
    for (int i = 0; i < SENDERS; ++i)
        senders.emplace_back(send_results, folder, endpoint, size, rows / SENDERS);
    senders.clear();
    server.stop_after_runners(10min);
    if (!stored.get() || !server.all_sent())
        std::cerr << "The server couldn't store everything.\n";
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// How many rows it stores in that time.
int run_loop(const std::string& folder, std::size_t size) {
    const std::string file = folder + "/loop.db";
    open_database(file);
    DataStoreParseUtility::clear_db_vector();
    sqlite3* database = nullptr;
    sqlite3_stmt* insert = nullptr;
    sqlite3_open(file.c_str(), &database);
    sqlite3_prepare_v2(
        database,
        "INSERT INTO provider_datastore (Provider, Hostname, num_nodes, node_names, "
        "Exit_status, Timestamp, Duration, Encoding, STDOUT, STDERR, OptionID, "
        "version, Username, Unique_timestamp) "
        "VALUES ('benchmark', 'node1', 1, '', 0, 1, 1.5, 0, ?, '', 'None', 1, '', 1)",
        -1, &insert, nullptr);
    const std::string output(size, 'x');
    int rows = 0;
    for (const auto end = std::chrono::steady_clock::now() + SECONDS;
         std::chrono::steady_clock::now() < end; ++rows) {
        sqlite3_bind_text(insert, 1, output.data(), static_cast<int>(size), SQLITE_STATIC);
        sqlite3_step(insert);
        sqlite3_reset(insert);
    }
    sqlite3_finalize(insert);
    sqlite3_close(database);
    return rows;
}

int main(int argc, char** argv) {
    if (argc != 2) {
        std::cerr << "Usage: " << argv[0] << " FOLDER\n";
        return 1;
    }
    zsys_set_linger(static_cast<std::size_t>(-1));
    gorv::log::OutputLog::set_out_streams("/dev/null", std::ios::out); // the server's dots
    for (const std::size_t size : {1'000, 64'000}) {
        std::string folder = std::string(argv[1]) + "/accumulateXXXXXX";
        if (!mkdtemp(folder.data())) {
            std::cerr << "Can't write to " << argv[1] << "\n";
            return 1;
        }
        const int rows = run_loop(folder, size) / SENDERS * SENDERS;
        const double seconds = time_server(folder, size, rows);
        std::cout << size << " bytes: " << static_cast<int>(rows / seconds) << " rows a second, "
                  << static_cast<int>(100 * std::chrono::duration<double>(SECONDS).count() /
                                      seconds)
                  << " % of the loop's\n";
        std::filesystem::remove_all(folder);
    }
}
