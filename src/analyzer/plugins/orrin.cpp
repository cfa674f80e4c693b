// The hardware of all compute nodes side by side: provider "orrin" (the hardware lister's
// XML) to class ORRIN.
#include "common/side_by_side.h"
#include "pimmet/xml.h"

#include <algorithm>
#include <map>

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

void extend(std::string& key, const std::string& part) {
    key += key.empty() ? part : '-' + part;
}

// Reads one node's report. Ids and types of the elements around a value make its key, then
// the element's name: pci:0-network-product.
class Reader {
public:
    explicit Reader(SideBySide::Values& values) : values_(values) {}

    void read(const xmlNode* element, std::string prefix = "") {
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

private:
    // The second value of a key gets "-0" behind it, the next one "-1".
    void add(const std::string& key, const std::string& value) {
        constexpr int last_copy = 1024;
        if (values_.add(key, value))
            return;
        for (int& copy = next_copies_[key]; copy <= last_copy;)
            if (values_.add(key + '-' + std::to_string(copy++), value))
                return;
    }

    SideBySide::Values& values_;
    std::map<std::string, int> next_copies_;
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
            if (!node || !is_compute_node(*node))
                continue;
            if (const auto report = xml::File::from_text(row.stdout)) {
                results_.push_back({&row, node, SideBySide::Values(keys_)});
                Reader(results_.back().values).read(report.root());
            } else {
                log::ErrorLog(log::WARNING)
                    << "unable to parse orrin xml output for node " << node->name;
            }
        }
        for (const Result& result : results_)
            send_result(result);
        return !rows("orrin").empty();
    }

private:
    struct Result {
        const Row* row;
        const Node* node;
        SideBySide::Values values;
    };

    void send_result(const Result& result) {
        Record record = result.values.lists("keys", "missing");
        record.insert(record.end(), {{"node_id", result.node->name},
                                     {"timestamp", result.row->unique_timestamp},
                                     {"row-id", result.row->row_id},
                                     {"row-db", result.row->row_db},
                                     {"subcluster", result.node->subcluster},
                                     {"architecture", result.node->architecture},
                                     {"role", list(result.node->roles)}});
        send_with_expected("ORRIN", record);
    }

    SideBySide keys_{is_ignored};
    std::vector<Result> results_;
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Orrin)
