// The hardware of all compute nodes side by side: provider "orrin" (the hardware lister's
// XML) to class ORRIN. Each node lists every key that any of them has, so that the rules
// see what differs.
#include "common/plugin.h"
#include "model/constants.h"
#include "pimmet/xml.h"

#include <map>
#include <regex>
#include <unordered_map>

namespace gorv::analyzer {

namespace {

// What differs between healthy nodes, and what the lister itself reports unevenly.
bool is_ignored(const std::string& key) {
    static const std::regex patterns[] = {
        std::regex("cdrom|generic|isa|signature|sku|usb|volume"),
        std::regex("(irq|physid)$"),
        std::regex("bank.*(clock|product|vendor)$"),
        std::regex("cache.*(instruction|unified)$"),
        std::regex("network.*size$"),
        std::regex("^pci.*(businfo|cap_list|ioport|memory|width)"),
        std::regex("^cpu:.*-(size|capacity)$"),
        std::regex("scsi:*[0-9]*-(driver|businfo|logicalname|scsi-host)$"),
    };
    return std::ranges::any_of(patterns,
                               [&](auto& pattern) { return !match(key, pattern).empty(); });
}

// What the nodes say about one key.
struct Key {
    bool is_ignored = false;
    std::size_t nodes = 0;
    std::unordered_map<std::string, std::size_t> nodes_by_value;
};
using Keys = std::map<std::string, Key>;

// One node's values; keys and values are those of the common table.
class Inventory {
public:
    Inventory(const xmlNode* root, Keys& keys) : keys_(keys) { read(root, ""); }

    // Null for a key that the node lacks.
    const std::string* find(const Key& key) const {
        const auto found = values_.find(&key);
        return found == values_.end() ? nullptr : found->second.text;
    }

private:
    struct Value {
        const std::string* text;
        int next_copy = 0; // number for the key's next occurrence
    };

    // Ids and types of the elements around a value make its key, then the element's name:
    // pci:0-network-product.
    void read(const xmlNode* element, std::string prefix) {
        std::string part;
        if (xml::get_attr(element, "id", part) && part != "computer" && part != "core")
            extend(prefix, part);
        if (xml::get_attr(element, "type", part))
            extend(prefix, part);

        std::string value;
        if (!xml::get_txt(element, value))
            xml::get_attr(element, "value", value);
        value = trimmed(value);
        if (!prefix.empty() && !value.empty() && value != "[REMOVED]") {
            std::string key = prefix;
            const std::string name = xml::char_to_str(element->name);
            if (name != "capability" && name != "resource" && name != "setting")
                extend(key, name);
            add(key, value);
        }
        for (const xmlNode* child : xml::elements(element))
            read(child, prefix);
    }

    static void extend(std::string& key, const std::string& part) {
        key += key.empty() ? part : '-' + part;
    }

    // The second value of a key gets "-0" behind it, the next one "-1".
    void add(const std::string& name, const std::string& value) {
        constexpr int last_copy = 1024;
        Key& key = find_key(name);
        if (key.is_ignored || set(key, value))
            return;
        for (int& copy = values_.at(&key).next_copy; copy <= last_copy;)
            if (set(find_key(name + '-' + std::to_string(copy++)), value))
                return;
    }

    // The patterns take long, so each key is tried once for all nodes.
    Key& find_key(const std::string& name) {
        const auto [entry, is_new] = keys_.try_emplace(name);
        if (is_new)
            entry->second.is_ignored = is_ignored(name);
        return entry->second;
    }

    bool set(Key& key, const std::string& value) {
        const auto [entry, is_new] = values_.try_emplace(&key);
        if (is_new) {
            const auto known = key.nodes_by_value.try_emplace(value).first;
            ++known->second;
            ++key.nodes;
            entry->second.text = &known->first;
        }
        return is_new;
    }

    Keys& keys_;
    std::unordered_map<const Key*, Value> values_;
};

} // namespace

class Orrin : public Plugin {
public:
    explicit Orrin(void* context) : Plugin(context, "orrin") {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const Row& row : rows("orrin")) {
            const Node* node = node_of(row);
            if (!node || !(containers::in(node->roles, ROLE_COMPUTE) ||
                           containers::in(node->roles, ROLE_ENHANCED)))
                continue;
            if (const auto document = xml::File::from_text(row.stdout))
                results_.push_back({&row, node, Inventory(document.root(), keys_)});
            else
                log::ErrorLog(log::WARNING)
                    << "unable to parse orrin xml output for node " << node->name;
        }
        for (const Result& result : results_)
            send_result(result);
        return !rows("orrin").empty();
    }

private:
    struct Result {
        const Row* row;
        const Node* node;
        Inventory inventory;
    };

    const char* status(const Key& key, const std::string* value) const {
        if (key.nodes < results_.size())
            return value ? "extra" : "missing";
        return key.nodes_by_value.size() == 1 ? "uniform" : "non-uniform";
    }

    void send_result(const Result& result) {
        DpMulti names, values, statuses;
        for (const auto& [name, key] : keys_) {
            if (key.nodes == 0)
                continue;
            const std::string* value = result.inventory.find(key);
            names.append(name);
            values.append(value ? quoted(*value) : "");
            statuses.append(status(key, value));
        }
        send_with_expected("ORRIN", {{"node_id", result.node->name},
                                     {"timestamp", result.row->unique_timestamp},
                                     {"row-id", result.row->row_id},
                                     {"row-db", result.row->row_db},
                                     {"subcluster", result.node->subcluster},
                                     {"architecture", result.node->architecture},
                                     {"role", list(result.node->roles)},
                                     {"keys", names},
                                     {"values", values},
                                     {"status-list", statuses}});
    }

    Keys keys_;
    std::vector<Result> results_;
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Orrin)
