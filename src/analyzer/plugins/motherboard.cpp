// Maker and model of each node's board: provider "dmidecode" to class MOTHERBOARD.
#include "common/plugin.h"

#include <array>

namespace gorv::analyzer {

namespace {

struct Board {
    std::string_view manufacturer, product;
};

// What the tool has printed, without whatever a login shell adds around it.
std::optional<std::string_view> find_section(std::string_view output) {
    const std::size_t begin = output.find("#####FORMATED_DMIDECODE_BASEBOARD_BEGIN#####\n");
    const std::size_t end = output.find("#####FORMATED_DMIDECODE_BASEBOARD_END#####\n");
    if (begin == output.npos || end == output.npos)
        return std::nullopt;
    return output.substr(begin, begin < end ? end - begin : output.npos);
}

// The value of an indented line "LABEL: VALUE".
std::optional<std::string_view> read_value(std::string_view line, std::string_view label) {
    const std::string_view text = line.substr(std::min(line.find_first_not_of(" \t"), line.size()));
    if (text.size() == line.size() || !text.starts_with(label))
        return std::nullopt;
    const std::string_view value = text.substr(label.size());
    return value.substr(std::min(value.find_first_not_of(" \t"), value.size()));
}

// A board counts when it is described as a whole.
std::vector<Board> read_boards(std::string_view section) {
    constexpr std::array<std::string_view, 4> labels = {
        "Manufacturer:", "Product Name:", "Version:", "Serial Number:"};
    std::vector<Board> boards;
    const auto section_lines = lines(section);
    for (std::size_t i = 0; i + labels.size() < section_lines.size(); ++i) {
        if (!section_lines[i].ends_with("Base Board Information"))
            continue;
        std::array<std::optional<std::string_view>, labels.size()> values;
        for (std::size_t k = 0; k < labels.size(); ++k)
            values[k] = read_value(section_lines[i + 1 + k], labels[k]);
        if (!containers::in(values, std::nullopt))
            boards.push_back({*values[0], *values[1]});
    }
    return boards;
}

} // namespace

class Motherboard : public Plugin {
public:
    explicit Motherboard(void* context) : Plugin(context, "motherboard", {"MOTHERBOARD"}) {}

    bool parse() override {
        bool complete = !rows("dmidecode").empty();
        for (const Row& row : rows("dmidecode")) {
            const auto section = find_section(row.stdout);
            if (!section) {
                complete = false;
                continue;
            }
            for (const Board& board : read_boards(*section))
                send("MOTHERBOARD", row,
                     {{"timestamp", row.unique_timestamp},
                      {"manufacturer", std::string(board.manufacturer)},
                      {"product-name", std::string(board.product)}});
        }
        return complete;
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Motherboard)
