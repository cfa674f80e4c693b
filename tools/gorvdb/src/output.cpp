#include "output.h"

#include "trindle/strings.h"

#include <algorithm>
#include <ctime>
#include <iostream>
#include <string_view>

using gorv::datastore::Column;
using gorv::datastore::COLUMNS;
using gorv::datastore::Row;

namespace {

std::string time_text(time_t seconds) {
    const std::string number = std::to_string(seconds);
    char text[80];
    tm parts{};
    if (gmtime_r(&seconds, &parts) == nullptr || strftime(text, sizeof text, "%c UTC", &parts) == 0)
        return number;
    return number + " : " + text;
}

// The captured outputs come behind the shorter fields.
std::vector<Column> fields() {
    std::vector<Column> result(std::begin(COLUMNS), std::end(COLUMNS));
    const auto place = [&](std::string_view name) {
        return std::ranges::find(result, name, &Column::name);
    };
    std::rotate(place("STDOUT"), place("OptionID"), place("Unique_timestamp"));
    return result;
}

bool is_output(const Column& column) {
    return column.name == std::string_view("STDOUT") || column.name == std::string_view("STDERR");
}

void print_value(std::ostream& out, const Row& row, const Column& column) {
    struct Printer {
        std::ostream& out;
        const Row& row;
        void operator()(std::vector<std::string> Row::*list) const {
            for (const std::string& item : row.*list)
                out << item << " ; ";
        }
        void operator()(std::string Row::*text) const { out << row.*text; }
        void operator()(double Row::*number) const { out << row.*number; }
        void operator()(std::int32_t Row::*number) const { out << row.*number; }
        void operator()(std::time_t Row::*time) const { out << time_text(row.*time); }
    };
    std::visit(Printer{out, row}, column.field);
}

template <class Print>
void for_each_shown(const Format& format, Print print) {
    static const std::vector<Column> all = fields();
    for (const Column& column : all)
        if (gorv::str::in_vect(format.fields, column.name))
            print(column);
}

struct Output {
    std::string_view text;
    bool brief;
};

Output output(const Column& column, const Row& row, const Format& format) {
    const bool is_stdout = column.name == std::string_view("STDOUT");
    const bool brief = is_stdout ? format.brief_stdout : format.brief_stderr;
    const std::string_view text = is_stdout ? row.stdout : row.stderr;
    return {brief ? text.substr(0, BRIEF_LENGTH) : text, brief};
}

} // namespace

void print_csv_header(const Format& format) {
    std::string line;
    for_each_shown(format, [&](const Column& column) { line += std::string(column.name) + ","; });
    std::cout << gorv::str::rstrip(line, ",") << "\n";
}

void print_row_csv(std::ostream& out, const Row& row, const Format& format) {
    for_each_shown(format, [&](const Column& column) {
        if (is_output(column))
            out << R"(""")" << output(column, row, format).text << R"(""")";
        else
            print_value(out, row, column);
        out << ",";
    });
}

void print_row_linear(std::ostream& out, const Row& row, const Format& format) {
    for_each_shown(format, [&](const Column& column) {
        if (is_output(column)) {
            const auto [text, brief] = output(column, row, format);
            out << text << (brief ? "\n" : "");
            return;
        }
        out << column.name << ": ";
        print_value(out, row, column);
        out << "\n";
    });
}
