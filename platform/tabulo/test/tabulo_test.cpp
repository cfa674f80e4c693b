#include "tabulo/tabulo.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstdarg>
#include <filesystem>
#include <fstream>
#include <functional>
#include <numeric>
#include <string>
#include <thread>

// Stands in front of the C library's function, for SQLite too, to play a file
// system without locks.
static std::atomic<bool> no_locks = false;

extern "C" int fcntl64(int file, int command, ...) {
    va_list arguments;
    va_start(arguments, command);
    void* argument = va_arg(arguments, void*);
    va_end(arguments);
    if (no_locks && (command == F_SETLK || command == F_SETLKW || command == F_GETLK)) {
        errno = ENOSYS;
        return -1;
    }
    return static_cast<int>(syscall(SYS_fcntl, file, command, argument));
}
extern "C" int fcntl(int file, int command, ...) __attribute__((alias("fcntl64")));

namespace tabulo1 {

class TabuloTest : public testing::Test {
protected:
    void SetUp() override {
        std::string name = testing::TempDir() + "tabuloXXXXXX";
        folder = mkdtemp(name.data());
        path = folder / "t.db";
        close(open(path.c_str(), O_RDWR | O_CREAT, 0660));
    }
    void TearDown() override {
        no_locks = false;
        std::filesystem::remove_all(folder);
    }

    AutoPtr<Connection> writing() {
        Connection* connection = nullptr;
        EXPECT_EQ(newConnection(path.c_str(), 0, "unix-dotfile", &connection), 0);
        return AutoPtr<Connection>(connection);
    }
    AutoPtr<Connection> reading() {
        Connection* connection = nullptr;
        EXPECT_EQ(newConnection(path.c_str(), 0, &connection), 0);
        return AutoPtr<Connection>(connection);
    }
    // -1 when the query fails.
    static int number(Connection& connection, const char* query) {
        DataReader* made = nullptr;
        if (connection.getDataReader(query, &made) != 0)
            return -1;
        AutoPtr<DataReader> reader(made);
        int value = -1;
        reader->bindColumn(0, value);
        return reader->readRow() == 0 ? value : -1;
    }

