#include "earlier_runs.h"

#include "keeve/schema.h"
#include "keeve/select.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <algorithm>

using namespace gorv;

std::optional<EarlierRuns> read_earlier_runs() {
    std::vector<datastore::Row> rows;
    if (!datastore::select_data("SELECT Hostname, MAX(Unique_timestamp) FROM " +
                                    datastore::table_view + " GROUP BY Hostname",
                                rows, {{"Hostname", 0}, {"Unique_timestamp", 1}}))
        return std::nullopt;
    EarlierRuns earlier;
    for (const datastore::Row& row : rows) {
        earlier.last = std::max(earlier.last, row.unique_timestamp);
        earlier.hosts.push_back(row.hostname);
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
