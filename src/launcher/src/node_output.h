// What the nodes of one launch print. However much it is, little is kept of each.
#pragma once

#include "sessions.h"

#include <array>
#include <cstddef>
#include <map>
#include <set>
#include <string>
#include <string_view>

namespace gorv::launcher {

// Before each line that a command prints, followed by "NODE: ". What the shell of a node says on
// its own, when it starts, comes without. A line with no more than "NODE" tells that the command
// begins, one with "NODE:" that it has ended well.
inline const std::string MARK = "gorv> ";

class NodeOutput {
public:
    struct Node {
        std::size_t size = 0; // of all that it has printed
        bool begun = false;   // its command
        bool ended = false;   // the same, well
        bool killed = false;  // its ssh
        std::string out, err; // the first lines of the command, and of all errors
    };

    // Lines that name no node count as the speaker's.
    NodeOutput(const std::set<std::string>& names, const std::string& speaker);

    void take(std::string_view text, Sessions::Stream stream);
    void finish(); // takes last lines without an end

    const std::map<std::string, Node>& nodes() const { return nodes_; }

private:
    Node* find(std::string_view name);
    Node& find_speaker(std::string_view line);
    void keep(const std::string& line, Sessions::Stream stream);

    std::map<std::string, Node> nodes_;
    Node& speaker_;
    std::map<std::string, Node*, std::less<>> labels_; // pdsh often leaves the domain out
    std::array<std::string, 2> unfinished_;            // lines of the two streams
};

} // namespace gorv::launcher
