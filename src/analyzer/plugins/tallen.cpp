// Network adapters and disks: providers "ethernet_info" and "nvme_info" to classes
// REPORT_DEVICE, one for each device, and TALLEN, one for each node.
#include "common/plugin.h"
#include "trindle/strings.h"

#include <map>
#include <ranges>
#include <set>

namespace gorv::analyzer {

namespace {

struct sys_device {
    std::string provider;
    std::string type;
    std::string id;
    std::string vendor = "-1";
    std::string state = "N/A";
    long speed = 0;
    long size = 0;
    std::string model = "N/A";
    std::optional<std::string> name = {}; // what the label tells
    std::string fw = "Unknown";
};

// Products that don't tell their name, by their identifier.
const std::map<std::string, std::string, std::less<>> id_to_label = {
    {"1b36:0010", "Emulated NVMe controller"},
};

std::string label_of(const sys_device& device) {
    if (device.name)
        return quoted(*device.name);
    const auto known = id_to_label.find(device.id);
    return quoted(known != id_to_label.end() ? known->second : str::upper(device.type) + " device");
}

// What the rules call a device, the same on all nodes: its identifier. That of a network adapter is
// its address, so the names that nodes have for it are told too: "0000:3b:00.0 (eth0)". Older
// results tell only its name: where there is one of these, all adapters are called by their names.
class DeviceNames {
public:
    void add(const sys_device& device) {
        if (device.type == "ethernet" && !device.name)
            has_addresses_ = false;
        else if (device.type == "ethernet" && device.name != device.id)
            names_[device.id].insert(*device.name);
    }

    // Once all devices are added.
    std::string find(const sys_device& device) const {
        constexpr int most = 3; // some names are made of each adapter's own number
        const auto names = names_.find(device.id);
        if (names == names_.end())
            return quoted(device.id);
        if (!has_addresses_)
            return quoted(device.name.value_or(device.id));
        std::string text;
        for (const std::string& name : names->second | std::views::take(most))
            text += (text.empty() ? "" : ", ") + name;
        return quoted(device.id + " (" + text + ")");
    }

private:
    bool has_addresses_ = true;
    std::map<std::string, std::set<std::string>> names_; // by address
};

// False, with a warning, when there is no number.
bool read_number(std::string_view text, const sys_device& device, const char* what, long& value) {
    const auto found = number<long>(text);
    if (found)
        value = *found;
    else
        log::ErrorLog(log::WARNING) << "Could not parse device " << device.vendor << ":"
                                    << device.id << " " << what << ", exception stol thrown.";
    return found.has_value();
}

// Lines two at a time: a key with the word DEVICE, then its value. Other pairs are dropped.
std::vector<std::pair<std::string_view, std::string>> pair_info(std::string_view output) {
    std::vector<std::string_view> texts = lines(output);
    if (texts.size() % 2 != 0 && output.ends_with('\n'))
        texts.push_back(""); // the value of the last key
    for (std::string_view& text : texts)
        text.remove_prefix(text.rfind('\r') + 1); // as a terminal would show it
    std::vector<std::pair<std::string_view, std::string>> pairs;
    for (std::size_t i = 0; i + 1 < texts.size(); i += 2)
        if (contains(texts[i], "DEVICE") && !contains(texts[i + 1], "DEVICE"))
            pairs.emplace_back(texts[i], trimmed(texts[i + 1]));
    return pairs;
}

// A key names a property; the first one of a device is its ID. False when a number couldn't
// be read.
bool read_devices(const datastore::Row& row, const std::string& type,
                  std::vector<sys_device>& devices) {
    bool is_good = true;
    for (const auto& [key, value] : pair_info(row.stdout)) {
        const auto has = [key = key](const char* word) { return contains(key, word); };
        if (has("ID"))
            devices.push_back({.provider = row.provider, .type = type, .id = value});
        if (has("ID") || devices.empty())
            continue;
        sys_device& device = devices.back();
        if (has("VENDOR"))
            device.vendor = value;
        else if (has("STATE"))
            device.state = quoted(value);
        else if (has("CAPACITY"))
            is_good &= read_number(value, device, "size", device.size);
        else if (has("SPEED"))
            is_good &= read_number(value, device, "speed", device.speed);
        else if (has("MODEL"))
            device.model = quoted(value);
        else if (has("LABEL"))
            device.name = value;
        else if (has("FW"))
            device.fw = quoted(value);
    }
    return is_good;
}

} // namespace

class Tallen : public Plugin {
public:
    explicit Tallen(void* context) : Plugin(context, "tallen", {"REPORT_DEVICE", "TALLEN"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        bool is_good = true;
        std::map<std::string, tallen> nodes;
        for (const std::string type : {"ethernet", "nvme"})
            for (const Row& row : rows(type + "_info")) {
                if (row.stdout.empty())
                    continue;
                std::vector<sys_device> devices;
                is_good &= read_devices(row, type, devices);
                tallen& node = nodes.try_emplace(row.hostname, tallen{&row, {}}).first->second;
                for (const sys_device& device : devices) {
                    names_.add(device);
                    node.devices.push_back(device);
                    route_device(node, device);
                }
            }
        for (const auto& [host, node] : nodes)
            route_device_list(node);
        return is_good;
    }

private:
    struct tallen {
        const Row* row; // the node's first one with output
        std::vector<sys_device> devices;
    };

    // The slots that both classes have.
    Record init_device_list(const Row& row) const {
        const Node* node = find_node(row.hostname);
        return {{"node_id", row.hostname},
                {"timestamp", row.unique_timestamp},
                {"row-id", row.row_id},
                {"role", node ? list(node->roles) : DpMulti()},
                {"err", quoted(row.stderr)}};
    }

    void route_device(const tallen& node, const sys_device& device) {
        Record record = init_device_list(*node.row);
        record.insert(record.end(), {{"row-db", node.row->row_db},
                                     {"provider", device.provider},
                                     {"device_type", device.type},
                                     {"device_id", device.id},
                                     {"device_vendor", device.vendor},
                                     {"device_label", label_of(device)},
                                     {"device_fw", device.fw}});
        send_with_expected("REPORT_DEVICE", record);
    }

    void route_device_list(const tallen& node) {
        const std::vector<sys_device>& devices = node.devices;
        DpMulti numbers;
        for (int number = 1; number <= std::ssize(devices); ++number)
            numbers.append(number);
        const auto name_of = [&](const sys_device& device) { return names_.find(device); };
        Record record = init_device_list(*node.row);
        record.insert(record.end(), {{"device_idxs", numbers},
                                     {"device_names", list(devices, name_of)},
                                     {"providers", list(devices, &sys_device::provider)},
                                     {"device_types", list(devices, &sys_device::type)},
                                     {"device_ids", list(devices, &sys_device::id)},
                                     {"device_vendors", list(devices, &sys_device::vendor)},
                                     {"device_state", list(devices, &sys_device::state)},
                                     {"device_speed", list(devices, &sys_device::speed)},
                                     {"device_size", list(devices, &sys_device::size)},
                                     {"device_model", list(devices, &sys_device::model)},
                                     {"device_label", list(devices, label_of)},
                                     {"device_fw", list(devices, &sys_device::fw)}});
        send_with_expected("TALLEN", record);
    }

    DeviceNames names_;
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Tallen)
