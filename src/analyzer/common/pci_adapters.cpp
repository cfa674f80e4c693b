#include "common/pci_adapters.h"

#include "trindle/strings.h"

#include <algorithm>
#include <optional>

namespace gorv::analyzer {

namespace {

struct Name {
    std::string text = "unknown";
    std::string id = "unknown";
};

// Of a line "Vendor:	NAME [ID]"; a name may hold brackets itself.
std::optional<Name> find_name(std::string_view device, std::string_view label) {
    static const Pattern pattern(":\t(.*)\\s+\\[([0-9a-f]+)\\]");
    const auto groups = match_line(device, label, pattern);
    return groups.empty() ? std::nullopt : std::optional(Name{groups[1], groups[2]});
}

bool is_adapter(std::string_view device, const AdapterKind& kind) {
    if (match_line(device, "Class:\t", kind.device_class).empty())
        return false;
    const auto vendor = find_name(device, "Vendor:\t");
    return !vendor || std::ranges::any_of(kind.makers, [&](std::string_view maker) {
        return contains(vendor->text, maker);
    });
}

Record describe(std::string_view device, const AdapterKind& kind) {
    const Name name = find_name(device, "Device:\t").value_or(Name());
    const Name vendor = find_name(device, "Vendor:\t").value_or(Name());
    const Name device_class = find_name(device, "Class:\t").value_or(Name());
    std::string slot = word_after(device, "Slot:\t").value_or("");
    if (slot.starts_with("0000:")) // the first domain is told only where there are others
        slot.erase(0, 5);
    Record record{{"slot", slot},
                  {"class_id", quoted(device_class.id)}, // "0207" isn't the number 207
                  {"device", quoted(name.text)},
                  {"device_id", name.id},
                  {"vendor", quoted(vendor.text)},
                  {"vendor_id", vendor.id}};
    for (const std::string& label : kind.labels)
        record.emplace_back(str::lower(label),
                            word_after(device, label + ":\t").value_or("unknown"));
    return record;
}

} // namespace

bool AdapterPlugin::lspci_parse(const std::string& class_name, const AdapterKind& kind) {
    bool found = false;
    for (const Row& row : rows("lspci")) {
        const std::string_view list = row.stdout;
        std::size_t begin = list.find("Slot:\t"), end;
        for (; (end = list.find("\n\n", begin)) != list.npos; begin = list.find("Slot:\t", end))
            if (const auto device = list.substr(begin, end - begin); is_adapter(device, kind)) {
                send(class_name, row, describe(device, kind));
                found = true;
            }
    }
    return found;
}

} // namespace gorv::analyzer
