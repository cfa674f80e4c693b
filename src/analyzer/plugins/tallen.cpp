// Network adapters and disks: providers "ethernet_info" and "nvme_info" to classes
// REPORT_DEVICE, one for each device, and TALLEN, one for each node.
#include "common/plugin.h"
#include "trindle/strings.h"

#include <map>

namespace gorv::analyzer {

namespace {

struct Device {
    std::string type;
    std::string id;
    std::string vendor = "-1";
    std::string state = "N/A";
    long speed = 0;
    long size = 0;
    std::string model = "N/A";
    std::string label = "N/A";
    std::string fw = "N/A";
};

// Products that don't tell their name, by their identifier.
const std::map<std::string, std::string, std::less<>> labels = {
    {"1b36:0010", "Emulated NVMe controller"},
};

std::string default_label(const Device& device) {
    const auto known = labels.find(device.id);
    return quoted(known != labels.end() ? known->second : str::upper(device.type) + " device");
}

// False, with a warning, when there is no number.
bool read_number(std::string_view text, const Device& device, const char* what, long& value) {
    const auto found = number<long>(text);
    if (found)
        value = *found;
    else
        log::ErrorLog(log::WARNING) << "Could not parse device " << device.vendor << ":"
                                    << device.id << " " << what << ", exception stol thrown.";
    return found.has_value();
}

// Takes pairs of lines: one with DEVICE and the name of a property, then its value. The
// first property of a device is its ID. False when a number couldn't be read.
bool read_devices(std::string_view output, const std::string& type, std::vector<Device>& devices) {
    const std::size_t known = devices.size();
    bool is_good = true;
    std::vector<std::string_view> texts = lines(output);
    if (texts.size() % 2 != 0 && output.ends_with('\n'))
        texts.push_back(""); // the value of the last one
    for (std::size_t i = 0; i + 1 < texts.size(); i += 2) {
        const std::string_view key = texts[i].substr(texts[i].rfind('\r') + 1);
        const auto has = [key](const char* word) { return contains(key, word); };
        if (!has("DEVICE") || contains(texts[i + 1], "DEVICE"))
            continue;
        const std::string value(trimmed(texts[i + 1]));
        if (has("ID"))
            devices.push_back({type, value});
        if (has("ID") || devices.size() == known)
            continue;
        Device& device = devices.back();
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
            device.label = quoted(value);
        else if (has("FW"))
            device.fw = quoted(value);
    }
    for (std::size_t i = known; i < devices.size(); ++i) {
        if (devices[i].label == "N/A")
            devices[i].label = default_label(devices[i]);
        if (devices[i].fw == "N/A")
            devices[i].fw = "Unknown";
    }
    return is_good;
}

} // namespace

class Tallen : public Plugin {
public:
    explicit Tallen(void* context) : Plugin(context, "tallen") {}

    bool parse() override {
        if (!cluster)
            return false;
        bool is_good = true;
        std::map<std::string, Inventory> inventories;
        for (const std::string type : {"ethernet", "nvme"})
            for (const Row& row : rows(type + "_info"))
                if (!row.stdout.empty()) {
                    Inventory& inventory = inventories[row.hostname];
                    if (!inventory.row)
                        inventory.row = &row;
                    is_good &= read_devices(row.stdout, type, inventory.devices);
                }
        for (const auto& [host, inventory] : inventories)
            send_inventory(host, inventory);
        return is_good;
    }

private:
    struct Inventory {
        const Row* row = nullptr; // the first one with output
        std::vector<Device> devices;
    };

    void send_inventory(const std::string& host, const Inventory& inventory) {
        const Node* node = find_node(host);
        const Record common{{"node_id", host},
                            {"timestamp", inventory.row->unique_timestamp},
                            {"row-id", inventory.row->row_id},
                            {"role", node ? list(node->roles) : DpMulti()},
                            {"err", quoted(inventory.row->stderr)}};
        DpMulti numbers;
        for (const Device& device : inventory.devices) {
            numbers.append(int(numbers.members.size()) + 1);
            Record record = common;
            record.insert(record.end(), {{"row-db", inventory.row->row_db},
                                         {"device_type", device.type},
                                         {"device_id", device.id},
                                         {"device_vendor", device.vendor},
                                         {"device_label", device.label},
                                         {"device_fw", device.fw}});
            send_with_expected("REPORT_DEVICE", record);
        }

        const std::vector<Device>& devices = inventory.devices;
        Record record = common;
        record.insert(record.end(), {{"device_idxs", numbers},
                                     {"device_types", list(devices, &Device::type)},
                                     {"device_ids", list(devices, &Device::id)},
                                     {"device_vendors", list(devices, &Device::vendor)},
                                     {"device_state", list(devices, &Device::state)},
                                     {"device_speed", list(devices, &Device::speed)},
                                     {"device_size", list(devices, &Device::size)},
                                     {"device_model", list(devices, &Device::model)},
                                     {"device_label", list(devices, &Device::label)},
                                     {"device_fw", list(devices, &Device::fw)}});
        send_with_expected("TALLEN", record);
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Tallen)
