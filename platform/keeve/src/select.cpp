#include "keeve/select.h"

#include "opened.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <algorithm>
#include <ctime>
#include <exception>
#include <functional>
#include <map>
#include <span>
#include <stdexcept>
#include <tuple>

namespace gorv::datastore {

namespace {

// Runs a select on every datastore. Throws std::runtime_error unless all give all their rows.
std::vector<Row> gather(const std::function<int(interface&, std::vector<Row>&)>& select) {
    std::vector<Row> rows;
    for (const auto& [config, extension] : opened_datastores()) {
        const std::string failure = "Unable to read datastore '" + config.instance_name + "'";
        const std::size_t first = rows.size();
        int status = 0;
        try {
            status = select(*extension, rows);
        } catch (const std::exception& error) {
            throw std::runtime_error(failure + ": " + str::stripws(error.what()));
        }
        if (status != 1)
            throw std::runtime_error(failure);
        for (Row& row : std::span(rows).subspan(first))
            row.row_db = config.instance_name;
    }
    return rows;
}

// The collection's clock comes first: those of the nodes may differ.
bool is_older(const Row& a, const Row& b) {
    return std::tie(a.unique_timestamp, a.timestamp, a.row_id) <
           std::tie(b.unique_timestamp, b.timestamp, b.row_id);
}

std::vector<std::string> hosts(const std::string& host) {
    return host.empty() ? std::vector<std::string>{} : std::vector{host};
}

} // namespace

bool select_data(const std::string& sql, std::vector<Row>& rows,
                 const std::map<std::string, int>& columns, bool flag) {
    return select_data(sql, {}, rows, columns, flag);
}

bool select_data(const std::string& sql, const std::vector<Value>& values, std::vector<Row>& rows,
                 const std::map<std::string, int>& columns, bool) {
    rows.clear();
    try {
        rows = gather([&](interface& datastore, std::vector<Row>& found) {
            return datastore.select(sql, values, found, columns);
        });
    } catch (const std::runtime_error& error) {
        log::ErrorLog(log::ERROR) << error.what();
        return false;
    }
    return !opened_datastores().empty();
}

bool select_provider_data(const std::vector<std::string>& providers, std::vector<Row>& rows,
                          const std::string& host, bool) {
    rows = gather([&](interface& datastore, std::vector<Row>& found) {
        return datastore.select_provider(providers, found, host);
    });
    std::stable_sort(rows.begin(), rows.end(), is_older);
    return !rows.empty();
}

bool get_latest_rows_provider_data(const std::vector<std::string>& providers,
                                   std::vector<Row>& rows, const std::string& host, bool) {
    rows = gather([&](interface& datastore, std::vector<Row>& found) {
        return datastore.get_latest_rows_provider(providers, found, hosts(host));
    });
    keep_last_runs(rows); // one datastore may know a later run than another
    std::stable_sort(rows.begin(), rows.end(),
                     [](const Row& a, const Row& b) { return is_older(b, a); });
    return !rows.empty();
}

void keep_last_runs(std::vector<Row>& rows) {
    const auto subject = [](const Row& row) {
        return std::tie(row.provider, row.hostname, row.OptionID);
    };
    std::map<std::tuple<std::string, std::string, std::string>, time_t> last_run;
    for (const Row& row : rows) {
        time_t& last = last_run[subject(row)];
        last = std::max(last, row.unique_timestamp);
    }
    std::erase_if(rows,
                  [&](const Row& row) { return row.unique_timestamp < last_run[subject(row)]; });
}

} // namespace gorv::datastore
