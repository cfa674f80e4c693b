#include "postprocessor/table.h"

#include "postprocessor/string_interface.h"

#include <algorithm>

namespace gorv::postprocessor {

std::vector<std::string> Row::GetData() const {
    std::vector<std::string> cells = {std::to_string(nodes.size())};
    cells.insert(cells.end(), values.begin(), values.end());
    cells.push_back(StringInterface::GetNodeStringSet(nodes));
    return cells;
}

Table::Table(const std::vector<std::string>& value_headers) {
    headers_.insert(headers_.end(), value_headers.begin(), value_headers.end());
    headers_.push_back("Nodes");
    for (const std::string& header : headers_)
        widths_.push_back(header.size() + 1);
}

int Table::InsertRow(const std::vector<std::string>& values,
                     const std::vector<std::string>& nodes) {
    if (values.size() + 2 != headers_.size())
        return 1;
    const auto [place, added] = places_.try_emplace(values, rows_.size());
    Row& row = added ? rows_.emplace_back(Row{values, {}, {}}) : rows_[place->second];
    for (const std::string& node : nodes)
        if (row.nodes.insert(node).second)
            row.nodes_as_inserted.push_back(node);
    // Later nodes of a row don't widen the column: it is the last one.
    if (added) {
        const std::vector<std::string> cells = row.GetData();
        for (std::size_t i = 0; i < cells.size(); ++i)
            widths_[i] = std::max(widths_[i], cells[i].size() + 1);
    }
    return 0;
}

void Table::Sort() {
    std::ranges::sort(rows_, [](const Row& a, const Row& b) {
        return a.nodes.size() != b.nodes.size() ? a.nodes.size() > b.nodes.size()
                                                : a.values < b.values;
    });
    for (std::size_t i = 0; i < rows_.size(); ++i)
        places_[rows_[i].values] = i;
}

bool Table::IsValid() const {
    return headers_.size() >= 2 && std::ranges::find(headers_, "") == headers_.end();
}

std::vector<std::string> Table::GetTableStrings() const {
    if (widths_.empty())
        return {};
    std::vector<std::string> lines;
    const auto add = [&](const std::vector<std::string>& cells) {
        std::string& line = lines.emplace_back();
        for (std::size_t i = 0; i < cells.size(); ++i)
            line += cells[i] + std::string(widths_[i] - std::min(widths_[i], cells[i].size()), ' ');
    };
    add(headers_);
    for (const Row& row : rows_)
        add(row.GetData());
    return lines;
}

} // namespace gorv::postprocessor
