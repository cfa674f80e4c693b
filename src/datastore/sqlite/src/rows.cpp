// Results become rows, and rows are read back.
#include "base64.h"
#include "keeve/datastore.h"
#include "keeve/schema.h"
#include "sqlite.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <span>
#include <stdexcept>

namespace gorv::datastore {

namespace {

// Binds all values in their order; false when one can't be bound.
bool bind_values(tabulo1::Statement& statement, const std::vector<Value>& values) {
    struct Binder {
        tabulo1::Statement& statement;
        int parameter;
        int operator()(const std::string& text) const {
            return statement.bindParam(parameter, tabulo1::TEXT, text.size(), text.data());
        }
        int operator()(int64_t number) const {
            return statement.bindParam(parameter, tabulo1::INT64, sizeof number, &number);
        }
        int operator()(double number) const {
            return statement.bindParam(parameter, tabulo1::DOUBLE, sizeof number, &number);
        }
    };
    for (size_t i = 0; i < values.size(); ++i)
        if (std::visit(Binder{statement, static_cast<int>(i)}, values[i]) != 0)
            return false;
    return true;
}

template <size_t size>
std::string text(const char (&field)[size]) {
    return {field, strnlen(field, size)};
}

// A text of the database is read up to its first NUL, so output with one is stored as Base64.
provider::encoding encoding_of(const std::string& output, const std::string& errors,
                               provider::encoding wanted) {
    const bool has_nul = output.find('\0') != output.npos || errors.find('\0') != errors.npos;
    return has_nul ? provider::ENCODING_BASE64 : wanted;
}

// Captured output as it is stored. The size comes from outside and may be wrong.
std::string encoded(const std::string& output, int64_t size, provider::encoding encoding) {
    if (encoding != provider::ENCODING_BASE64)
        return output;
    // What is cut at four gigabytes is still too large for a column.
    const size_t longest =
        std::min<size_t>(output.size(), std::numeric_limits<unsigned int>::max());
    const auto length = std::clamp<int64_t>(size, 0, static_cast<int64_t>(longest));
    return base64_encode(reinterpret_cast<const unsigned char*>(output.data()),
                         static_cast<unsigned int>(length));
}

// A column's value as it is written.
Value value_of(const Row& row, const Column& column) {
    struct Reader {
        const Row& row;
        Value operator()(std::vector<std::string> Row::*list) const {
            return str::vect_to_str(row.*list, ",");
        }
        Value operator()(std::string Row::*text) const { return row.*text; }
        Value operator()(double Row::*number) const { return row.*number; }
        Value operator()(int32_t Row::*number) const { return int64_t{row.*number}; }
        Value operator()(time_t Row::*number) const { return int64_t{row.*number}; }
    };
    return std::visit(Reader{row}, column.field);
}

// Reads a query's rows one by one into the same record.
class RowReader {
public:
    RowReader(tabulo1::DataReader& reader, const std::map<std::string, int>& columns)
        : reader_(reader) {
        texts_.reserve(columns.size()); // the reader holds their addresses
        for (const auto& [key, column] : columns) {
            const auto found = std::ranges::find(COLUMNS, str::lower(key), [](const Column& known) {
                return str::lower(known.name);
            });
            if (found == std::end(COLUMNS))
                log::ErrorLog(log::WARNING) << "Unrecognized key: " << key;
            else
                std::visit([&, number = column](auto field) { bind(number, field); }, found->field);
        }
    }

    // As DataReader::readRow.
    int next() {
        const int status = reader_.readRow();
        if (status == 0)
            for (const auto& [member, text] : texts_)
                take(member, text == nullptr ? "" : text);
        return status;
    }

    const Row& row() const { return row_; }

private:
    using TextMember = std::variant<std::string Row::*, std::vector<std::string> Row::*>;

    void bind(int column, int32_t Row::*member) { reader_.bindColumn(column, row_.*member); }
    void bind(int column, time_t Row::*member) { reader_.bindColumn(column, row_.*member); }
    void bind(int column, double Row::*member) {
        reader_.bindColumn(column, tabulo1::DOUBLE, sizeof(double), &(row_.*member));
    }
    void bind(int column, TextMember member) {
        texts_.emplace_back(member, nullptr);
        reader_.bindColumn(column, texts_.back().second);
    }

