// Disks and RAID controllers: provider "orrin" (the hardware inventory as XML, with an
// element a line) to classes DISK and RAID. DISK_COUNT tells the number of disks of a node
// without RAID controller.
#include "common/plugin.h"

#include <map>

namespace gorv::analyzer {

namespace {

struct DeviceData {
    std::string class_name;
    std::map<std::string, std::string> texts; // by slot
    DpMulti capabilities;
};

std::optional<std::string_view> findBetweenTags(std::string_view line, std::string_view begin,
                                                std::string_view end) {
    const auto rest = after(line, begin);
    const std::size_t length = rest ? rest->find(end) : line.npos;
    return length == line.npos ? std::nullopt : std::optional(rest->substr(0, length));
}

std::optional<DeviceData> begin_device(std::string_view line) {
    if (contains(line, "node id=\"disk") && contains(line, "class=\"disk\""))
        return DeviceData{"DISK", {}, {}};
    if (contains(line, "node id=\"raid") && contains(line, "class=\"storage\""))
        return DeviceData{"RAID", {}, {}};
    return std::nullopt;
}

void PopulateDeviceData(std::string_view line, DeviceData& device) {
    static const std::pair<std::string, std::string> slots[] = {
        {"description", "description"}, {"logicalname", "logical-name"},
        {"product", "product"},         {"version", "firmware-version"},
        {"physid", "physid"},
    };
    for (const auto& [element, slot] : slots)
        if (const auto text = findBetweenTags(line, "<" + element + ">", "</" + element + ">")) {
            device.texts[slot] = quoted(*text);
            return;
        }
    if (const auto id = findBetweenTags(line, "<capability id=\"", "\""))
        device.capabilities.append(quoted(*id));
}

// The details of a device end where its element does or the next one begins.
std::vector<DeviceData> read_devices(std::string_view report) {
    std::vector<DeviceData> devices;
    bool in_device = false;
    for (const std::string_view line : lines(report)) {
        if (contains(line, "<node ") || contains(line, "</node>"))
            in_device = false;
        if (in_device) {
            PopulateDeviceData(line, devices.back());
        } else if (auto device = begin_device(line)) {
            devices.push_back(std::move(*device));
            in_device = true;
        }
    }
    return devices;
}

} // namespace

class Drumlet : public Plugin {
public:
    explicit Drumlet(void* context) : Plugin(context, "drumlet", {"DISK", "RAID", "DISK_COUNT"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const Row& row : rows("orrin"))
            if (node_of(row, NAME_IN_THE_MIDDLE))
                send_devices(row, read_devices(row.stdout));
        return !rows("orrin").empty();
    }

private:
    void routeDevice(const DeviceData& device, const Row& row) {
        Record record(device.texts.begin(), device.texts.end());
        record.emplace_back("capabilities", device.capabilities);
        record.emplace_back("timestamp", row.unique_timestamp);
        send(device.class_name, row, record);
    }

    void send_devices(const Row& row, const std::vector<DeviceData>& devices) {
        for (const DeviceData& device : devices)
            routeDevice(device, row);
        if (std::ranges::find(devices, "RAID", &DeviceData::class_name) == devices.end())
            send("DISK_COUNT", row,
                 {{"timestamp", row.unique_timestamp},
                  {"disk-count", int(devices.size())},
                  {"source", contains(row.stdout, "<node id=\"source\"") ? "kernel" : "lister"}});
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Drumlet)
