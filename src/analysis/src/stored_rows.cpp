#include "stored_rows.h"

#include "keeve/schema.h"
#include "keeve/select.h"
#include "model/constants.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>

namespace gorv::analysis {

namespace {

using datastore::Row;
using datastore::Value;
using Rows = std::vector<Row>;

Rows select(const std::string& sql, const std::vector<Value>& values,
            const std::map<std::string, int>& columns = datastore::colmap) {
    Rows rows;
    if (!datastore::select_data(sql, values, rows, columns))
        throw log::AlreadyLogged();
    return rows;
}

time_t oldest_that_counts(const Config& config) {
    const std::string time = "(Unique_timestamp) FROM " + datastore::table_view;
    const Rows ends = select("SELECT (SELECT MIN" + time + "), (SELECT MAX" + time + ")", {},
                             {{"Timestamp", 0}, {"Unique_timestamp", 1}});
    time_t first = 0, last = 0;
    for (const Row& row : ends) {
        first = first == 0 ? row.timestamp : std::min(first, row.timestamp);
        last = std::max(last, row.unique_timestamp);
    }
    const time_t oldest = last - config.a_opts.data_age_threshold;
    if (first < oldest)
        log::ErrorLog(log::WARNING) << "Some stored results are too old to be analyzed";
    return oldest;
}

// Some providers' results since a time. A year of them has millions of rows, and each holds an
// output: what is said here of `stored` is answered from an index, by one look-up for each host and
// provider.
struct Query {
    Query(const std::set<std::string>& providers, time_t oldest) {
        std::string places;
        for (const std::string& provider : providers) {
            places += places.empty() ? "?" : ", ?";
            values.emplace_back(provider);
        }
        values.emplace_back(std::int64_t(oldest));
        stored = " FROM host CROSS JOIN " + view +
                 " stored WHERE stored.Hostname = host.name AND stored.Provider IN (" + places +
                 ") AND stored.Unique_timestamp >= ? ";
    }

