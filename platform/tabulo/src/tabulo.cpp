#include "tabulo/tabulo.h"

#include "files.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <string>
#include <thread>
#include <utility>

namespace tabulo1 {

namespace {

using Database = std::shared_ptr<sqlite3>;

struct Handle {
    Handle() = default;
    Handle(const Handle&) = delete;
    Handle& operator=(const Handle&) = delete;
    ~Handle() { sqlite3_close_v2(database); }

    sqlite3* database = nullptr;
    bool writes = false;
    int changesAtFailure = -1;
};

// SQLite's own waiting pauses for up to 100 ms between two tries; beside a busy
// writer a reader would then hardly ever find the gap.
int waitForLock(void* context, int tries) {
    constexpr int LIMIT = 30'000;
    // A writer that has waited in vain waits no more until it could write again: with
    // thousands of rows to store it would hang for days.
    auto& handle = *static_cast<Handle*>(context);
    const int changes = sqlite3_total_changes(handle.database);
    if (handle.writes && handle.changesAtFailure == changes)
        return 0;
    if (tries == LIMIT) {
        handle.changesAtFailure = changes;
        return 0;
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return 1;
}

std::pair<int, Database> open(const char* path, int mode) {
    // With a directory in front, no name is taken for a URI or a database in memory.
    const std::string file = path[0] == '/' ? path : std::string("./") + path;
    const auto handle = std::make_shared<Handle>();
    const int status = sqlite3_open_v2(file.c_str(), &handle->database, mode,
                                       guardedFiles(locksWithDotFiles(path)));
    if (handle->database == nullptr)
        return {status, nullptr};
    handle->writes = mode & SQLITE_OPEN_READWRITE;
    sqlite3_busy_handler(handle->database, waitForLock, handle.get());
    // Views and triggers of a file from elsewhere call no function that does more than compute.
    sqlite3_db_config(handle->database, SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);
    // The first statement fails where a journal names a super-journal, but has used it up.
    if (status == SQLITE_OK && handle->writes)
        sqlite3_exec(handle->database, "SELECT 1 FROM sqlite_master", nullptr, nullptr, nullptr);
    return {status, Database(handle, handle->database)};
}

// A writer that was killed leaves a journal, which must be rolled back before the
// file can be read. A connection that may only read can't do it.
bool rollBackJournal(const char* path) {
    auto [status, database] = open(path, SQLITE_OPEN_READWRITE);
    return status == SQLITE_OK && sqlite3_db_readonly(database.get(), "main") == 0 &&
           sqlite3_exec(database.get(), "SELECT 1 FROM sqlite_master", nullptr, nullptr, nullptr) ==
               SQLITE_OK;
}

template <class Read>
int readWithRollBack(sqlite3* database, Read read) {
    const int status = read();
    if ((status & 0xff) == SQLITE_READONLY &&
        rollBackJournal(sqlite3_db_filename(database, "main")))
        return read();
    return status;
}

} // namespace

TabuloBase::TabuloBase(Database database) : database_(std::move(database)) {}

const char* TabuloBase::getLastErrorInfo() const {
    const char* text = sqlite3_errmsg(database_.get());
    const int error = sqlite3_errcode(database_.get());
    const char* path = sqlite3_db_filename(database_.get(), "main");
    const std::string file =
        path && (error == SQLITE_CANTOPEN || error == SQLITE_READONLY) ? strangersFile(path) : "";
    if (file.empty())
        return text;
    error_ = std::string(text) + ": " + file + " is a link or a FIFO, or belongs to another user";
    return error_.c_str();
}

Statement::Statement(Database database, sqlite3_stmt* statement)
    : TabuloBase(std::move(database)), statement_(statement, sqlite3_finalize) {}

int Statement::bindParam(int parameter, ColumnType type, unsigned long size, const void* value) {
    sqlite3_stmt* statement = statement_.get();
    const int index = parameter + 1;
    switch (type) {
    case INT32:
        return sqlite3_bind_int(statement, index, *static_cast<const int*>(value));
    case INT64:
        return sqlite3_bind_int64(statement, index, *static_cast<const long*>(value));
    case DOUBLE:
        return sqlite3_bind_double(statement, index, *static_cast<const double*>(value));
    case TEXT:
        return sqlite3_bind_text64(statement, index, static_cast<const char*>(value), size,
                                   SQLITE_TRANSIENT, SQLITE_UTF8);
    case STRING:
        break;
    }
    return SQLITE_MISUSE;
}

int DataWriter::writeData() {
    const int status = sqlite3_step(statement_.get());
    sqlite3_reset(statement_.get());
    return status == SQLITE_DONE ? 0 : status;
}

int DataReader::bindColumn(int column, ColumnType type, unsigned long, void* target) {
    if (type == TEXT || column < 0 || column >= sqlite3_column_count(statement_.get()))
        return SQLITE_MISUSE;
    targets_.push_back({column, type, target});
    return 0;
}

int DataReader::readRow() {
    sqlite3_stmt* statement = statement_.get();
    if (state_ == DONE)
        return 1; // another step would begin again
    const auto step = [statement] { return sqlite3_step(statement); };
    const int status = state_ == FRESH ? readWithRollBack(database_.get(), step) : step();
    state_ = status == SQLITE_ROW ? READING : DONE;
    if (status == SQLITE_DONE)
        return 1;
    if (status != SQLITE_ROW)
        return -1; // SQLite's own numbers hold a 1

    for (const auto& [column, type, value] : targets_) {
        if (type == INT32)
            *static_cast<int*>(value) = sqlite3_column_int(statement, column);
        else if (type == INT64)
            *static_cast<long*>(value) = sqlite3_column_int64(statement, column);
        else if (type == DOUBLE)
            *static_cast<double*>(value) = sqlite3_column_double(statement, column);
        else
            *static_cast<const unsigned char**>(value) = sqlite3_column_text(statement, column);
    }
    return 0;
}

int Connection::issueCommand(const char* sql) {
    return sqlite3_exec(database_.get(), sql, nullptr, nullptr, nullptr);
}

int Connection::getDataWriter(const char* sql, DataWriter** out) {
    sqlite3_stmt* statement = nullptr;
    const int status = sqlite3_prepare_v2(database_.get(), sql, -1, &statement, nullptr);
    *out = status == SQLITE_OK ? new DataWriter(database_, statement) : nullptr;
    return status;
}

int Connection::getDataReader(const char* sql, DataReader** out) {
    sqlite3_stmt* statement = nullptr;
    const int status = readWithRollBack(database_.get(), [&] {
        return sqlite3_prepare_v2(database_.get(), sql, -1, &statement, nullptr);
    });
    *out = status == SQLITE_OK ? new DataReader(database_, statement) : nullptr;
    return status;
}

void Connection::disconnect() {
    if (database_ == nullptr)
        return;
    for (sqlite3_stmt* left = nullptr;
         (left = sqlite3_next_stmt(database_.get(), left)) != nullptr;)
        sqlite3_reset(left);
    database_.reset();
}

int newConnection(const char* path, unsigned, Connection** out) {
    auto [status, database] = open(path, SQLITE_OPEN_READONLY);
    *out = database ? new Connection(std::move(database)) : nullptr;
    return status;
}

int newConnection(const char* path, unsigned flags, const char*, Connection** out) {
    // No CREATE: a typing error makes no database.
    auto [status, database] =
        open(path, SQLITE_OPEN_READWRITE | (flags & NO_LINKS ? SQLITE_OPEN_NOFOLLOW : 0));
    *out = database ? new Connection(std::move(database)) : nullptr;
    return status;
}

bool locksWithDotFiles(const char* path) {
    // Closing the file gives up every lock that this process has on it: no
    // statement may be running on it in another thread.
    const int file = ::open(path, O_RDONLY | O_NONBLOCK | O_CLOEXEC); // it may be a FIFO
    if (file < 0)
        return false;
    struct flock lock = {};
    lock.l_type = F_RDLCK;
    lock.l_len = 1; // SQLite never locks the first byte
    // Another program's lock, as of a backup, only shows that locks work.
    const bool refused = fcntl(file, F_SETLK, &lock) != 0 && errno != EAGAIN && errno != EACCES;
    close(file);
    return refused;
}

} // namespace tabulo1
