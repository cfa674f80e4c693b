#include "output.h"

#include "trindle/strings.h"

#include <ctime>
#include <iostream>
#include <string_view>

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

struct Field {
    const char* name;
    void (*print)(std::ostream&, const Row&);
};

// In the order in which they are printed. The captured outputs have no way of their
// own here: each format frames them in another.
const Field FIELDS[] = {
    {"rowid", [](std::ostream& out, const Row& row) { out << row.row_id; }},
    {"Provider", [](std::ostream& out, const Row& row) { out << row.provider; }},
    {"Hostname", [](std::ostream& out, const Row& row) { out << row.hostname; }},
    {"num_nodes", [](std::ostream& out, const Row& row) { out << row.num_nodes; }},
    {"node_names",
     [](std::ostream& out, const Row& row) {
         for (const std::string& name : row.node_names)
             out << name << " ; ";
     }},
    {"Exit_status", [](std::ostream& out, const Row& row) { out << row.exit_status; }},
    {"Timestamp", [](std::ostream& out, const Row& row) { out << time_text(row.timestamp); }},
    {"Duration", [](std::ostream& out, const Row& row) { out << row.duration; }},
    {"Encoding", [](std::ostream& out, const Row& row) { out << row.encoding; }},
    {"OptionID", [](std::ostream& out, const Row& row) { out << row.OptionID; }},
    {"version", [](std::ostream& out, const Row& row) { out << row.version; }},
    {"Username", [](std::ostream& out, const Row& row) { out << row.username; }},
    {"STDOUT", nullptr},
    {"STDERR", nullptr},
    {"Unique_timestamp",
     [](std::ostream& out, const Row& row) { out << time_text(row.unique_timestamp); }},
};

template <class Print>
void for_each_shown(const Format& format, Print print) {
    for (const Field& field : FIELDS)
        if (gorv::str::in_vect(format.fields, field.name))
            print(field);
}

struct Output {
    std::string_view text;
    bool brief;
};

Output output(const Field& field, const Row& row, const Format& format) {
    const bool is_stdout = field.name == std::string_view("STDOUT");
    const bool brief = is_stdout ? format.brief_stdout : format.brief_stderr;
    const std::string_view text = is_stdout ? row.stdout : row.stderr;
    return {brief ? text.substr(0, BRIEF_LENGTH) : text, brief};
}

} // namespace

void print_csv_header(const Format& format) {
    std::string line;
    for_each_shown(format, [&](const Field& field) { line += std::string(field.name) + ","; });
    std::cout << gorv::str::rstrip(line, ",") << "\n";
}

void print_row_csv(const Row& row, const Format& format) {
    for_each_shown(format, [&](const Field& field) {
        if (field.print != nullptr)
            field.print(std::cout, row);
        else
            std::cout << R"(""")" << output(field, row, format).text << R"(""")";
        std::cout << ",";
    });
}

void print_row_linear(const Row& row, const Format& format) {
    for_each_shown(format, [&](const Field& field) {
        if (field.print == nullptr) {
            const auto [text, brief] = output(field, row, format);
            std::cout << text << (brief ? "\n" : "");
            return;
        }
        std::cout << field.name << ": ";
        field.print(std::cout, row);
        std::cout << "\n";
    });
}
