#include "keeve/select.h"

#include "opened.h"
#include "trindle/log.h"

#include <algorithm>
#include <ctime>
#include <exception>
#include <functional>
#include <iterator>
#include <map>
#include <tuple>

namespace gorv::datastore {

namespace {

// Runs a select on every datastore. True when all of them answered.
bool gather(std::vector<Row>& rows,
            const std::function<int(interface&, std::vector<Row>&)>& select) {
    rows.clear();
    const std::vector<Opened> datastores = opened_datastores();
    bool complete = !datastores.empty();
    for (const auto& [config, extension] : datastores) {
        std::vector<Row> found;
        std::string reason = "reading stopped on an error";
        int status = 0;
        try {
            status = select(*extension, found);
        } catch (const std::exception& error) {
            reason = error.what();
        }
        if (status != 1) {
            log::ErrorLog(log::WARNING)
                << "Unable to select from datastore '" << config.instance_name << "': " << reason;
            complete = false;
        }
        for (Row& row : found)
            row.row_db = config.instance_name;
        std::move(found.begin(), found.end(), std::back_inserter(rows));
    }
    return complete;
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
    return gather(rows, [&](interface& datastore, std::vector<Row>& found) {
        return datastore.select(sql, values, found, columns);
    });
}

bool select_provider_data(const std::vector<std::string>& providers, std::vector<Row>& rows,
                          const std::string& host, bool) {
    gather(rows, [&](interface& datastore, std::vector<Row>& found) {
        return datastore.select_provider(providers, found, host);
    });
    std::stable_sort(rows.begin(), rows.end(), is_older);
    return !rows.empty();
}

bool get_latest_rows_provider_data(const std::vector<std::string>& providers,
                                   std::vector<Row>& rows, const std::string& host, bool) {
    gather(rows, [&](interface& datastore, std::vector<Row>& found) {
        return datastore.get_latest_rows_provider(providers, found, hosts(host));
    });

    // Each datastore gave its own latest rows; one of them may know a later run.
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

    std::stable_sort(rows.begin(), rows.end(),
                     [](const Row& a, const Row& b) { return is_older(b, a); });
    return !rows.empty();
}

} // namespace gorv::datastore
