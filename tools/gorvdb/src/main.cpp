// gorvdb prints stored provider output.
#include "keeve/datastore.h"
#include "keeve/schema.h"
#include "keeve/select.h"
#include "model/constants.h"
#include "options.h"
#include "output.h"
#include "selection.h"
#include "trindle/log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"

#include <unistd.h>

#include <iostream>
#include <sstream>

namespace {

constexpr int BAD_USAGE = 1;
constexpr int FAILURE = 255;

bool open_database(const std::string& given) {
    std::string path = given.empty() ? gorv::datastore::DEFAULT_DATA_SOURCE : given;
    try {
        path = gorv::str::expand_path(path);
        gorv::datastore::DataStoreConfig config;
        config.source_parameters = "source=\"" + path + "\"";
        std::vector configs = {config};
        gorv::datastore::DataStoreParseUtility::insert_db_instance(configs);
        return true;
    } catch (const std::exception& error) {
        std::cerr << "Error opening database file: " << gorv::str::printable(path) << "\n";
        gorv::log::ErrorLog(gorv::log::ERROR) << error.what();
        return false;
    }
}

std::vector<std::string> shown_fields(const Settings& settings) {
    if (settings.field_mode == Settings::INCLUDE)
        return settings.fields;
    std::vector<std::string> names; // nothing is excluded unless asked for
    for (const auto& [name, column] : gorv::datastore::colmap)
        if (!gorv::str::in_vect(settings.fields, name))
            names.push_back(name);
    return names;
}

int print_selection(const Settings& settings) {
    const auto reports_missing_value = [&settings] {
        return check_values_exist(settings.hostnames, settings.option_ids, settings.providers);
    };
    const Selection selection = build_selection(settings);
    std::vector<gorv::datastore::Row> rows;
    if (!gorv::datastore::select_data(selection.sql, selection.values, rows,
                                      gorv::datastore::colmap)) {
        if (!reports_missing_value())
            std::cout << "There was an error running the SELECT query\n";
        return FAILURE;
    }
    if (settings.debug)
        std::cout << "Ran SQL query: " << selection.sql << "\n. Got back " << rows.size()
                  << " rows\n";
    if (rows.empty() && reports_missing_value())
        return FAILURE;

    const Format format{shown_fields(settings), settings.brief_stdout, settings.brief_stderr};
    if (settings.csv)
        print_csv_header(format);
    // A terminal obeys control characters, and these texts come from many machines.
    const bool to_terminal = isatty(STDOUT_FILENO) == 1;
    for (const auto& row : rows) {
        if (!passes_filters(row, settings))
            continue;
        std::ostringstream text;
        (settings.csv ? print_row_csv : print_row_linear)(text, row, format);
        std::cout << (to_terminal ? gorv::str::printable(text.view()) : text.str()) << "\n";
    }
    return 0;
}

int gorvdb_main(int argc, char** argv) {
    int status_when_refused = BAD_USAGE;
    try {
        const Settings settings = parse_options(argc, argv);
        if (settings.help) {
            print_usage();
            return 0;
        }
        status_when_refused = FAILURE;
        if (!open_database(settings.database))
            return FAILURE;
        check_combinations(settings);
        return print_selection(settings);
    } catch (const Refused& refusal) {
        if (*refusal.what() != '\0')
            std::cout << refusal.what() << "\n";
        return status_when_refused;
    }
}

} // namespace

int main(int argc, char** argv) {
    std::ios::sync_with_stdio(false);
    const int status = gorvdb_main(argc, argv);
    if (!std::cout.flush()) {
        std::cerr << "Error writing the output\n";
        return FAILURE;
    }
    return status;
}
