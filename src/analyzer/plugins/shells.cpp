// Which shells run on each node: provider "shells" to class SHELLS-TOOL-SET, with what each
// of them printed, and which are there but don't run: programs, and links to these.
#include "common/plugin.h"
#include "trindle/strings.h"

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

} // namespace

class Shells : public Plugin {
public:
    explicit Shells(void* context) : Plugin(context, "shells") {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const Row& row : rows("shells")) {
            if (!find_node(row.hostname))
                continue;
            DpMulti names, outputs, broken, broken_links;
            for (const std::string_view line : lines(trimmed(row.stdout)))
                if (const auto shell = read_shell(line); !shell) {
                    continue;
                } else if (shell->status == "0") {
                    names.append(shell->name);
                    outputs.append(quoted(shell->output));
                } else if (number<int>(shell->status).value_or(not_found) != not_found) {
                    (shell->is_link ? broken_links : broken).append(shell->name);
                }
            send("SHELLS-TOOL-SET", row,
                 {{"toolnames", names},
                  {"stdouts", outputs},
                  {"broken", broken},
                  {"broken-links", broken_links}});
        }
        return !rows("shells").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Shells)
