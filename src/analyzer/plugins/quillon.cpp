// The quillon suite of MPI micro-benchmarks: providers "quillon_latency" and so on to the
// classes QUILLON_POINT_TO_POINT and QUILLON_COLLECTIVES. Whether a node has the program
// stands in QUILLON_LATENCY_TOOL and so on.
#include "mpi/programs.h"
#include "mpi/suite_plugin.h"
#include "trindle/strings.h"

#include <cmath>
#include <cstdint>

namespace gorv::analyzer {

using mpi::Table;

namespace {

// What was measured with messages of one size.
struct Result {
    std::string size;
    std::vector<double> values;
};

struct Output {
    std::string title;
    std::string version;
    std::vector<std::string> columns; // of collective programs, without the size
    std::vector<Result> results;
};

bool is_collective(Table table) {
    return table == Table::blocking || table == Table::non_blocking;
}

std::optional<Result> read_result(std::string_view line, Table table) {
    const std::size_t count = table == Table::blocking ? 4 : table == Table::non_blocking ? 7 : 1;
    const auto fields = words(line);
    const auto size = number<std::uint64_t>(fields.empty() ? "" : fields[0]);
    if (!size || fields.size() <= count)
        return std::nullopt;
    Result result{std::to_string(*size), {}};
    const bool has_rate =
        (table == Table::bandwidth || table == Table::message_rate) && fields.size() > 2;
    for (std::size_t i = 1; i <= count + has_rate; ++i)
        if (const auto value = number<double>(fields[i]))
            result.values.push_back(*value);
        else
            return std::nullopt;
    return result;
}

// The titles of a collective program's columns, if they are the usual ones.
std::vector<std::string> read_columns(std::string_view header, Table table) {
    static const std::regex RE_BLOCKING_COLUMNS(
        R"(^#\s*Size\s*(Avg\s*Latency\(us\))\s*(Min\s*Latency\(us\)))"
        R"(\s*(Max\s*Latency\(us\))\s*(Iterations))");
    static const std::regex RE_NONBLOCKING_COLUMNS(
        R"(^#\s*Size\s*(Overall\(us\))\s*(Compute\(us\))\s*(Coll\.\s*Init\(us\)))"
        R"(\s*(MPI_Test\(us\))\s*(MPI_Wait\(us\))\s*(Pure\s*Comm\.\(us\))\s*(Overlap\(%\)))");
    if (!is_collective(table))
        return {};
    auto columns =
        match(header, table == Table::blocking ? RE_BLOCKING_COLUMNS : RE_NONBLOCKING_COLUMNS);
    if (!columns.empty())
        columns.erase(columns.begin()); // the whole match
    return columns;
}

// Of several tables the last one counts.
Output parse_benchmark_run_info(const std::string& text, Table table) {
    static const std::regex RE_BENCHMARK_HEADER(R"(^#\s*(\S.*)v([0-9]+\.[0-9]+\.[0-9]+))");
    Output output;
    bool in_table = false;
    for (const std::string_view line : lines(text))
        if (contains(line, "# OSU")) {
            if (const auto groups = match(line, RE_BENCHMARK_HEADER); !groups.empty()) {
                output.title = trimmed(groups[1]);
                output.version = groups[2];
            }
        } else if (contains(line, "# Size")) {
            in_table = true;
            output.columns = read_columns(line, table);
            output.results.clear();
        } else if (in_table) {
            if (auto result = read_result(line, table))
                output.results.push_back(std::move(*result));
        }
    return output;
}

std::string whole_number(double value) {
    const std::string text = std::to_string(std::trunc(value));
    return text.substr(0, text.find('.'));
}

// Sizes, titles and values side by side; each size stands there once for every column.
std::string collective_lists(const Output& output, Table table) {
    std::string sizes, titles, values;
    for (const Result& result : output.results) {
        for (const std::string& column : output.columns) {
            sizes += ' ' + result.size;
            titles += ' ' + quoted(column);
        }
        for (std::size_t i = 0; i < result.values.size(); ++i) {
            const bool is_count = table == Table::blocking && i == 3;
            const double value = result.values[i];
            values += ' ' + (is_count ? whole_number(value) : std::to_string(value));
        }
    }
    return mpi::list_slot("data-size", sizes) + mpi::list_slot("test-parameter", titles) +
           mpi::list_slot("values", values);
}

std::string point_to_point_lists(const Output& output, Table table) {
    std::string sizes, values, rates;
    for (const Result& result : output.results) {
        const char* const blank = sizes.empty() ? "" : " ";
        sizes += blank + result.size;
        values += blank + std::to_string(result.values[0]);
        if (result.values.size() > 1 && result.values[1] != 0)
            rates += blank + std::to_string(result.values[1]);
    }
    return mpi::list_slot("data-size", sizes) +
           mpi::list_slot(table == Table::latency ? "latency" : "bandwidth", values) +
           (table == Table::message_rate ? mpi::list_slot("message-rate", rates) : "");
}

} // namespace

class Quillon : public mpi::SuitePlugin {
public:
    explicit Quillon(void* context) : SuitePlugin(context, "quillon") {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const mpi::Program& program : mpi::programs)
            if (program.in_quillon)
                parse_provider(program);
        return true;
    }

private:
    void parse_provider(const mpi::Program& program) {
        const std::string fact_name = std::string("QUILLON_") + program.name;
        const std::string provider = str::lower(fact_name);
        for (const Row& row : rows(provider)) {
            const Node* node = find_node(row.hostname);
            if (!node)
                continue;
            const std::string not_found = "GORV_LOCATION_NOT_FOUND";
            const bool is_missing =
                contains(row.stderr, not_found) || contains(row.stderr, "command not found");
            send(fact_name + "_TOOL", row,
                 {{"subcluster", node->subcluster},
                  {"architecture", node->architecture},
                  {"toolnames", is_missing ? DpMulti() : list(std::vector{provider})}});

            const Output output = parse_benchmark_run_info(row.stdout, program.table);
            const bool collective = is_collective(program.table);
            std::set<std::string> hosts(row.node_names.begin(), row.node_names.end());
            hosts.erase("");
            if (hosts.empty())
                log::ErrorLog(log::DEBUG) << "Error parsing QUILLON provider names: no nodes "
                                             "found in inner map list.";
            keep(row, hosts,
                 {.class_name = collective ? "QUILLON_COLLECTIVES" : "QUILLON_POINT_TO_POINT",
                  .provider = fact_name,
                  .test_name = output.title,
                  .version_slot = "(test-version " + output.version + ") ",
                  .error = is_missing ? not_found : "",
                  .lists = collective ? collective_lists(output, program.table)
                                      : point_to_point_lists(output, program.table),
                  .result = row.exit_status == 0 ? "PASS" : "FAIL"});
        }
        send_runs();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Quillon)
