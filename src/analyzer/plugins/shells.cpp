// Which shells run on each node: provider "shells" to class SHELLS-TOOL-SET, with what each
// of them printed, and which are there but don't run: programs, and links to these. Of a shell that
// was tried on other nodes, but has no line here that can be read, nothing is known.
#include "common/plugin.h"
#include "trindle/strings.h"

#include <set>

namespace gorv::analyzer {

namespace {

constexpr int not_found = 127;

struct Shell {
    std::string name, status, output;
    bool is_link;
};

// Takes a line of five words: name, any, exit status, any, label:text.
std::optional<Shell> read_shell(std::string_view line) {
    const auto words = str::split(std::string(line), ' ');
    if (words.size() != 5 || !contains(words[4], ":"))
        return std::nullopt;
    const auto printed = str::split(words[4], ':');
    return Shell{words[0], words[2], printed.size() == 2 ? printed[1] : "", printed[0] == "link"};
}

std::vector<Shell> read_shells(std::string_view output) {
    std::vector<Shell> shells;
    for (const std::string_view line : lines(trimmed(output)))
        if (const auto shell = read_shell(line))
            shells.push_back(*shell);
    return shells;
}

} // namespace

class Shells : public Plugin {
public:
    explicit Shells(void* context) : Plugin(context, "shells", {"SHELLS-TOOL-SET"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        std::set<std::string> tried;
        for (const Row& row : rows("shells"))
            for (const Shell& shell : read_shells(row.stdout))
                tried.insert(shell.name);
        for (const Row& row : rows("shells")) {
            if (!find_node(row.hostname))
                continue;
            DpMulti names, outputs, broken, broken_links;
            std::set<std::string> unknown = tried;
            for (const Shell& shell : read_shells(row.stdout)) {
                const auto status = number<int>(shell.status);
                if (status)
                    unknown.erase(shell.name);
                if (shell.status == "0") {
                    names.append(shell.name);
                    outputs.append(quoted(shell.output));
                } else if (status.value_or(not_found) != not_found) {
                    (shell.is_link ? broken_links : broken).append(shell.name);
                }
            }
            if (!row.stdout.empty() && read_shells(row.stdout).empty())
                add_unreadable(row);
            send("SHELLS-TOOL-SET", row,
                 {{"toolnames", names},
                  {"stdouts", outputs},
                  {"broken", broken},
                  {"broken-links", broken_links},
                  {"unknown", list(unknown)}});
        }
        return !rows("shells").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Shells)
