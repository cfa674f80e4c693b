// The hardware of all compute nodes side by side: provider "orrin" (the hardware lister's
// XML) to class ORRIN.
#include "common/side_by_side.h"
#include "pimmet/xml.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <tuple>

namespace gorv::analyzer {

namespace {

// What differs between healthy nodes, and what the lister itself reports unevenly.
bool check_denylist(const std::string& key) {
    static const Pattern patterns[] = {
        Pattern("cdrom|generic|isa|signature|sku|usb|volume"),
        Pattern("(irq|physid)$"),
        Pattern("bank.*(clock|description|product|vendor)$"),
        Pattern("^power.*-(description|product|vendor|version)$"),
        Pattern("cache.*(instruction|unified)$"),
        Pattern("network.*(port|size)$"),
        Pattern("^pci.*(businfo|cap_list|ioport|memory|width)"),
        // The clock at this moment. A single processor has no number.
        Pattern("^cpu(:.*)?-(size|capacity)$"),
        Pattern("scsi:*[0-9]*-(driver|businfo|logicalname|scsi-host)$"),
        // Identities that the lister doesn't hide; its hints repeat some of them.
        Pattern("-(guid|uuid|nqn|wwid|hint)$"),
        // Names and numbers in the order in which the kernel met the devices.
        Pattern("-(logicalname|businfo|dev)$"),
        // How a disk is divided, and a file system on one without partitions.
        Pattern("-(partitioned|gpt-)"),
        Pattern("-(created|modified|mounted|lastmountpoint|mount\\.\\w+|state|label)$"),
        // What a remote console plugs in, and what a monitor changes.
        Pattern("input|^graphics|-resolution$|display.*-(depth|fb|mode|visual|[xy]res)$"),
    };
    return std::ranges::any_of(patterns,
                               [&](auto& pattern) { return !match(key, pattern).empty(); });
}

using Ids = std::set<std::string, std::less<>>;

// The lister numbers parts where a place has several of a kind: cpu:0, cpu:1. A lone one is just
// cpu. So it has another name than on a node that has lost none, unless it gets that number too.
void find_numbered(std::string_view report, Ids& numbered) {
    constexpr std::string_view begin = "id=\"", end = ":0\"";
    for (std::size_t at = report.find(end); at != report.npos; at = report.find(end, at + 1)) {
        const std::string_view before = report.substr(0, at);
        const std::size_t quote = before.rfind('"');
        if (quote != before.npos && before.substr(0, quote + 1).ends_with(begin))
            numbered.emplace(before.substr(quote + 1));
    }
}

void extend(std::string& key, const std::string& part) {
    key += key.empty() ? part : '-' + part;
}

// The whole machine and its board are around everything, and no part of a key. Parts are nodes:
// the "pci" among what a firmware can do isn't one.
void update_key(const xmlNode* element, std::string& prefix, const Ids& numbered = {}) {
    std::string part, kind;
    if (xml::get_attr(element, "id", part) && part != "computer" && part != "core") {
        const bool is_part = xml::char_to_str(element->name) == "node" &&
                             !(xml::get_attr(element, "class", kind) && kind == "total");
        extend(prefix, numbered.contains(part) && is_part ? part + ":0" : part);
    }
    if (xml::get_attr(element, "type", part))
        extend(prefix, part);
}

// Some elements are named by their id or type alone.
void get_name(const xmlNode* element, std::string& key) {
    const std::string name = xml::char_to_str(element->name);
    if (name != "capability" && name != "resource" && name != "setting")
        extend(key, name);
}

// False when the element has none, or one that the lister hides.
bool get_node_value(const xmlNode* element, std::string& value) {
    if (!xml::get_txt(element, value))
        xml::get_attr(element, "value", value);
    value = trimmed(value);
    return !value.empty() && value != "[REMOVED]";
}

// Every value below an element repeats its id, so a long one would fill the memory. No lister
// makes a key of this length.
constexpr std::size_t longest_key = 1000;

bool has_long_key(const xmlNode* element, std::string prefix = "") {
    update_key(element, prefix);
    std::string key = prefix;
    get_name(element, key);
    return key.size() > longest_key ||
           std::ranges::any_of(xml::elements(element),
                               [&](const xmlNode* child) { return has_long_key(child, prefix); });
}

// The lister numbers a controller's disks as the kernel met them, which changes from boot to boot.
// Here they trade their numbers: the smallest gets the first.
void number_disks(const xmlNode* parent) {
    std::vector<xmlNode*> disks;
    std::vector<std::string> ids;
    std::string id;
    for (xmlNode* child : xml::elements(parent))
        if (xml::get_attr(child, "id", id) && id.starts_with("disk:")) {
            disks.push_back(child);
            ids.push_back(id);
        } else {
            number_disks(child);
        }
    std::ranges::stable_sort(disks, {}, [](const xmlNode* disk) {
        const std::string size = xml::get_str(disk, "size", "");
        return std::tuple(size.size(), size, xml::get_str(disk, "product", ""));
    });
    for (std::size_t i = 0; i < disks.size(); ++i)
        xmlSetProp(disks[i], BAD_CAST "id", BAD_CAST ids[i].c_str());
}

// Lists of PCI names differ in age, so the number that the lister puts behind a name tells which
// device or vendor it is: "Adapter 100 [15B3:101B]". All nodes get the first name that one has for
// it.
class DeviceNames {
public:
    const std::string& find(const std::string& name) {
        static const Pattern number("\\[[0-9A-F]{1,4}(:[0-9A-F]{1,4})?\\]$");
        if (!name.ends_with(']'))
            return name;
        const auto found = match(name, number);
        return found.empty() ? name : names_.try_emplace(found[0], name).first->second;
    }

private:
    std::map<std::string, std::string> names_; // by number
};

// The kind of a PCI device, which its id tells too, has its name from the same list.
bool is_name_of_kind(const xmlNode* element) {
    std::string handle;
    return xml::char_to_str(element->name) == "description" &&
           xml::get_attr(element->parent, "handle", handle) && handle.starts_with("PCI");
}

// Reads one node's report. Ids and types of the elements around a value make its key, then
// the element's name: pci:0-network-product.
class Reader {
public:
    Reader(SideBySide& keys, const Ids& numbered, DeviceNames& names)
        : values_(keys), numbered_(numbered), names_(names) {}

