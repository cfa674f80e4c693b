// Host channel adapters and their ports: providers "lspci", "ibstat" and "ofedinfo" (the
// version of the fabric's software) to classes SORREL_PCI_DEVICE, SORREL_HCA and
// SORREL_CONFIG.
#include "common/makers.h"
#include "common/pci_adapters.h"

#include <array>

namespace gorv::analyzer {

namespace {

AdapterKind adapter_kind() {
    std::string classes = std::string(SORREL_CLASS) + "|Network controller";
    for (const std::string_view code : SORREL_CLASS_CODES)
        classes += "|.*\\[" + std::string(code) + "\\]";
    return {Pattern("Class:\t(" + classes + ")", Pattern::ANY_CASE),
            {std::begin(SORREL_MAKERS), std::end(SORREL_MAKERS)},
            {"Driver", "Module", "PhySlot", "Rev"}};
}

// The lines of a port section, in their order and with their slots.
struct Line {
    std::string_view label;
    const char* slot;
    bool is_number;
};
constexpr std::array port_lines = {
    Line{"State: ", "state", false},
    Line{"Physical state: ", "physical-state", false},
    Line{"Rate: ", "rate", true},
    Line{"Base lid: ", "base-lid", true},
    Line{"LMC: ", "lmc", true},
    Line{"SM lid: ", "sm-lid", true},
    Line{"Capability mask: ", "capability-mask", false},
    Line{"Port GUID: ", "port-guid", false},
    Line{"Link layer: ", "link-layer", false},
};

using Lines = std::vector<std::string_view>;

// A whole number that is all of the text.
std::optional<int> whole_number(std::string_view text) {
    const bool is_whole = text.find_first_not_of("0123456789") == text.npos;
    return is_whole ? number<int>(text) : std::nullopt;
}

// The port whose section begins at the line: "Port 1:", then exactly the lines above.
std::optional<Record> read_port(Lines::const_iterator line, Lines::const_iterator end) {
    const auto title = after(*line, "Port ");
    if (!title || !title->ends_with(':') || std::size_t(end - line) <= port_lines.size())
        return std::nullopt;
    const auto port = whole_number(title->substr(0, title->size() - 1));
    if (!port)
        return std::nullopt;
    Record record{{"port", *port}};
    for (const auto& [label, slot, is_number] : port_lines) {
        std::string_view value = trimmed(*++line);
        if (!value.starts_with(label))
            return std::nullopt;
        value.remove_prefix(label.size());
        const auto as_number = whole_number(value);
        if (words(value).size() != 1 || (is_number && !as_number))
            return std::nullopt;
        if (is_number)
            record.emplace_back(slot, *as_number);
        else
            record.emplace_back(slot, value == "???" ? "unknown" : std::string(value));
    }
    return record;
}

std::string property(std::string_view adapter, std::string_view label) {
    return word_after(adapter, label).value_or("unknown");
}

// An adapter's section begins with a line "CA 'NAME'".
std::vector<std::string_view> adapter_sections(std::string_view output) {
    std::vector<std::string_view> sections;
    for (const std::string_view line : lines(output))
        if (line.starts_with("CA '") && line.ends_with('\''))
            sections.push_back(output.substr(line.data() - output.data()));
    for (std::size_t i = 1; i < sections.size(); ++i)
        sections[i - 1].remove_suffix(sections[i].size());
    return sections;
}

} // namespace

class Sorrel : public AdapterPlugin {
public:
    explicit Sorrel(void* context)
        : AdapterPlugin(context, "sorrel", {"SORREL_PCI_DEVICE", "SORREL_HCA", "SORREL_CONFIG"}) {}

    bool parse() override {
        if (!lspci_parse("SORREL_PCI_DEVICE", adapter_kind()))
            return false;
        const bool has_ports = ibstat_parse();
        return ofedinfo_parse() && has_ports;
    }

private:
    bool ibstat_parse() {
        for (const Row& row : rows("ibstat"))
            for (const std::string_view adapter : adapter_sections(row.stdout))
                send_ports(row, adapter);
        return !rows("ibstat").empty();
    }

    void send_ports(const Row& row, std::string_view adapter) {
        const Lines adapter_lines = lines(adapter);
        std::vector<Record> ports;
        for (auto line = adapter_lines.begin(); line != adapter_lines.end(); ++line)
            if (auto port = read_port(line, adapter_lines.end()))
                ports.push_back(std::move(*port));

        const std::string_view title = adapter_lines.front().substr(sizeof "CA '" - 1);
        const std::string_view name = title.substr(0, title.size() - 1);
        const std::string ca = words(name).size() == 1 ? std::string(name) : "unknown";
        const int port_count =
            number<int>(after(adapter, "Number of ports: ").value_or("")).value_or(0);
        if (std::size_t(port_count) != ports.size()) {
            log::ErrorLog(log::WARNING) << "Inconsistent number of ports for " << ca;
            add_unreadable(row);
            return;
        }
        for (Record& port : ports) {
            port.insert(port.end(),
                        {{"providers", row.provider},
                         {"ca", ca},
                         {"ca-type", property(adapter, "CA type: ")},
                         {"firmware-version", property(adapter, "Firmware version: ")},
                         {"hardware-version", property(adapter, "Hardware version: ")},
                         {"node-guid", property(adapter, "Node GUID: ")},
                         {"num-ports", port_count},
                         {"system-image-guid", property(adapter, "System image GUID: ")}});
            send("SORREL_HCA", row, port);
        }
    }

    // The version is the first line when that ends with a colon.
    bool ofedinfo_parse() {
        for (const auto& [host, reports] : rows_by_host("ofedinfo")) {
            Sources sources;
            std::string_view version;
            for (const Row* row : reports) {
                const std::string_view output = row->stdout;
                const std::string_view line = output.substr(0, output.find('\n'));
                if (!line.ends_with(':'))
                    continue;
                version = line.substr(0, line.size() - 1);
                sources.push_back(row);
            }
            if (!sources.empty())
                send("SORREL_CONFIG", sources, {{"ofed-version", quoted(version)}});
        }
        return !rows("ofedinfo").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Sorrel)
