#include "node_output.h"

#include <algorithm>

namespace gorv::launcher {

namespace {

constexpr std::size_t KEPT = 16384; // bytes of each node and stream

} // namespace

NodeOutput::NodeOutput(const std::set<std::string>& names, const std::string& speaker)
    : speaker_(nodes_[speaker]) {
    for (const std::string& name : names) {
        Node& node = nodes_[name];
        labels_[name.substr(0, name.find('.'))] = &node;
    }
    for (const std::string& name : names)
        labels_[name] = &nodes_[name];
}

NodeOutput::Node* NodeOutput::find(std::string_view name) {
    const auto found = labels_.find(name);
    return found == labels_.end() ? nullptr : found->second;
}

// Lines begin with pdsh's label, unless the one before had no end. Its own are like "pdsh@head:
// node: ssh exited with exit code 255".
NodeOutput::Node& NodeOutput::find_speaker(std::string_view line) {
    if (const std::size_t mark = line.find(MARK); mark != std::string_view::npos) {
        const std::string_view rest = line.substr(mark + MARK.size());
        if (Node* node = find(rest.substr(0, rest.find(':'))))
            return *node;
    }
    if (const std::size_t name = line.find(": "); line.starts_with("pdsh@") && name < line.size())
        line.remove_prefix(name + 2);
    Node* node = find(line.substr(0, line.find(':')));
    return node ? *node : speaker_;
}

void NodeOutput::take(std::string_view text, Sessions::Stream stream) {
    std::string& line = unfinished_[stream];
    while (!text.empty()) {
        const std::size_t end = text.find('\n');
        const std::string_view piece = text.substr(0, end);
        // The beginning of an endless line is enough to tell whose it is.
        line += piece.substr(0, KEPT - std::min(KEPT, line.size()));
        find_speaker(line).size += piece.size() + 1;
        if (end == std::string_view::npos)
            return;
        keep(line, stream);
        line.clear();
        text.remove_prefix(end + 1);
    }
}

void NodeOutput::finish() {
    for (const auto stream : {Sessions::OUT, Sessions::ERR})
        if (!unfinished_[stream].empty())
            take("\n", stream);
}

void NodeOutput::keep(const std::string& line, Sessions::Stream stream) {
    Node& node = find_speaker(line);
    if (stream == Sessions::ERR) {
        node.killed |= line.starts_with("pdsh@") && line.find("killed by signal") != line.npos;
        if (node.err.size() < KEPT)
            node.err += line + "\n";
        return;
    }
    const std::size_t mark = line.find(MARK);
    if (mark == std::string::npos)
        return;
    node.begun = true;
    const std::string told = line.substr(mark + MARK.size());
    if (told.ends_with(':'))
        node.ended = true;
    else if (told.find(':') != std::string::npos && node.out.size() < KEPT)
        node.out += told + "\n";
}

} // namespace gorv::launcher
