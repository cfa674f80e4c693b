#include "common/plugin.h"

#include "model/constants.h"

#include <algorithm>

namespace gorv::analyzer {

bool is_compute_node(const Node& node) {
    return containers::in(node.roles, ROLE_COMPUTE) || containers::in(node.roles, ROLE_ENHANCED);
}

const std::vector<Plugin::Row>& Plugin::rows(const std::string& provider) const {
    asked_providers.insert(provider);
    return (*provider_data)[provider];
}

Plugin::Sources Plugin::runs(const std::string& provider) const {
    asked_providers.insert(provider);
    Sources runs;
    for (const auto& data : {provider_data, guest_data})
        for (const Row& row : (*data)[provider])
            runs.push_back(&row);
    std::ranges::stable_sort(runs, {}, &Row::unique_timestamp);
    return runs;
}

std::map<std::string, Plugin::Sources> Plugin::rows_by_host(const std::string& provider) const {
    std::map<std::string, Sources> by_host;
    for (const Row& row : rows(provider))
        by_host[row.hostname].push_back(&row);
    return by_host;
}

const Node* Plugin::find_node(const std::string& host) const {
    if (!cluster)
        return nullptr;
    const auto found = cluster->find(cluster->name_of(host));
    return is_valid(found) ? &get_node(found) : nullptr; // the cluster keeps it
}

const Node* Plugin::node_of(const Row& row, Wording wording) const {
    const Node* node = find_node(row.hostname);
    if (!node && wording == NAME_IN_THE_MIDDLE)
        log::ErrorLog(log::DEBUG) << "could not find " << row.hostname << " in hostname_map";
    else if (!node)
        log::ErrorLog(log::DEBUG) << "could not find hostname in hostname_map" << row.hostname;
    return node;
}

void Plugin::send(const std::string& class_name, const Row& source, Record record) {
    send(class_name, Sources{&source}, std::move(record));
}

void Plugin::send(const std::string& class_name, const Sources& sources, Record record) {
    const auto add = [&](const std::string& slot, DataPt value) {
        if (std::ranges::find(record, slot, &Record::value_type::first) == record.end())
            record.emplace_back(slot, std::move(value));
    };
    if (!sources.empty()) {
        add("node_id", sources.back()->hostname);
        add("option-id", sources.back()->OptionID);
        add("timestamp", sources.back()->timestamp);
    }
    add("row-id", list(sources, &Row::row_id));
    add("row-db", list(sources, &Row::row_db));

    std::vector<std::string> slots;
    std::vector<DataPt> values;
    for (auto& [slot, value] : record) {
        slots.push_back(std::move(slot));
        values.push_back(std::move(value));
    }
    set_clips_class_name(class_name);
    set_header(slots);
    route(values);
}

void Plugin::add_unreadable(const Row& row) {
    unreadable_rows.emplace_back(&row, "its output can't be read");
}

void Plugin::send_with_expected(const std::string& class_name, const Record& record) {
    Conditionals conditionals;
    Expectations expectations;
    if (expected_data)
        set_conditional_variables((*expected_data)[class_name], conditionals, expectations);
    TypeMap types = type_map ? *type_map : TypeMap();
    TypeMap element_types = data_type_map ? *data_type_map : TypeMap();
    std::map<std::string, DataPt> slots(record.begin(), record.end());
    set_clips_class_name(class_name);
    update_header_route(slots, conditionals, expectations, types, element_types);
    route(slots);
}

} // namespace gorv::analyzer
