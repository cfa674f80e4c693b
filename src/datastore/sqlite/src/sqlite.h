// The datastore extension that keeps provider output in one SQLite file, whose
// format doc/database.md tells.
#pragma once

#include "keeve/extension.h"
#include "tabulo/tabulo.h"

#include <string>
#include <vector>

namespace gorv::datastore {

struct SqliteConfig : interface_config {
    SqliteConfig();

    // The file's path with the home directory and variables put in.
    std::string get_source_str() const override;

    bool read_only = true;
    std::string source; // as configured
};

class Sqlite : public interface {
public:
    Sqlite();
    ~Sqlite() override;

    bool is_open() const override { return connection != nullptr; }

    // Takes "read_only=<true|false>|source=<DB Path>". Opened for writing, the file
    // is made when it is missing; opened for reading, it must hold rows, else
    // std::runtime_error says what is wrong.
    int32_t open(const std::string& parameters) override;
    int32_t close() override;

    int insert(const provider::header& header, const std::string& node_names,
               const std::string& stdout_text, const std::string& stderr_text) override;

    // A query that SQLite refuses also closes the datastore.
    int select(std::string query, std::vector<Row>& rows,
               const std::map<std::string, int>& columns) override;
    int select(const std::string& query, const std::vector<Value>& values, std::vector<Row>& rows,
               const std::map<std::string, int>& columns) override;

    int32_t transact(const std::function<bool()>& work) override;

private:
    bool open_read();
    bool open_write();
    // Logs the connection's last error behind the text, then the advice for it.
    void report(const std::string& failure) const;

    SqliteConfig config;
    tabulo1::AutoPtr<tabulo1::Connection> connection;
};

// What a user can do about a database error; empty when there is nothing to say.
std::string translateError(std::string error_text, const std::string& path);

} // namespace gorv::datastore

extern "C" {
gorv::datastore::interface* create();
void destroy(gorv::datastore::interface* extension);
}