    void take(TextMember member, const char* text) {
        if (const auto* list = std::get_if<std::vector<std::string> Row::*>(&member)) {
            std::vector<std::string> names = str::split(text, ',');
            std::transform(names.begin(), names.end(), names.begin(), str::stripws);
            row_.*(*list) = std::move(names);
            return;
        }
        const auto field = std::get<std::string Row::*>(member);
        const bool output = field == &Row::stdout || field == &Row::stderr;
        if (output && row_.encoding == provider::ENCODING_BASE64) {
            const std::vector<unsigned char> bytes = base64_decode(text);
            (row_.*field).assign(bytes.begin(), bytes.end());
        } else {
            row_.*field = text;
        }
    }

    tabulo1::DataReader& reader_;
    std::vector<std::pair<TextMember, char*>> texts_;
    Row row_;
};

} // namespace

int Sqlite::insert(const provider::header& header, const std::string& node_names,
                   const std::string& stdout_text, const std::string& stderr_text) {
    if (!is_open())
        return 0;
    Row row;
    row.provider = text(header.name);
    row.hostname = text(header.hostname);
    row.num_nodes = header.num_nodes;
    row.node_names = {node_names};
    row.exit_status = header.ret;
    row.timestamp = header.timestamp.tv_sec;
    row.duration = header.duration;
    const auto encoding = encoding_of(stdout_text, stderr_text, header.encoding);
    row.encoding = encoding;
    row.stdout = encoded(stdout_text, header.stdout_size, encoding);
    row.stderr = encoded(stderr_text, header.stderr_size, encoding);
    row.OptionID = text(header.OptionID);
    row.version = header.version;
    row.username = text(header.username);
    row.unique_timestamp = DataStoreParseUtility::get_unique_timestamp();

    std::vector<std::string> names, places;
    std::vector<Value> values;
    for (const Column& column : std::span(COLUMNS).subspan(1)) { // SQLite numbers the rows
        names.emplace_back(column.name);
        places.emplace_back("?");
        values.push_back(value_of(row, column));
    }
    const std::string sql = "INSERT INTO " + table_name + " (" + str::vect_to_str(names, ", ") +
                            ") values (" + str::vect_to_str(places, ", ") + ")";
    tabulo1::DataWriter* made = nullptr;
    if (connection->getDataWriter(sql.c_str(), &made) != 0) {
        report("Database writer creation error: ");
        return 0;
    }
    const tabulo1::AutoPtr<tabulo1::DataWriter> writer(made);

    if (!bind_values(*writer, values) || writer->writeData() != 0) {
        log::ErrorLog(log::ERROR) << "Database insertion error: " << writer->getLastErrorInfo();
        return 0;
    }
    return 1;
}

int32_t Sqlite::transact(const std::function<bool()>& work) {
    if (!is_open() || connection->issueCommand("BEGIN IMMEDIATE") != 0)
        return OPERATION_UNSUCCESSFULL;
    try {
        if (work() && connection->issueCommand("COMMIT") == 0)
            return OPERATION_SUCCESSFULL;
    } catch (...) {
        // Left open, it would take in all later rows, and none of them would reach the file.
        connection->issueCommand("ROLLBACK");
        throw;
    }
    connection->issueCommand("ROLLBACK");
    return OPERATION_UNSUCCESSFULL;
}

int Sqlite::select(std::string query, std::vector<Row>& rows,
                   const std::map<std::string, int>& columns) {
    return select(query, {}, rows, columns);
}

int Sqlite::select(const std::string& query, const std::vector<Value>& values,
                   std::vector<Row>& rows, const std::map<std::string, int>& columns) {
    if (!is_open())
        return 0;
    tabulo1::DataReader* made = nullptr;
    if (connection->getDataReader(query.c_str(), &made) != 0) {
        const std::string error = connection->getLastErrorInfo();
        connection.reset();
        throw std::invalid_argument("error getting reader " + error + "\n");
    }
    const tabulo1::AutoPtr<tabulo1::DataReader> reader(made);
    if (!bind_values(*reader, values))
        return 0;

    RowReader result(*reader, columns);
    int status = 0;
    while ((status = result.next()) == 0)
        rows.push_back(result.row());
    if (status == 1)
        return 1;
    report("Database selection error: ");
    return 0;
}

} // namespace gorv::datastore
