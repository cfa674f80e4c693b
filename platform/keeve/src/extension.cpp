// The row queries that every back end has, written over its own `select`.
#include "keeve/extension.h"

#include "keeve/schema.h"
#include "model/constants.h"

#include <algorithm>

namespace gorv::datastore {

namespace {

struct Query {
    std::string text;
    std::vector<Value> values;

    // Keeps the rows whose column holds one of the values; an empty list keeps all.
    void restrict_to(const std::string& column, const std::vector<std::string>& allowed) {
        if (allowed.empty())
            return;
        std::string places;
        for (const std::string& value : allowed) {
            places += places.empty() ? "?" : ",?";
            values.emplace_back(value);
        }
        text += " AND " + column + " IN (" + places + ")";
    }
};

} // namespace

int32_t interface::control(uint16_t operation, const void*, void* out, void*) {
    const auto store = [this](const WriteData& result) {
        return insert(result.header, result.node_names, result.stdout, result.stderr) == 1;
    };
    if (out == nullptr)
        return UNSUPPORTED_OPERATION;
    if (operation == STORE_RESULT)
        return store(*static_cast<const WriteData*>(out)) ? OPERATION_SUCCESSFULL
                                                          : OPERATION_UNSUCCESSFULL;
    if (operation == STORE_RESULTS)
        return transact([&] {
            return std::ranges::all_of(*static_cast<const std::vector<WriteData>*>(out), store);
        });
    return UNSUPPORTED_OPERATION;
}

int32_t interface::transact(const std::function<bool()>&) {
    return UNSUPPORTED_OPERATION;
}

int interface::select_provider(std::vector<std::string> providers, std::vector<Row>& rows,
                               std::string host) {
    Query query{"SELECT * FROM " + table_view + " WHERE 1", {}};
    query.restrict_to("Provider", providers);
    if (!host.empty())
        query.restrict_to("Hostname", {host});
    return select(query.text, query.values, rows, colmap);
}

int interface::get_latest_rows_provider(std::vector<std::string> providers, std::vector<Row>& rows,
                                        std::vector<std::string> hosts) {
    // The inner query is answered from the index alone, without touching any output.
    Query query{
        "SELECT v.* FROM (SELECT Provider, Hostname, OptionID, MAX(Unique_timestamp) AS run "
        "FROM " +
            table_view + " WHERE 1",
        {}};
    query.restrict_to("Provider", providers);
    query.restrict_to("Hostname", hosts);
    query.text += " GROUP BY Provider, Hostname, OptionID) last JOIN " + table_view +
                  " v ON v.Provider = last.Provider AND v.Hostname = last.Hostname"
                  " AND v.Unique_timestamp = last.run AND v.OptionID = last.OptionID";
    return select(query.text, query.values, rows, colmap);
}

int interface::get_latest_collect_rows(std::vector<std::string> providers, std::vector<Row>& rows,
                                       std::vector<std::string> hosts) {
    Query query{"SELECT * FROM " + table_view +
                    " WHERE Unique_timestamp = (SELECT MAX(Unique_timestamp) FROM " + table_view +
                    ")",
                {}};
    query.restrict_to("Provider", providers);
    query.restrict_to("Hostname", hosts);
    return select(query.text, query.values, rows, colmap);
}

} // namespace gorv::datastore
