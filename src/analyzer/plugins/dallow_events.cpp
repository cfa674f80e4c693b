// What happened to the persistent-memory modules of each node: provider "dallow_event" (a
// table of events) to class DALLOW_EVENTS.
#include "common/plugin.h"
#include "trindle/strings.h"
#include "wessel/missing_program.h"

#include <cstdint>
#include <map>

namespace gorv::analyzer {

namespace {

// In the order of the table's columns, then the module that the message names.
struct MemoryEvent {
    std::string time;
    std::int64_t id;
    std::string severity;
    int action_required;
    int code;
    std::string message;
    std::string module;
};

// Adds the events below the heading, but none that names no module. False, at the first
// of them, when a column doesn't hold its number.
bool read_events(std::string_view table, std::vector<MemoryEvent>& events) {
    static const Pattern module(R"(^.*DIMM\s(\w+))");
    constexpr std::size_t heading = 2, columns = 6;

    const auto table_lines = lines(trimmed(table));
    for (std::size_t i = heading; i < table_lines.size(); ++i) {
        const auto fields = str::split(std::string(table_lines[i]), '|');
        if (fields.size() < columns)
            continue;
        const auto id = number<std::int64_t>(fields[1]);
        const auto action_required = number<int>(fields[3]);
        const auto code = number<std::int64_t>(fields[4]);
        if (!id || !action_required || !code)
            return false;
        if (const auto groups = match(table_lines[i], module); !groups.empty())
            events.push_back({str::stripws(fields[0]), *id, str::stripws(fields[2]),
                              *action_required, static_cast<int>(*code), str::stripws(fields[5]),
                              groups[1]});
    }
    return true;
}

} // namespace

class DallowEvents : public Plugin {
public:
    explicit DallowEvents(void* context) : Plugin(context, "dallow_events", {"DALLOW_EVENTS"}) {}

    bool parse() override {
        if (!cluster || rows("dallow_event").empty())
            return false;
        std::map<std::string, NodeMemAttrData> node_data;
        for (const auto& node : *cluster)
            node_data[node->name].node = node.get();
        for (const Row& row : rows("dallow_event"))
            parse_events(row, node_data[row.hostname]);
        for (const auto& [host, report] : node_data)
            send_report(host, report);
        return true;
    }

private:
    struct NodeMemAttrData {
        const Node* node = nullptr;
        Sources sources;
        std::vector<MemoryEvent> events;
        std::string error; // why there are none
    };

    static void parse_events(const Row& row, NodeMemAttrData& report) {
        report.sources.push_back(&row);
        if (contains(row.stdout, "A non-root user is restricted to run only version command"))
            report.error = "Insufficient Privileges";
        else if (analysis::missing_program(row))
            return; // the tool isn't installed
        else if (!read_events(row.stdout, report.events))
            report.error = "Could not parse memory events information.";
        else if (report.events.empty())
            report.error = "No events found.";
    }

    void send_report(const std::string& host, const NodeMemAttrData& report) {
        const Node unknown;
        const Node& node = report.node ? *report.node : unknown;
        const auto quoted_message = [](const MemoryEvent& event) { return quoted(event.message); };
        const time_t time = report.sources.empty() ? 0 : report.sources.back()->unique_timestamp;
        send("DALLOW_EVENTS", report.sources,
             {{"node_id", host},
              {"timestamp", time},
              {"subcluster", node.subcluster},
              {"architecture", node.architecture},
              {"role", list(node.roles)},
              {"dimm-identifier", list(report.events, &MemoryEvent::module)},
              {"event-timestamp", list(report.events, &MemoryEvent::time)},
              {"event-identifier", list(report.events, &MemoryEvent::id)},
              {"event-severity", list(report.events, &MemoryEvent::severity)},
              {"action-required", list(report.events, &MemoryEvent::action_required)},
              {"event-code", list(report.events, &MemoryEvent::code)},
              {"event-message", list(report.events, quoted_message)},
              {"events-err", report.error}});
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::DallowEvents)
