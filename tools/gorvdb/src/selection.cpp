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

    template <class T>
    void one_of(const std::string& column, const std::vector<T>& values) {
        std::vector<std::string> choices;
        for (const T& value : values)
            choices.push_back(compare(column, "=", value));
        add(choices, " OR ");
    }
    template <class T>
    void equals(const std::string& column, const std::optional<T>& value) {
        if (value)
            add({compare(column, "=", *value)}, "");
    }
    template <class T>
    void within(const std::string& column, const Range<T>& range) {
        std::vector<std::string> bounds;
        if (range.min)
            bounds.push_back(compare(column, ">=", *range.min));
        if (range.max)
            bounds.push_back(compare(column, "<=", *range.max));
        add(bounds, " AND ");
    }

private:
    template <class T>
    std::string compare(const std::string& column, const char* sign, const T& value) {
        selection_.values.emplace_back(value);
        return column + " " + sign + " ?";
    }
    void add(const std::vector<std::string>& parts, const std::string& separator) {
        if (parts.empty())
            return;
        selection_.sql +=
            (first_ ? " WHERE (" : " AND (") + gorv::str::vect_to_str(parts, separator) + ")";
        first_ = false;
    }

    Selection& selection_;
    bool first_ = true;
};

bool report_unknown_value(const std::vector<std::string>& requested,
                          const std::set<std::string>& known, const std::string& label) {
    const auto missing =
        std::find_if(requested.begin(), requested.end(),
                     [&](const std::string& value) { return !known.contains(value); });
    if (missing == requested.end())
        return false;
    std::cout << "\n\033[1;31mError: " << label << " " << *missing
              << " does not exist in the database.\033[0m\n\n"
              << label << "s in the database are:\n"
              << gorv::TokenizedHost::get_merged_hosts({known.begin(), known.end()}) << "\n\n"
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
