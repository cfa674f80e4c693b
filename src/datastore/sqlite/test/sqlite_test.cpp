// The extension as the datastore library loads and uses it.
#include "sqlite.h"

#include "keeve/controller.h"
#include "keeve/datastore.h"
#include "keeve/schema.h"
#include "keeve/select.h"
#include "model/constants.h"

#include <gmock/gmock.h>
#include <sqlite3.h>

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <thread>

namespace gorv::datastore {

using testing::ElementsAre;
using testing::HasSubstr;
using Utility = DataStoreParseUtility;

// The first column of each row, read without any of our own code.
std::vector<std::string> sqlite_column(const std::string& file, const std::string& sql) {
    std::vector<std::string> result;
    sqlite3* database = nullptr;
    sqlite3_open(file.c_str(), &database);
    sqlite3_busy_timeout(database, 10'000);
    sqlite3_exec(
        database, sql.c_str(),
        [](void* list, int, char** values, char**) {
            static_cast<std::vector<std::string>*>(list)->emplace_back(values[0] ? values[0]
                                                                                 : "NULL");
            return 0;
        },
        &result, nullptr);
    sqlite3_close(database);
    return result;
}

class SqliteTest : public testing::Test {
protected:
    void SetUp() override {
        std::string name = testing::TempDir() + "sqliteXXXXXX";
        folder = mkdtemp(name.data());
        path = folder / "runs" / "my run's.db";
    }
    void TearDown() override {
        Utility::clear_db_vector();
        std::filesystem::remove_all(folder);
    }

    static DataStoreConfig config(const std::string& file, bool read_only) {
        return {DatabaseType::SQLITE, "", "sqlite", SQLITE_EXTENSION,
                "source=\"" + file + "\"|read_only=" + (read_only ? "true" : "false")};
    }
    static void open(const std::vector<std::string>& files, bool read_only) {
        std::vector<DataStoreConfig> configs;
        for (const std::string& file : files)
            configs.push_back(config(file, read_only));
        Utility::fillInVacantFields(configs);
        Utility::initializeDatastoreExtensions(configs);
    }

    static WriteData result(const std::string& provider, const std::string& host,
                            const std::string& output = "") {
        WriteData data;
        strcpy(data.header.name, provider.c_str());
        strcpy(data.header.hostname, host.c_str());
        data.header.encoding = provider::ENCODING_BASE64;
        data.stdout = output;
        data.header.stdout_size = static_cast<int64_t>(output.size());
        return data;
    }
    static int32_t store(WriteData data, size_t datastore = 0) {
        return DataStoreController::createDataStoreController().lock()->control(
            Utility::get_datastore_vector().at(datastore).second, STORE_RESULT, nullptr, &data,
            nullptr);
    }
    static constexpr int32_t STORED = DataStoreExtension::OPERATION_SUCCESSFULL;

    std::filesystem::path folder;
    std::string path;
};

TEST_F(SqliteTest, AStoredResultReadsBack) {
    open({path}, false);
    Utility::set_unique_timestamp(6'000'000'000);
    WriteData data = result(std::string(63, 'p'), std::string(255, 'h').substr(0, 254),
                            std::string("a\0\xff", 3));
    data.stderr = "three";
    data.header.stderr_size = 1000; // more than there is
    data.node_names = "node1, node2,node3";
    data.header.num_nodes = 3;
    data.header.ret = -1;
    data.header.timestamp.tv_sec = 5'000'000'000;
    data.header.duration = 2.5;
    strcpy(data.header.OptionID, "x' OR '1'='1");
    memset(data.header.username, 'u', sizeof data.header.username);
    data.header.version = 7;
    ASSERT_EQ(store(data), STORED);
    data.header.encoding = provider::ENCODING_RAW;
    data.stdout = "plain";
    ASSERT_EQ(store(data), STORED);
    EXPECT_THAT(sqlite_column(path, "SELECT STDOUT || '|' || STDERR FROM gorv_1"),
                ElementsAre("YQD/|dGhyZWU=", "plain|three"));
    data.stdout = std::string("a\0b", 3);
    data.header.stdout_size = 3;
    ASSERT_EQ(store(data), STORED);

    open({path}, true);
    std::vector<Row> rows;
    ASSERT_TRUE(select_provider_data({data.header.name}, rows, data.header.hostname));
    ASSERT_EQ(rows.size(), 3u);
    EXPECT_EQ(rows[2].stdout, data.stdout);
    const Row& row = rows[0];
    EXPECT_EQ(row.row_id, 1);
    EXPECT_EQ(row.provider, data.header.name);
    EXPECT_EQ(row.hostname, data.header.hostname);
    EXPECT_EQ(row.num_nodes, 3);
    EXPECT_THAT(row.node_names, ElementsAre("node1", "node2", "node3"));
    EXPECT_EQ(row.exit_status, -1);
    EXPECT_EQ(row.timestamp, 5'000'000'000);
    EXPECT_EQ(row.duration, 2.5);
    EXPECT_EQ(row.encoding, provider::ENCODING_BASE64);
    EXPECT_EQ(row.stdout, std::string("a\0\xff", 3));
    EXPECT_EQ(row.stderr, "three");
    EXPECT_EQ(row.OptionID, "x' OR '1'='1");
    EXPECT_EQ(row.version, 7);
    EXPECT_EQ(row.username, "uuuuuuuuu");
    EXPECT_EQ(row.unique_timestamp, 6'000'000'000);
    EXPECT_EQ(row.row_db, path);
    EXPECT_EQ(rows[1].stdout, "plain");
}

// What others read by: a change here breaks their tools.
TEST_F(SqliteTest, ANewDatabaseHasItsTableViewAndIndexes) {
    open({path}, false);
    open({path}, false);
    EXPECT_THAT(
        sqlite_column(path, "SELECT sql FROM sqlite_master ORDER BY type DESC, rowid"),
        ElementsAre("CREATE VIEW gorv_1 AS SELECT rowid,Provider,Hostname,num_nodes,node_names,"
                    "Exit_status,Timestamp, Duration,Encoding,STDOUT,STDERR, OptionID,Version,"
                    "Username,Unique_timestamp from provider_datastore",
                    "CREATE TABLE provider_datastore(rowid INTEGER PRIMARY KEY, Provider TEXT, "
                    "Hostname TEXT, num_nodes INTEGER, node_names TEXT, Exit_status INTEGER, "
                    "Timestamp INTEGER, Duration REAL, Encoding INTEGER, STDOUT TEXT, STDERR TEXT, "
                    "OptionID TEXT, version INTEGER, Username TEXT, Unique_timestamp INTEGER)",
                    "CREATE INDEX idx_prov_host_ts_opt ON provider_datastore(Provider,Hostname,"
                    "Unique_timestamp,OptionID)",
                    "CREATE INDEX idx_timestamp ON provider_datastore(Unique_timestamp)",
                    "CREATE INDEX idx_optionID ON provider_datastore(OptionID)",
                    "CREATE INDEX idx_provider ON provider_datastore(Provider)",
                    "CREATE INDEX idx_host ON provider_datastore(Hostname)"));
}

TEST_F(SqliteTest, OnlyAUsableDatabaseOpens) {
    open({path}, false);
    const std::string no_view = folder / "other.db";
    sqlite_column(no_view, "CREATE TABLE t(a)");
    const std::string no_database = folder / "text.db";
    std::ofstream(no_database) << std::string(2000, 'x');
    const std::pair<std::string, std::string> cases[] = {
        {folder / "missing.db", "missing.db does not seem to exist"},
        {folder, " does not seem to exist"},
        {path, "does not contain any rows in the view gorv_1. Please make sure"},
        {no_view, "Error attempting to locate view gorv_1 in the Database file " + no_view},
        {no_database, "Error <file is not a database> attempting to locate view gorv_1"}};
    for (const auto& [file, message] : cases) {
        try {
            open({file}, true);
            ADD_FAILURE() << file;
        } catch (const std::runtime_error& error) {
            EXPECT_THAT(error.what(), HasSubstr(message));
        }
        EXPECT_TRUE(Utility::get_datastore_vector().empty());
    }
    EXPECT_THROW(open({folder / "text.db" / "x.db"}, false), std::runtime_error);
    std::filesystem::create_directory(path + "-journal"); // no result could be stored
    EXPECT_THROW(open({path}, false), std::runtime_error);
}

TEST_F(SqliteTest, SelectsBindTheirValuesAndReportRefusedQueries) {
    open({path}, false);
    ASSERT_EQ(store(result("a", "node1")), STORED);
    ASSERT_EQ(store(result("a", "x' OR '1'='1")), STORED);
    sqlite_column(path, "UPDATE provider_datastore SET Username = IIF(rowid = 1, 'u', NULL)");
    std::vector<Row> rows;
    const std::string by_host = "SELECT * FROM gorv_1 WHERE Hostname=? AND rowid>?";
    EXPECT_TRUE(select_data(by_host, {"x' OR '1'='1", int64_t{0}}, rows, colmap));
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_EQ(rows[0].row_id, 2);
    EXPECT_TRUE(select_data(by_host, {"nobody", int64_t{0}}, rows, colmap));
    EXPECT_TRUE(rows.empty());

    // A missing value must not leave that of the row before.
    EXPECT_TRUE(select_data("SELECT Username, OptionID FROM gorv_1 ORDER BY rowid", rows,
                            {{"USERNAME", 0}, {"colour", 1}}));
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[0].username, "u");
    EXPECT_EQ(rows[1].username, "");

    EXPECT_FALSE(select_data("SELECT colour FROM gorv_1", rows, colmap));
    EXPECT_FALSE(select_data("SELECT * FROM gorv_1", rows, colmap));
}

TEST_F(SqliteTest, FindsTheLastRunOverAllDatastores) {
    const std::string other = folder / "b.db";
    open({path, other}, false);
    const auto store_all = [](size_t datastore, std::initializer_list<const char*> outputs) {
        for (const char* output : outputs)
            ASSERT_EQ(store(result("mpi", "node1", output), datastore), STORED);
    };
    const time_t start = Utility::get_unique_timestamp() + 100;
    Utility::set_unique_timestamp(start);
    store_all(0, {"old"});
    ASSERT_EQ(store(result("mpi", "node2", "only"), 0), STORED);
    Utility::set_unique_timestamp(start + 1);
    store_all(1, {"new 1", "new 2"});
    ASSERT_EQ(store(result("uname", "node1", "Linux"), 1), STORED);

    const auto outputs = [](const std::vector<Row>& rows) {
        std::vector<std::string> result;
        for (const Row& row : rows)
            result.push_back(row.stdout);
        return result;
    };
    std::vector<Row> rows;
    EXPECT_TRUE(select_provider_data({"mpi"}, rows, ""));
    EXPECT_THAT(outputs(rows), ElementsAre("old", "only", "new 1", "new 2"));
    EXPECT_TRUE(get_latest_rows_provider_data({"mpi"}, rows, ""));
    EXPECT_THAT(outputs(rows), ElementsAre("new 2", "new 1", "only"));
    EXPECT_TRUE(get_latest_rows_provider_data({}, rows, "node1"));
    EXPECT_THAT(outputs(rows), ElementsAre("Linux", "new 2", "new 1"));
    EXPECT_FALSE(get_latest_rows_provider_data({"none"}, rows, ""));
    EXPECT_TRUE(rows.empty());
}

TEST_F(SqliteTest, ManyResultsAreStoredTogetherOrNotAtAll) {
    open({path}, false);
    sqlite_column(path, "CREATE TRIGGER full BEFORE INSERT ON provider_datastore "
                        "WHEN NEW.Provider = 'bad' BEGIN SELECT RAISE(ABORT, 'full'); END");
    const auto store_all = [](std::vector<WriteData> results) {
        return DataStoreController::createDataStoreController().lock()->control(
            Utility::get_datastore_vector().at(0).second, STORE_RESULTS, nullptr, &results,
            nullptr);
    };
    EXPECT_NE(store_all({result("lost", "a"), result("bad", "a")}), STORED);
    EXPECT_EQ(store_all({result("one", "a"), result("two", "a")}), STORED);
    EXPECT_THAT(sqlite_column(path, "SELECT Provider FROM gorv_1"), ElementsAre("one", "two"));
}

TEST_F(SqliteTest, ResultsAreStoredAgainAfterMemoryHasRunOut) {
    Sqlite database;
    ASSERT_EQ(database.open(config(path, false).source_parameters), STORED);
    const auto insert = [&](const char* provider) {
        return database.insert(result(provider, "a").header, "", "", "");
    };
    EXPECT_THROW(database.transact([&]() -> bool {
        insert("lost");
        throw std::bad_alloc();
    }),
                 std::bad_alloc);
    EXPECT_EQ(insert("next"), 1);
    EXPECT_THAT(sqlite_column(path, "SELECT Provider FROM gorv_1"), ElementsAre("next"));
}

TEST_F(SqliteTest, AClosedDatastoreRefusesResults) {
    open({path}, false);
    const auto datastore = Utility::get_datastore_vector().at(0).second;
    WriteData data = result("a", "b");
    const auto controller = DataStoreController::createDataStoreController().lock();
    EXPECT_EQ(controller->control(datastore, 1, nullptr, &data, nullptr),
              DataStoreExtension::UNSUPPORTED_OPERATION);
    Utility::clear_db_vector();
    EXPECT_EQ(controller->control(datastore, STORE_RESULT, nullptr, &data, nullptr),
              DataStoreExtension::OPERATION_UNSUCCESSFULL);
}

// Collectors are killed at any moment while others read: whatever was reported as
// stored must be there.
TEST_F(SqliteTest, KilledWritersLoseNothingThatWasStored) {
    open({path}, false);
    ASSERT_EQ(store(result("first", "node1")), STORED);
    Utility::clear_db_vector();

    size_t stored = 1;
    for (int kill_after = 5; kill_after <= 50; kill_after += 5) {
        int done[2];
        ASSERT_EQ(pipe(done), 0);
        const pid_t writer = fork();
        if (writer == 0) {
            open({path}, false);
            while (store(result("more", "node1", std::string(100'000, 'x'))) == STORED &&
                   write(done[1], "+", 1) == 1) {
            }
            _exit(1);
        }
        close(done[1]);
        char sign;
        ASSERT_EQ(read(done[0], &sign, 1), 1); // it is at work
        ++stored;
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(kill_after);
        std::vector<Row> rows;
        do {
            open({path}, true);
            ASSERT_TRUE(select_provider_data({"first"}, rows, ""));
        } while (std::chrono::steady_clock::now() < end);
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        while (read(done[0], &sign, 1) == 1)
            ++stored;
        close(done[0]);

        open({path}, true);
        ASSERT_TRUE(select_provider_data({}, rows, ""));
        EXPECT_GE(rows.size(), stored);
        stored = rows.size();
        Utility::clear_db_vector();
    }
    EXPECT_THAT(sqlite_column(path, "PRAGMA integrity_check"), ElementsAre("ok"));
}

TEST_F(SqliteTest, AFullDiskCostsOnlyTheResultThatDidNotFit) {
    open({path}, false);
    ASSERT_EQ(store(result("a", "node1", "kept")), STORED);
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    rlimit full = before;
    full.rlim_cur = std::filesystem::file_size(path) + 5000;
    signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    testing::internal::CaptureStderr();
    const int32_t status = store(result("a", "node1", std::string(100'000, 'x')));
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("Database insertion error: "));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_NE(status, STORED);
    EXPECT_EQ(store(result("a", "node1", "next")), STORED);
    EXPECT_THAT(sqlite_column(path, "SELECT STDOUT FROM gorv_1"),
                ElementsAre("a2VwdA==", "bmV4dA=="));
}

TEST(TranslateError, AdvisesOnLocksOnly) {
    EXPECT_THAT(translateError("database is locked", "a.db"),
                HasSubstr("'fuser -mv a.db' command"));
    EXPECT_EQ(translateError("database is locked ", "a.db"), "");
}

} // namespace gorv::datastore
