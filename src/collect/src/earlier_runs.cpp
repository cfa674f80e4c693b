#include "earlier_runs.h"

#include "keeve/schema.h"
#include "keeve/select.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <algorithm>
#include <map>

namespace gorv::collect {

namespace {

const std::string HOSTS = datastore::with_hosts +
                          "SELECT name, (SELECT MAX(Unique_timestamp) FROM " +
                          datastore::table_view + ") FROM host WHERE name IS NOT NULL";

// A run takes a later time than all before it. So once the clock has been far ahead, it is of no
// use for telling how old a result is.
void report_future(std::time_t last, const std::string& datastore) {
    constexpr std::time_t day = 86400;
    const std::time_t now = std::time(nullptr);
    if (last < now + day)
        return;
    log::ErrorLog(log::ERROR)
        << "The latest results in " << str::printable(datastore) << " are " << (last - now) / day
        << " days ahead of this machine's clock, so that none will count as "
        << "too old until then. If the clock is right now, delete them with SQLite: DELETE FROM "
        << datastore::table_name << " WHERE Unique_timestamp > " << now << ";";
}

} // namespace

std::optional<EarlierRuns> read_earlier_runs() {
    std::vector<datastore::Row> rows;
    if (!datastore::select_data(HOSTS, rows, {{"Hostname", 0}, {"Unique_timestamp", 1}}))
        return std::nullopt;
    EarlierRuns earlier;
    std::map<std::string, std::time_t> last_runs; // by datastore
    for (const datastore::Row& row : rows) {
        last_runs[row.row_db] = row.unique_timestamp;
        earlier.hosts.push_back(row.hostname);
    }
    for (const auto& [datastore, last] : last_runs) {
        report_future(last, datastore);
        earlier.last = std::max(earlier.last, last);
    }
    return earlier;
}

HostCheck::HostCheck(const std::vector<Node>& nodes, const EarlierRuns& earlier) : names_(nodes) {
    for (const std::string& host : earlier.hosts)
        known_.insert(names_.find(host));
}

bool HostCheck::operator()(const std::string& node, const std::string& host) {
    const std::string taken_for = names_.find(host);
    if (host == node || taken_for == node || (taken_for.empty() && !known_.contains(node)))
        return true;
    if (refused_.insert(node).second)
        log::ErrorLog(log::ERROR) << str::printable(
            node + " calls itself " + host + ". Its results are dropped: " +
            (taken_for.empty() ? "the analysis would judge it by older ones"
                               : "they would be taken for those of " + taken_for) +
            ". Mend its host name, or its line in the node file.");
    return false;
}

} // namespace gorv::collect
