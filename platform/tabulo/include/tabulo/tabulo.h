// A thin layer over SQLite: connections, writers with numbered parameters, readers
// with bound columns. An object belongs to one thread at a time. Operations return 0
// on success unless they say otherwise.
#pragma once

#include <map>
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
    DOUBLE = 5, // double
};

class TabuloBase {
public:
    virtual ~TabuloBase() = default;

    // SQLite's text for the last error.
    const char* getLastErrorInfo() const;

protected:
    explicit TabuloBase(std::shared_ptr<sqlite3> database) : database_(std::move(database)) {}

    // The connection lives as long as any of its readers and writers.
    std::shared_ptr<sqlite3> database_;
};

// A prepared statement with parameters $0, $1 ...
class Statement : public TabuloBase {
public:
    // Copies the value, so that it may be gone when the statement runs.
    int bindParam(int parameter, ColumnType type, unsigned long size, void* value);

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
    // Columns count from 0. `readRow` writes the column's value into `target`.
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
};

class Connection : public TabuloBase {
public:
    // Runs one statement.
    int issueCommand(const char* sql);

    // Prepare one statement. After a failure this connection has the error's text.
    int getDataWriter(const char* sql, DataWriter** out);
    int getDataReader(const char* sql, DataReader** out);

    // Ends the connection as soon as its readers and writers are gone.
    void disconnect();

private:
    friend int newConnection(const char*, unsigned, Connection**);
    friend int newConnection(const char*, unsigned, const char*, Connection**);
    using TabuloBase::TabuloBase;
};

// Open an existing file, the first to read it, the second to write it. `out` may be
// set after a failure too: it then carries the error's text. `flags` has no meaning.
// The library picks the kind of locks itself, whatever `vfs` names, since all who use
// a file must use the same.
int newConnection(const char* path, unsigned flags, Connection** out);
int newConnection(const char* path, unsigned flags, const char* vfs, Connection** out);

// True when the file's locks are files beside it ("FILE.lock"), because the file system
// has no others. Such a lock outlives a holder that was killed.
bool locksWithDotFiles(const char* path);

// Holds one of the objects above and releases it.
template <class T>
using AutoPtr = std::unique_ptr<T>;

} // namespace tabulo1