    void build_map(const xmlNode* element, std::string prefix = "") {
        const bool is_top = prefix.empty();
        update_key(element, prefix, numbered_);
        if (is_top && prefix.starts_with("network")) {
            // Virtual adapters name no product. They come and go, and with them the lister's
            // numbers of the others.
            if (!xml::get_child_node(element, "product"))
                return;
            prefix = "network:" + std::to_string(adapters_++);
        }
        if (std::string value;
            !prefix.empty() && get_node_value(element, value) && !is_name_of_kind(element)) {
            std::string key = prefix;
            get_name(element, key);
            add(key,
                key.ends_with("product") || key.ends_with("vendor") ? names_.find(value) : value);
        }
        for (const xmlNode* child : xml::elements(element))
            build_map(child, prefix);
    }

    const SideBySide::Values& values() const { return values_; }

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

    SideBySide::Values values_;
    const Ids& numbered_;
    DeviceNames& names_;
    std::map<std::string, int> next_copies_;
    int adapters_ = 0;
};

} // namespace

class Orrin : public Plugin {
public:
    explicit Orrin(void* context) : Plugin(context, "orrin", {"ORRIN"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const Row& row : rows("orrin"))
            find_numbered(row.stdout, numbered_);
        for (const Row& row : rows("orrin")) {
            const Node* node = node_of(row, NAME_IN_THE_MIDDLE);
            if (!node || !is_compute_node(*node))
                continue;
            const auto report = xml::File::from_text(row.stdout);
            if (report && !has_long_key(report.root())) {
                number_disks(report.root());
                results_.push_back({&row, node, Reader(keys_, numbered_, names_)});
                results_.back().reader.build_map(report.root());
            } else {
                log::ErrorLog(log::WARNING)
                    << "unable to parse orrin xml output for node " << node->name;
                add_unreadable(row);
            }
        }
        for (const NodeData& result : results_)
            send_result(result);
        return !rows("orrin").empty();
    }

private:
    struct NodeData {
        const Row* row;
        const Node* node;
        Reader reader;
    };

    void send_result(const NodeData& result) {
        Record record = result.reader.values().lists("keys", "missing");
        record.insert(record.end(), {{"node_id", result.node->name},
                                     {"timestamp", result.row->unique_timestamp},
                                     {"row-id", result.row->row_id},
                                     {"row-db", result.row->row_db},
                                     {"subcluster", result.node->subcluster},
                                     {"architecture", result.node->architecture},
                                     {"role", list(result.node->roles)}});
        send_with_expected("ORRIN", record);
    }

    SideBySide keys_{check_denylist};
    Ids numbered_;
    DeviceNames names_;
    std::vector<NodeData> results_;
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Orrin)
