// Which shells run on each node: provider "shells" to class SHELLS-TOOL-SET, with what each
// of them printed.
#include "common/plugin.h"
#include "trindle/strings.h"

namespace gorv::analyzer {

namespace {

struct Shell {
    std::string name, output;
};

// Takes a line of five words: name, any, exit status, any, label:text.
std::optional<Shell> read_working_shell(std::string_view line) {
    const auto words = str::split(std::string(line), ' ');
    if (words.size() != 5 || words[2] != "0" || !contains(words[4], ":"))
        return std::nullopt;
    const auto printed = str::split(words[4], ':');
    return Shell{words[0], printed.size() == 2 ? printed[1] : ""};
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
            DpMulti names, outputs;
            for (const std::string_view line : lines(trimmed(row.stdout)))
                if (const auto shell = read_working_shell(line)) {
                    names.append(shell->name);
                    outputs.append(quoted(shell->output));
                }
            send("SHELLS-TOOL-SET", row, {{"toolnames", names}, {"stdouts", outputs}});
        }
        return !rows("shells").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Shells)
