#include "selection.h"

#include "keeve/schema.h"
#include "keeve/select.h"
#include "trindle/hosts.h"
#include "trindle/strings.h"

#include <algorithm>
#include <iostream>
#include <set>

using gorv::datastore::Row;

namespace {

class Conditions {
public:
    explicit Conditions(Selection& selection) : selection_(selection) {}

    // SQLite refuses a chain of a thousand OR, and a cluster may have as many hosts.
    template <class T>
    void one_of(const std::string& column, const std::vector<T>& values) {
        if (values.empty())
            return;
        const std::vector<std::string> places(values.size(), "?");
        add(column + " IN (" + gorv::str::vect_to_str(places, ", ") + ")",
            {values.begin(), values.end()});
    }
    template <class T>
    void equals(const std::string& column, const std::optional<T>& value) {
        if (value)
            add(column + " = ?", {*value});
    }
    template <class T>
    void within(const std::string& column, const Range<T>& range) {
        if (range.min)
            add(column + " >= ?", {*range.min});
        if (range.max)
            add(column + " <= ?", {*range.max});
    }

private:
    void add(const std::string& condition, const std::vector<gorv::datastore::Value>& values) {
        selection_.sql += (selection_.values.empty() ? " WHERE (" : " AND (") + condition + ")";
        selection_.values.insert(selection_.values.end(), values.begin(), values.end());
    }

    Selection& selection_;
};

bool report_unknown_value(const std::vector<std::string>& requested,
                          const std::set<std::string>& known, const std::string& label) {
    const auto missing =
        std::find_if(requested.begin(), requested.end(),
                     [&](const std::string& value) { return !known.contains(value); });
    if (missing == requested.end())
        return false;
    std::cout << "\n\033[1;31mError: " << label << " " << gorv::str::printable(*missing)
              << " does not exist in the database.\033[0m\n\n"
              << label << "s in the database are:\n"
              << gorv::str::printable(
                     gorv::TokenizedHost::get_merged_hosts({known.begin(), known.end()}))
              << "\n\n"
              << std::flush;
    return true;
}

} // namespace

Selection build_selection(const Settings& settings) {
    Selection selection{"SELECT * FROM " + gorv::datastore::table_view, {}};
    Conditions conditions(selection);
    conditions.equals("Encoding", settings.encoding);
    conditions.within("Duration", settings.duration);
    conditions.within("Timestamp", settings.time);
    conditions.equals("Exit_status", settings.exit_status);
    conditions.within("num_nodes", settings.node_count);
    conditions.one_of("num_nodes", settings.node_counts);
    conditions.within("rowid", settings.row_id);
    conditions.one_of("rowid", settings.row_ids);
    conditions.one_of("Provider", settings.providers);
    conditions.one_of("Hostname", settings.hostnames);
    conditions.one_of("OptionID", settings.option_ids);
    return selection;
}

bool passes_filters(const Row& row, const Settings& settings) {
    const auto equals = [](const std::string& text, const std::optional<std::string>& wanted) {
        return !wanted || text == *wanted;
    };
    const auto contains = [](const std::string& text, const std::optional<std::string>& wanted) {
        return !wanted || text.find(*wanted) != std::string::npos;
    };
    return std::all_of(
               settings.node_names.begin(), settings.node_names.end(),
               [&](const std::string& name) { return gorv::str::in_vect(row.node_names, name); }) &&
           equals(row.stdout, settings.stdout_match) && equals(row.stderr, settings.stderr_match) &&
           contains(row.stdout, settings.stdout_substring) &&
           contains(row.stderr, settings.stderr_substring);
}

bool check_values_exist(const std::vector<std::string>& hostnames,
                        const std::vector<std::string>& option_ids,
                        const std::vector<std::string>& providers) {
    if (hostnames.empty() && option_ids.empty() && providers.empty())
        return false;
    std::vector<Row> rows;
    if (!gorv::datastore::select_data("SELECT DISTINCT Provider, Hostname, OptionID FROM " +
                                          gorv::datastore::table_view,
                                      rows, {{"Provider", 0}, {"Hostname", 1}, {"OptionID", 2}}))
        return false;
    std::set<std::string> known_providers, known_hostnames, known_option_ids;
    for (const Row& row : rows) {
        known_providers.insert(row.provider);
        known_hostnames.insert(row.hostname);
        known_option_ids.insert(row.OptionID);
    }
    bool missing = report_unknown_value(providers, known_providers, "Provider");
    missing |= report_unknown_value(hostnames, known_hostnames, "Hostname");
    missing |= report_unknown_value(option_ids, known_option_ids, "OptionID");
    return missing;
}