    const std::string& view = datastore::table_view;
    std::string stored;
    std::vector<Value> values;
};

// What each provider, host and option set has stored last.
Rows read_last(const std::set<std::string>& providers, time_t oldest) {
    const Query query(providers, oldest);
    return select(datastore::with_hosts +
                      "SELECT v.* FROM (SELECT stored.Provider, stored.Hostname, stored.OptionID, "
                      "MAX(stored.Unique_timestamp) AS run" +
                      query.stored +
                      "GROUP BY stored.Provider, stored.Hostname, stored.OptionID) last "
                      "JOIN " +
                      query.view +
                      " v ON v.Provider = last.Provider AND v.Hostname = last.Hostname "
                      "AND v.Unique_timestamp = last.run AND v.OptionID = last.OptionID",
                  query.values);
}

// A host's earlier run may have had other nodes, which no later one tells of. Outputs are read only
// of those that count.
void add_earlier_runs(Rows& rows, const Config& config, time_t oldest) {
    std::set<std::string> providers;
    std::set<std::pair<std::string, int>> known;
    for (const Row& row : rows)
        if (row.num_nodes > 1) {
            providers.insert(row.provider);
            known.emplace(row.row_db, row.row_id);
        }
    if (providers.empty())
        return;
    const Query query(providers, oldest);
    Rows runs = select(datastore::with_hosts +
                           "SELECT stored.rowid, stored.Provider, stored.Hostname, "
                           "stored.OptionID, stored.num_nodes, stored.node_names, "
                           "stored.Unique_timestamp" +
                           query.stored,
                       query.values,
                       {{"rowid", 0},
                        {"Provider", 1},
                        {"Hostname", 2},
                        {"OptionID", 3},
                        {"num_nodes", 4},
                        {"node_names", 5},
                        {"Unique_timestamp", 6}});
    keep_newest(runs, config);
    for (const Row& run : runs)
        if (known.emplace(run.row_db, run.row_id).second)
            for (Row& row : select("SELECT * FROM " + query.view + " WHERE rowid = ?",
                                   {std::int64_t(run.row_id)}))
                if (row.row_db == run.row_db)
                    rows.push_back(std::move(row));
}

// A provider without option sets runs with the one of this name.
bool has_option_set(const Config& config, const std::string& provider, const std::string& id) {
    const provider_config_params_types& all = config.collect_config.provider_config_params;
    const auto sets = all.find(str::upper(provider));
    if (sets == all.end() || sets->second.empty())
        return id == BaseProviderAttributes().id;
    return std::ranges::any_of(sets->second,
                               [&](const auto& options) { return options.attributes.id == id; });
}

} // namespace

bool is_pair(const Row& row, const Config& config) {
    const ProviderConfigs& providers = config.common_opts.m_provider_configs;
    const auto provider = providers.find(row.provider);
    return row.node_names.size() == 2 && provider != providers.end() &&
           provider->second->max_nodes == 2;
}

bool lacks_program(const Row& row) {
    const auto says = [&](const char* text) { return row.stderr.find(text) != row.stderr.npos; };
    return (row.exit_status == 0 || row.exit_status == 127) &&
           (says(": command not found") || says(": GORV_LOCATION_NOT_FOUND"));
}

void keep_newest(Rows& rows, const Config& config, const NsCluster::Cluster* cluster) {
    const auto nodes_of = [&](const Row& row) {
        const bool is_of_starter =
            row.node_names.empty() || (is_pair(row, config) && lacks_program(row));
        return is_of_starter ? std::vector{row.hostname} : row.node_names;
    };
    // Two collections can begin in the same second. A node has one result of each, so the one
    // stored last counts; a run across nodes may have several.
    using Moment = std::pair<time_t, int>;
    const auto moment_of = [](const Row& row) {
        return Moment(row.unique_timestamp, row.num_nodes > 1 ? 0 : row.row_id);
    };
    using Times = std::unordered_map<std::string, Moment>; // by node
    std::map<std::pair<std::string, std::string>, Times> newest;
    for (const Row& row : rows) {
        Times& times = newest[{row.provider, row.OptionID}];
        for (const std::string& node : nodes_of(row)) {
            Moment& last = times[node];
            last = std::max(last, moment_of(row));
        }
    }
    // The option sets that take the place of one which the configuration no longer has.
    std::map<const Times*, std::vector<const Times*>> successors;
    for (const auto& [old, times] : newest)
        if (!has_option_set(config, old.first, old.second))
            for (auto other = newest.lower_bound({old.first, ""});
                 other != newest.end() && other->first.first == old.first; ++other)
                if (has_option_set(config, old.first, other->first.second))
                    successors[&times].push_back(&other->second);
    Rows kept;
    for (Row& row : rows) {
        const Times& times = newest[{row.provider, row.OptionID}];
        const auto later = successors.find(&times);
        const auto is_outdated = [&](const std::string& node) {
            const auto has_newer = [&](const Times* other) {
                const auto last = other->find(node);
                return last != other->end() && moment_of(row) < last->second;
            };
            return has_newer(&times) ||
                   (later != successors.end() && std::ranges::any_of(later->second, has_newer));
        };
        std::vector<std::string> nodes = nodes_of(row);
        std::erase_if(nodes, is_outdated);
        if (std::ranges::none_of(nodes, [&](const std::string& node) {
                return !cluster || is_valid(cluster->find(node));
            }))
            continue;
        if (!row.node_names.empty() && !is_pair(row, config))
            row.node_names = std::move(nodes);
        kept.push_back(std::move(row));
    }
    rows = std::move(kept);
}

std::vector<Row> read_rows(const Config& config) {
    std::set<std::string> providers{"uname"}; // which tells a node's architecture
    for (const auto& [name, provider] : config.common_opts.m_provider_configs)
        providers.insert(name);
    const time_t oldest = oldest_that_counts(config);
    Rows rows = read_last(providers, oldest);
    add_earlier_runs(rows, config, oldest);
    keep_newest(rows, config);
    // Row ids count within one datastore only.
    std::ranges::sort(rows, {},
                      [](const auto& row) { return std::pair(row.unique_timestamp, row.row_id); });
    return rows;
}

} // namespace gorv::analysis
