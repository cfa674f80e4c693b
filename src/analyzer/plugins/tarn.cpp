// Host fabric adapters: provider "lspci" to class TARN_PCI_DEVICE, their ports from
// "tarnsmaquery" and "tarnhfirev" to TARN_HFI_INFO, the tools of "tarntools" to TARN_CONFIG
// and the firmware of "fw_ver" to TARN_FW_VER.
#include "common/makers.h"
#include "common/pci_adapters.h"
#include "common/tool_locations.h"

#include <cctype>
#include <cerrno>
#include <cstdlib>
#include <map>
#include <set>

namespace gorv::analyzer {

namespace {

struct tarn_hfi {
    std::string ca = "unknown";
    std::string hardware_version = "unknown";
    std::string node_guid = "unknown";
    std::string system_image_guid = "unknown";
    std::string port_guid = "0x0";
    std::string capability_mask = "0x0";
    std::string physical_state = "unknown";
    std::string state = "unknown";
    double rate = 0;
    int port = 0;
    int base_lid = 0;
    int lmc = 0;
    int sm_lid = 0;
};
using Ports = std::map<std::uint64_t, tarn_hfi>; // by GUID, which both reports tell

// With or without "0x", up to the first other character; nothing when there is none.
std::optional<std::uint64_t> read_hex(std::string_view text) {
    const std::string digits(text);
    char* end = nullptr;
    errno = 0;
    const std::uint64_t value = std::strtoull(digits.c_str(), &end, 16);
    return end == digits.c_str() || errno == ERANGE ? std::nullopt : std::optional(value);
}

std::int64_t parse_hex(std::string_view text) {
    return std::int64_t(read_hex(text).value_or(-1));
}

double link_speed(std::int64_t code) {
    return code == 2 ? 25.0 : code == 1 ? 12.5 : 0.0;
}

// The lines of a port's state that count.
const struct {
    std::string_view label;
    void (*set)(tarn_hfi& port, std::string_view value);
} port_fields[] = {
    {"PortStates.s.PortState..",
     [](tarn_hfi& port, auto value) {
         port.state = parse_hex(value) == 4 ? "Active" : "NotActive";
     }},
    {"PortStates.s.PortPhysicalState..",
     [](tarn_hfi& port, auto value) {
         port.physical_state = parse_hex(value) == 5 ? "LinkUp" : "LinkEitherPollingOrInactive";
     }},
    {"LinkSpeed.Active..",
     [](tarn_hfi& port, auto value) { port.rate = link_speed(parse_hex(value)); }},
    {"LID..", [](tarn_hfi& port, auto value) { port.base_lid = int(parse_hex(value)); }},
    {"MasterSMLID..", [](tarn_hfi& port, auto value) { port.sm_lid = int(parse_hex(value)); }},
    {"s1.LMC..", [](tarn_hfi& port, auto value) { port.lmc = int(parse_hex(value)); }},
    {"CapabilityMask.AsReg32..", [](tarn_hfi& port, auto value) { port.capability_mask = value; }},
    {"NodeGUID..", [](tarn_hfi& port, auto value) { port.node_guid = value; }},
    {"SystemImageGUID..", [](tarn_hfi& port, auto value) { port.system_image_guid = value; }},
};

// Of a line "LABEL.......... : VALUE"; empty when there is none. The label may not be the
// end of a longer one: MasterSMLID is no LID.
std::string_view get_port_field(std::string_view block, std::string_view label) {
    const auto is_letter = [&](std::size_t i) { return std::isalpha((unsigned char)block[i]); };
    std::size_t found = block.find(label);
    while (found != block.npos && found > 0 && is_letter(found - 1))
        found = block.find(label, found + 1);
    const std::size_t colon = block.find(" : ", found);
    const std::size_t end = block.find('\n', colon);
    return end == block.npos ? std::string_view() : block.substr(colon + 3, end - colon - 3);
}

// Blocks of lines as above, each between "####LOOKING AT PORT 1####" and "####END PORT
// 1####". False when one lacks a value; the others are read all the same.
bool tarnsmaquery_parse(std::string_view report, Ports& ports) {
    constexpr std::string_view begin_mark = "####LOOKING AT PORT ", end_mark = "####END PORT ";
    bool has_blocks = false, is_complete = true;
    std::size_t begin = report.find(begin_mark), end = 0;
    for (; begin != report.npos; begin = report.find(begin_mark, end)) {
        begin += begin_mark.size();
        end = report.find(end_mark, begin);
        const std::string_view block = report.substr(begin, end - begin);
        if (end == report.npos && block.find("####") == block.npos)
            break;
        has_blocks = true;
        const auto guid = read_hex(get_port_field(block, "PortGUID.."));
        if (guid.value_or(0) == 0)
            continue;
        tarn_hfi& port = ports[*guid];
        port.port = int(parse_hex(block));
        for (const auto& [label, set] : port_fields) {
            const std::string_view value = get_port_field(block, label);
            if (value.empty())
                is_complete = false;
            else
                set(port, value);
        }
    }
    return has_blocks && is_complete;
}

// Adapters as in
//     HFI 0000:18:00.0
//     HFI:   fabric0
//     Board: Series 100
//     GUID:  0011:2233:4455:6677
// with other lines before the last one.
bool tarnhfirev_parse(std::string_view report, Ports& ports) {
    static const Pattern heading("HFI\\s+\\S+\nHFI:\\s+(\\S+)\n.*Board:\\s+(.+)$");
    static const Pattern guid("^GUID:\\s+(\\S+):(\\S+):(\\S+):(\\S+)$");
    bool found = false;
    std::vector<std::string> adapter; // until its GUID is read
    const auto all = lines(report);
    for (std::size_t i = 2; i < all.size(); ++i) {
        const char* const begin = all[i - 2].data();
        const std::string_view last_lines(begin, all[i].data() + all[i].size() - begin);
        if (auto groups = match(last_lines, heading); !groups.empty()) {
            adapter = std::move(groups);
        } else if (all[i].starts_with("GUID:") && !adapter.empty()) {
            if (const auto parts = match(all[i], guid); !parts.empty()) {
                const std::string text = "0x" + parts[1] + parts[2] + parts[3] + parts[4];
                tarn_hfi& port = ports[std::uint64_t(parse_hex(text))];
                port.ca = adapter[1];
                port.hardware_version = adapter[2];
                port.port_guid = text;
                found = true;
            }
            adapter.clear();
        }
    }
    return found;
}

} // namespace

class Tarn : public AdapterPlugin {
public:
    explicit Tarn(void* context)
        : AdapterPlugin(context, "tarn",
                        {"TARN_PCI_DEVICE", "TARN_CONFIG", "TARN_FW_VER", "TARN_HFI_INFO"}) {}

