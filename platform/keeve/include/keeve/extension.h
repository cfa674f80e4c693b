// Datastore extensions: what a back end offers, and the record in which a
// result reaches it.
#pragma once

#include "model/datastore.h"
#include "model/result_header.h"
#include "model/row.h"

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <variant>
#include <vector>

namespace gorv::datastore {

// A value for one parameter of a statement.
using Value = std::variant<std::string, int64_t, double>;

// One provider result to be stored.
struct WriteData : ParameterType {
    std::string stdout;
    std::string stderr;
    provider::header header{};
    std::string node_names; // joined with commas
    ParameterType* secondary_parameters = nullptr;
};

// What all back ends have in common.
class DataStoreExtension {
public:
    static constexpr int32_t OPERATION_SUCCESSFULL = 0;
    static constexpr int32_t OPERATION_UNSUCCESSFULL = 1;
    static constexpr int32_t UNSUPPORTED_OPERATION = 2;

    virtual ~DataStoreExtension() = default;

    uint64_t get_version() const { return version; }
    const std::string& get_name() const { return name; }
    void set_name(const std::string& new_name) { name = new_name; }
    DatabaseType getType() const { return type; }

protected:
    uint64_t version = 0;
    std::string name;
    DatabaseType type = DatabaseType::SQLITE;
};

// The operations of `control` that store one result, and several of them at once.
inline constexpr uint16_t STORE_RESULT = 515;
inline constexpr uint16_t STORE_RESULTS = 516;

// Base of the extensions that store and select rows. An extension's file exports
// `create()` and `destroy(object)` with C linkage; only this library calls the
// operations, in the order open, control and selects, close. The selects append
// to `rows`, in no certain order, and return 1, or 0 on failure. Their queries are SQLite's SQL on
// the view `gorv_1` (keeve/schema.h), `WITH RECURSIVE` included.
class interface : public DataStoreExtension {
public:
    virtual bool is_open() const = 0;

    // STORE_RESULT takes the WriteData in `out` and keeps no pointer to it. STORE_RESULTS takes
    // a vector of them, and stores all or none: where each row costs a wait for the disk, that
    // is much faster.
    virtual int32_t control(uint16_t operation, const void* in, void* out, void* extra);

    // Returns one of the status values; may throw std::runtime_error.
    virtual int32_t open(const std::string& parameters) = 0;
    virtual int32_t close() = 0;

    // Returns 1 when the row is stored, else 0. Its Unique_timestamp is that of
    // DataStoreParseUtility (keeve/datastore.h), not the header's.
    virtual int insert(const provider::header& header, const std::string& node_names,
                       const std::string& stdout_text, const std::string& stderr_text) = 0;

    // Every row of the providers. No providers or no host: all of them.
    virtual int select_provider(std::vector<std::string> providers, std::vector<Row>& rows,
                                std::string host);

    // Runs one query; `columns` says in which result column a row's field stands.
    // Throws std::invalid_argument for a query that the database refuses.
    virtual int select(std::string query, std::vector<Row>& rows,
                       const std::map<std::string, int>& columns) = 0;

    // The rows that each provider, host and option set stored in its last run.
    virtual int get_latest_rows_provider(std::vector<std::string> providers, std::vector<Row>& rows,
                                         std::vector<std::string> hosts);

    // The rows of the last run of all.
    virtual int get_latest_collect_rows(std::vector<std::string> providers, std::vector<Row>& rows,
                                        std::vector<std::string> hosts);

    // As `select` above, with values for the query's parameters in their order.
    virtual int select(const std::string& query, const std::vector<Value>& values,
                       std::vector<Row>& rows, const std::map<std::string, int>& columns) = 0;

    // Keeps all that the work inserts when it returns true, else nothing. A back end may not
    // have it.
    virtual int32_t transact(const std::function<bool()>& work);

protected:
    std::string latest_uname_query;
};

// What a back end keeps of its parameters.
struct interface_config {
    virtual ~interface_config() = default;

    // Where the data lies, for people to read.
    virtual std::string get_source_str() const = 0;

    std::string name;
    DatabaseType backend = DatabaseType::SQLITE;
};

} // namespace gorv::datastore
