// A thin layer over SQLite: connections, writers with numbered parameters, readers
// with bound columns. An object belongs to one thread at a time. Operations return 0
// on success unless they say otherwise.
#pragma once

#include <memory>
#include <string>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace tabulo1 {

// What a parameter's value or a column's target is.
enum ColumnType {
    INT32 = 1,  // int
    INT64 = 2,  // long
    TEXT = 3,   // the given number of bytes, zero bytes included; parameters only
    STRING = 4, // char* to a text that ends in NUL, or null; columns only
    DOUBLE = 5,
};

class TabuloBase {
public:
    virtual ~TabuloBase() = default;
    TabuloBase(const TabuloBase&) = delete;
    TabuloBase& operator=(const TabuloBase&) = delete;

    // SQLite's text for the last error, with the file beside the database that a stranger has put
    // there, if that is the reason. It stays valid until the next call.
    const char* getLastErrorInfo() const;

protected:
    explicit TabuloBase(std::shared_ptr<sqlite3> database);

    // Readers and writers share it, so that they may outlive their connection.
    std::shared_ptr<sqlite3> database_;

private:
    mutable std::string error_;
};

// A prepared statement with parameters, numbered from 0: $0, $1 ... or a "?" each.
class Statement : public TabuloBase {
public:
    // Copies the value: it may be gone when the statement runs.
    int bindParam(int parameter, ColumnType type, unsigned long size, const void* value);

protected:
    Statement(std::shared_ptr<sqlite3> database, sqlite3_stmt* statement);

    std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> statement_;
};

class DataWriter : public Statement {
public:
    // Runs the statement.
    int writeData();

private:
    friend class Connection;
    using Statement::Statement;
};

class DataReader : public Statement {
public:
    // From now on `readRow` writes the column's value into `target`. Columns count from 0.
    int bindColumn(int column, ColumnType type, unsigned long size, void* target);
    int bindColumn(int column, int& target) { return bindColumn(column, INT32, 4, &target); }
    int bindColumn(int column, long& target) { return bindColumn(column, INT64, 8, &target); }
    int bindColumn(int column, char*& target) { return bindColumn(column, STRING, 8, &target); }

    // 0 when a row was read, 1 when there are no more, any other value on error.
    // Texts stay valid until the next call.
    int readRow();

private:
    friend class Connection;
    using Statement::Statement;

    struct Target {
        int column;
        ColumnType type;
        void* value;
    };
    std::vector<Target> targets_;
    enum { FRESH, READING, DONE } state_ = FRESH;
};

class Connection : public TabuloBase {
public:
    ~Connection() override { disconnect(); }

    // Runs one statement.
    int issueCommand(const char* sql);

    // Prepare one statement. After a failure this connection has the error's text.
    int getDataWriter(const char* sql, DataWriter** out);
    int getDataReader(const char* sql, DataReader** out);

    // Gives up all locks and ends the connection.
    void disconnect();

private:
    friend int newConnection(const char*, unsigned, Connection**);
    friend int newConnection(const char*, unsigned, const char*, Connection**);
    using TabuloBase::TabuloBase;
};

constexpr unsigned NO_LINKS = 1; // a writer refuses a path with a link in it

// Open an existing file, the first to read, the second to write. After a failure
// `out` may be set too: it then carries the error's text. `flags` is 0 or NO_LINKS.
// All who use a file must lock it in the same way, so this library picks the kind
// of locks itself, whatever `vfs` names.
int newConnection(const char* path, unsigned flags, Connection** out);
int newConnection(const char* path, unsigned flags, const char* vfs, Connection** out);

// Whether the file system has no locks of its own, so that the directory "PATH.lock"
// stands for one. It outlives a holder that was killed.
bool locksWithDotFiles(const char* path);

// Holds one of the objects above and releases it.
template <class T>
using AutoPtr = std::unique_ptr<T>;

} // namespace tabulo1