    bool parse() override {
        const AdapterKind adapter_kind{
            Pattern("Class:\t(Network|Fabric) controller"), {FABRIC_MAKER}, {"Driver", "PhySlot"}};
        if (!lspci_parse("TARN_PCI_DEVICE", adapter_kind))
            return false;
        const bool has_ports = tarn_parse();
        const bool has_tools = tarntools_parse();
        const bool has_firmware = fw_ver_parse();
        return has_ports && has_tools && has_firmware;
    }

private:
    bool tarntools_parse() {
        for (const auto& [host, reports] : rows_by_host("tarntools"))
            send("TARN_CONFIG", reports,
                 {{"toolnames", list(found_tools(reports.back()->stdout))}});
        return !rows("tarntools").empty();
    }

    bool fw_ver_parse() {
        const auto as_text = [](std::string_view line) { return std::string(line); };
        for (const Row& row : rows("fw_ver"))
            send("TARN_FW_VER", row, {{"fw_ver", list(lines(trimmed(row.stdout)), as_text)}});
        return !rows("fw_ver").empty();
    }

    // Joins the last two reports of each host.
    bool tarn_parse() {
        const struct {
            std::string provider;
            bool (*read)(std::string_view report, Ports& ports);
            std::map<std::string, Sources> rows;
        } reports[] = {{"tarnsmaquery", tarnsmaquery_parse, rows_by_host("tarnsmaquery")},
                       {"tarnhfirev", tarnhfirev_parse, rows_by_host("tarnhfirev")}};
        std::set<std::string> hosts;
        for (const auto& report : reports)
            for (const auto& [host, rows] : report.rows)
                hosts.insert(host);
        if (hosts.empty())
            log::ErrorLog(log::WARNING) << "TARN information is incomplete in the database.";

        for (const std::string& host : hosts) {
            Ports ports;
            const Row* source = nullptr;
            std::string error;
            DpMulti error_codes;
            for (const auto& report : reports) {
                const auto found = report.rows.find(host);
                const Row* row = found == report.rows.end() ? nullptr : found->second.back();
                const bool is_good =
                    report.rows.empty() || (row && report.read(row->stdout, ports));
                if (!is_good)
                    error += report.provider + " failed to be parsed for node";
                error_codes.append(is_good ? 0 : 75);
                source = source ? source : row;
            }
            for (const auto& [guid, port] : ports)
                send_port(*source, port, error, error_codes);
        }
        return !hosts.empty();
    }

    // Also a report that is missing would tell of it.
    void send_port(const Row& source, const tarn_hfi& port, const std::string& error,
                   const DpMulti& error_codes) {
        send("TARN_HFI_INFO", source,
             {{"providers", list(std::vector<std::string>{"tarnsmaquery", "tarnhfirev"})},
              {"base-lid", port.base_lid},
              {"ca", port.ca},
              {"capability-mask", port.capability_mask},
              {"hardware-version", quoted(port.hardware_version)},
              {"lmc", port.lmc},
              {"node-guid", port.node_guid},
              {"physical-state", port.physical_state},
              {"port", port.port},
              {"port-guid", port.port_guid},
              {"rate", port.rate},
              {"sm-lid", port.sm_lid},
              {"state", port.state},
              {"system-image-guid", port.system_image_guid},
              {"error", quoted(error)},
              {"stderr", error_codes}});
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Tarn)