    std::filesystem::path folder;
    std::string path;
};

TEST_F(TabuloTest, ValuesComeBackAsTheyWereBound) {
    auto connection = writing();
    ASSERT_EQ(connection->issueCommand("CREATE TABLE t(a INTEGER, b INTEGER, c TEXT, d REAL)"), 0);
    DataWriter* made = nullptr;
    ASSERT_EQ(connection->getDataWriter("INSERT INTO t VALUES ($0, $1, $2, $3)", &made), 0);
    AutoPtr<DataWriter> writer(made);
    int small = -7;
    long large = 1L << 40;
    double real = 2.5;
    EXPECT_EQ(writer->bindParam(0, INT32, 4, &small), 0);
    EXPECT_EQ(writer->bindParam(1, INT64, 8, &large), 0);
    {
        std::string text("a\0b", 3);
        EXPECT_EQ(writer->bindParam(2, TEXT, text.size(), text.data()), 0);
        text.assign(100, 'x');
    }
    EXPECT_EQ(writer->bindParam(3, DOUBLE, 8, &real), 0);
    EXPECT_NE(writer->bindParam(4, DOUBLE, 8, &real), 0);
    EXPECT_EQ(writer->writeData(), 0);
    ASSERT_EQ(connection->issueCommand("INSERT INTO t(a) VALUES (8)"), 0);

    DataReader* reader_made = nullptr;
    ASSERT_EQ(
        connection->getDataReader(
            "SELECT a, b, c, d, length(CAST(c AS BLOB)) FROM t WHERE a IN (?, ?)", &reader_made),
        0);
    AutoPtr<DataReader> reader(reader_made);
    int other = 8;
    reader->bindParam(0, INT32, 4, &small);
    reader->bindParam(1, INT32, 4, &other);
    int a = 0, length = 0;
    long b = 0;
    char* c = nullptr;
    double d = 0;
    reader->bindColumn(0, a);
    reader->bindColumn(1, b);
    reader->bindColumn(2, c);
    reader->bindColumn(3, DOUBLE, 8, &d);
    reader->bindColumn(4, length);
    ASSERT_EQ(reader->readRow(), 0);
    EXPECT_EQ(a, small);
    EXPECT_EQ(b, large);
    EXPECT_STREQ(c, "a");
    EXPECT_EQ(d, real);
    EXPECT_EQ(length, 3);
    ASSERT_EQ(reader->readRow(), 0);
    EXPECT_EQ(c, nullptr);
    EXPECT_EQ(reader->readRow(), 1);
    EXPECT_EQ(reader->readRow(), 1);
}

TEST_F(TabuloTest, FailuresCarrySqlitesText) {
    Connection* missing = nullptr;
    EXPECT_NE(newConnection((folder / "none.db").c_str(), 0, "unix-dotfile", &missing), 0);
    AutoPtr<Connection> release(missing);
    EXPECT_STREQ(missing->getLastErrorInfo(), "unable to open database file");
    EXPECT_FALSE(std::filesystem::exists(folder / "none.db"));

    std::filesystem::create_symlink(path, folder / "link.db");
    Connection* linked = nullptr;
    EXPECT_NE(newConnection((folder / "link.db").c_str(), NO_LINKS, "unix-dotfile", &linked), 0);
    release.reset(linked);

    auto connection = reading();
    DataReader* reader = nullptr;
    EXPECT_NE(connection->getDataReader("SELECT x FROM nowhere", &reader), 0);
    EXPECT_EQ(reader, nullptr);
    EXPECT_STREQ(connection->getLastErrorInfo(), "no such table: nowhere");
    EXPECT_NE(connection->issueCommand("CREATE TABLE t(a)"), 0);
    EXPECT_STREQ(connection->getLastErrorInfo(), "attempt to write a readonly database");
}

TEST_F(TabuloTest, WaitsForALockAndLeavesNoneBehind) {
    auto first = writing();
    auto second = writing();
    ASSERT_EQ(first->issueCommand("CREATE TABLE t(a)"), 0);
    ASSERT_EQ(first->issueCommand("BEGIN EXCLUSIVE"), 0);
    std::thread release([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        EXPECT_EQ(first->issueCommand("COMMIT"), 0);
    });
    EXPECT_EQ(second->issueCommand("INSERT INTO t VALUES (1), (2)"), 0);
    release.join();

    // A reader that stops half-way would keep writers out for as long as it lives.
    auto third = reading();
    DataReader* made = nullptr;
    ASSERT_EQ(third->getDataReader("SELECT a FROM t", &made), 0);
    AutoPtr<DataReader> reader(made);
    ASSERT_EQ(reader->readRow(), 0);
    third->disconnect();
    EXPECT_EQ(first->issueCommand("INSERT INTO t VALUES (3)"), 0);
}

// A writer dies with its journal on disk: the next reader, which opens the file only
// for reading, must find what was stored and nothing of what was not.
TEST_F(TabuloTest, AReaderRollsBackWhatAKilledWriterLeft) {
    auto connection = writing();
    ASSERT_EQ(connection->issueCommand("CREATE TABLE t(a, b)"), 0);
    ASSERT_EQ(connection->issueCommand("INSERT INTO t VALUES (1, 'stored')"), 0);
    auto reader_from_before = reading();
    ASSERT_EQ(number(*reader_from_before, "SELECT count(*) FROM t"), 1);
    connection.reset();

    const pid_t child = fork();
    if (child == 0) {
        auto writer = writing();
        // With so small a cache the changes reach the file before the commit.
        writer->issueCommand("PRAGMA cache_size=1");
        writer->issueCommand("BEGIN");
        writer->issueCommand(
            "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<2000) "
            "INSERT INTO t SELECT i, randomblob(500) FROM n");
        raise(SIGKILL);
    }
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_TRUE(std::filesystem::exists(path + "-journal"));
    EXPECT_EQ(number(*reader_from_before, "SELECT count(*) FROM t"), 1);
    EXPECT_EQ(number(*reading(), "SELECT count(*) FROM t"), 1);
    EXPECT_EQ(number(*reading(),
                     "SELECT count(*) FROM pragma_integrity_check WHERE integrity_check='ok'"),
              1);
}

// What a killed writer leaves, with the name of a super-journal behind it.
std::string hotJournal(const std::string& database, const std::string& super_journal) {
    const std::string magic = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7";
    std::string journal = magic;
    const auto add = [&](std::uint32_t number) {
        for (int shift = 24; shift >= 0; shift -= 8)
            journal += static_cast<char>(number >> shift);
    };
    constexpr std::uint32_t page = 4096, sector = 512, lock_byte = 1 << 30;
    for (const std::uint32_t number :
         {0u, 0u, static_cast<std::uint32_t>(file_size(std::filesystem::path(database)) / page),
          sector, page})
        add(number);
    journal.resize(sector);
    add(lock_byte / page + 1);
    journal += super_journal;
    add(super_journal.size());
    add(std::accumulate(super_journal.begin(), super_journal.end(), 0u));
    return journal + magic;
}

TEST_F(TabuloTest, NoJournalHasAnotherFileDeleted) {
    ASSERT_EQ(writing()->issueCommand("CREATE TABLE t(a); INSERT INTO t VALUES (1)"), 0);
    const std::string other = folder / "other";
    std::ofstream(other) << "of somebody else";
    for (const bool writes : {false, true}) {
        std::ofstream(path + "-journal") << hotJournal(path, other);
        EXPECT_EQ(number(*(writes ? writing() : reading()), "SELECT a FROM t"), 1);
        EXPECT_FALSE(std::filesystem::exists(path + "-journal"));
        EXPECT_TRUE(std::filesystem::exists(other));
    }
}

TEST_F(TabuloTest, AStrangersFilesBesideADatabaseAreLeftAlone) {
    ASSERT_EQ(writing()->issueCommand("CREATE TABLE t(a); INSERT INTO t VALUES (1)"), 0);
    const std::string planted = folder / "planted";
    const auto owned_by_stranger = [](const std::string& name) {
        std::ofstream(name) << "x";
        return chown(name.c_str(), 65533, 65533) == 0; // only root can make one
    };
    const struct {
        const char* ending;
        std::function<bool(const std::string&)> plant;
    } cases[] = {
        {"-journal", owned_by_stranger},
        {"-wal", owned_by_stranger},
        {"-journal", [](const std::string& name) { return mkfifo(name.c_str(), 0600) == 0; }},
        {"-journal",
         [&](const std::string& name) { return link(planted.c_str(), name.c_str()) == 0; }},
        {"-journal",
         [&](const std::string& name) { return symlink(planted.c_str(), name.c_str()) == 0; }},
    };
    for (const auto& [ending, plant] : cases) {
        std::ofstream(planted) << "x";
        const std::string name = path + ending;
        if (!plant(name))
            continue;
        const auto writer = writing();
        EXPECT_NE(writer->issueCommand("INSERT INTO t VALUES (2)"), 0) << ending;
        EXPECT_NE(std::string(writer->getLastErrorInfo()).find(name), std::string::npos);
        EXPECT_EQ(number(*reading(), "SELECT count(*) FROM t"), -1) << ending;
        EXPECT_EQ(std::filesystem::file_size(planted), 1);
        EXPECT_TRUE(std::filesystem::remove(name));
        EXPECT_EQ(number(*reading(), "SELECT count(*) FROM t"), 1) << ending;
    }
}

// SQLite gives a journal that root opens to the owner of the database: a stranger who won a race
// for its name once would be trusted from then on.
TEST_F(TabuloTest, AStrangersJournalThatComesAndGoesIsNeverOpened) {
    ASSERT_EQ(writing()->issueCommand("CREATE TABLE t(a); INSERT INTO t VALUES (1)"), 0);
    constexpr uid_t STRANGER = 65533;
    const std::string journal = path + "-journal", away = folder / "away";
    std::ofstream(away) << "x";
    if (chown(away.c_str(), STRANGER, STRANGER) != 0)
        GTEST_SKIP() << "only root can make a stranger's file";
    std::atomic<bool> done = false;
    std::thread stranger([&] {
        while (!done) {
            rename(away.c_str(), journal.c_str());
            rename(journal.c_str(), away.c_str());
        }
    });
    for (int i = 0; i < 300; ++i)
        number(*reading(), "SELECT a FROM t");
    done = true;
    stranger.join();
    struct stat file = {};
    EXPECT_EQ(stat(away.c_str(), &file), 0);
    EXPECT_EQ(file.st_uid, STRANGER);
    EXPECT_EQ(number(*reading(), "SELECT a FROM t"), 1);
}

// Two kinds of locks on one file would not keep each other out.
TEST_F(TabuloTest, KeepsItsKindOfLocksWhileAnotherProgramHoldsTheWholeFile) {
    const int file = open(path.c_str(), O_RDWR);
    struct flock whole = {};
    whole.l_type = F_WRLCK;
    ASSERT_EQ(fcntl(file, F_OFD_SETLK, &whole), 0); // holds against this process too
    EXPECT_FALSE(locksWithDotFiles(path.c_str()));
    close(file);
}

TEST_F(TabuloTest, LocksWithFilesWhereTheFileSystemHasNoLocks) {
    EXPECT_FALSE(locksWithDotFiles(path.c_str()));
    no_locks = true;
    EXPECT_TRUE(locksWithDotFiles(path.c_str()));
    auto writer = writing();
    ASSERT_EQ(writer->issueCommand("CREATE TABLE t(a)"), 0);
    ASSERT_EQ(writer->issueCommand("INSERT INTO t VALUES (5)"), 0);
    EXPECT_EQ(number(*reading(), "SELECT a FROM t"), 5);
    const mode_t previous = umask(0);
    EXPECT_EQ(writer->issueCommand("BEGIN IMMEDIATE"), 0);
    umask(previous);
    EXPECT_EQ(std::filesystem::status(path + ".lock").permissions(), std::filesystem::perms(0775));
}

} // namespace tabulo1
