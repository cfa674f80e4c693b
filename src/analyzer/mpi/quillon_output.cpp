#include "mpi/quillon_output.h"

#include "common/text.h"
#include "mpi/startup.h"
#include "wessel/missing_program.h"

namespace gorv::analyzer::mpi {

const Pattern RE_BENCHMARK_HEADER(R"(^#\s*(\S.*)(v((([0-9]+)\.){2}([0-9]+))))");
const Pattern RE_PAIRS_WINDOW(
    R"(^#\s*\[\s*(pairs):\s*([0-9]+)\s*\]\s*\[\s*(window\s*size):\s*([0-9]+)\s*\])");
const Pattern RE_PT2PT_COLUMNS(
    R"(^#\s*(Size)\s*(((Bandwidth|Latency))\s*)?(\(?MB/s\)?|\(us\))\s*(Messages/s)?)");
const Pattern RE_BLOCKING_COLUMNS(R"(^#\s*(Size)\s*(Avg\s*Latency\(us\))\s*(Min\s*Latency\(us\)))"
                                  R"(\s*(Max\s*Latency\(us\))\s*(Iterations))");
const Pattern RE_NONBLOCKING_COLUMNS(
    R"(^#\s*(Size)\s*(Overall\(us\))\s*(Compute\(us\))\s*(Coll\.\s*Init\(us\)))"
    R"(\s*(MPI_Test\(us\))\s*(MPI_Wait\(us\))\s*(Pure\s*Comm\.\(us\))\s*(Overlap\(%\)))");

namespace {

// The titles of a collective program's columns, if they are the usual ones.
std::vector<std::string> read_columns(std::string_view header, Table table) {
    if (table != Table::blocking && table != Table::non_blocking)
        return {};
    auto columns =
        match(header, table == Table::blocking ? RE_BLOCKING_COLUMNS : RE_NONBLOCKING_COLUMNS);
    if (!columns.empty())
        columns.erase(columns.begin(), columns.begin() + 2); // the whole match and the size
    return columns;
}

bool read_figure(std::string_view field, double& value) {
    const auto found = number<double>(field);
    value = found.value_or(0);
    return found.has_value();
}

// A count is printed like any other figure.
bool read_figure(std::string_view field, std::uint64_t& count) {
    double value = 0;
    if (!read_figure(field, value) || value < 0 || value >= 0x1p64)
        return false;
    count = std::uint64_t(value);
    return true;
}

// Adds a line that begins with a size and these figures to the list.
template <class Line, class... Figures>
void add_line(std::vector<std::shared_ptr<Line>>& list, const std::vector<std::string_view>& fields,
              Figures Line::*... figures) {
    const auto size =
        fields.size() > sizeof...(figures) ? number<std::uint64_t>(fields[0]) : std::nullopt;
    if (!size)
        return;
    Line line{.size = *size};
    if (auto field = fields.begin(); (read_figure(*++field, line.*figures) && ...))
        list.push_back(std::make_shared<Line>(line));
}

// The lines behind the titles of a table.
void parse_benchmark_metrics(Lines lines, QuillonData& data, TestTypes type) {
    using Pair = QuillonPointToPointData;
    using Blocking = QuillonBlockingCollectiveData;
    using NonBlocking = QuillonNonBlockingCollectiveData;
    const Table table = programs[type].table;
    for (const std::string_view line : lines) {
        const auto fields = words(line);
        if (type == LATENCY)
            add_line(data.point_to_point, fields, &Pair::latency);
        else if (table == Table::point_to_point && fields.size() > 2 &&
                 fields[2] != "Pass") // so a validated run ends its lines
            add_line(data.point_to_point, fields, &Pair::bandwidth, &Pair::message_rate);
        else if (table == Table::point_to_point)
            add_line(data.point_to_point, fields, &Pair::bandwidth);
        else if (table == Table::blocking)
            add_line(data.blocking, fields, &Blocking::avg_latency, &Blocking::min_latency,
                     &Blocking::max_latency, &Blocking::iterations);
        else if (table == Table::non_blocking)
            add_line(data.non_blocking, fields, &NonBlocking::overall, &NonBlocking::compute,
                     &NonBlocking::coll_init, &NonBlocking::mpi_test, &NonBlocking::mpi_wait,
                     &NonBlocking::pure_comm, &NonBlocking::overlap);
    }
}

} // namespace

DpMulti check_tool_presence(const datastore::Row& row, const std::string& tool) {
    DpMulti tools;
    if (!analysis::missing_program(row))
        tools.append(tool);
    return tools;
}

QuillonData parse_benchmark_run_info(const datastore::Row& row, const Node& node, TestTypes type) {
    QuillonData data;
    data.node = std::make_shared<NodeData>(
        row, node, std::string(analysis::missing_program(row) ? analysis::NOT_FOUND : ""));
    data.base = std::make_shared<QuillonBaseData>();
    QuillonBaseData& base = *data.base;
    base.status = row.exit_status == 0 ? "PASS" : "FAIL";

    const auto output = lines(row.stdout);
    Lines table; // from its titles on
    for (std::size_t i = 0; i < output.size(); ++i) {
        const std::string_view line = output[i];
        if (contains(line, "# OSU")) {
            if (const auto groups = match(line, RE_BENCHMARK_HEADER); !groups.empty()) {
                base.name = trimmed(groups[1]);
                base.version = groups[3];
            }
        } else if (contains(line, "pairs")) {
            if (const auto groups = match(line, RE_PAIRS_WINDOW); !groups.empty()) {
                base.pairs = number<std::int64_t>(groups[2]).value_or(0);
                base.window_size = number<std::int64_t>(groups[4]).value_or(0);
            }
        } else if (contains(line, "# Size")) {
            table = Lines(output).subspan(i);
        }
    }
    if (!table.empty()) {
        base.columns = read_columns(table.front(), programs[type].table);
        parse_benchmark_metrics(table.subspan(1), data, type);
    }
    return data;
}

} // namespace gorv::analyzer::mpi
