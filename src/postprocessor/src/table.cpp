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
    const auto [row, added] = rows_.try_emplace(values);
    row->second.insert(nodes.begin(), nodes.end());
    // Later nodes of a row don't widen the column: it is the last one.
    if (added) {
        const std::vector<std::string> cells = Row{row->first, row->second}.GetData();
        for (std::size_t i = 0; i < cells.size(); ++i)
            widths_[i] = std::max(widths_[i], cells[i].size() + 1);
    }
    return 0;
}

bool Table::IsValid() const {
    return headers_.size() >= 2 && std::ranges::find(headers_, "") == headers_.end();
}

std::vector<Row> Table::GetRows() const {
    std::vector<Row> rows;
    for (const auto& [values, nodes] : rows_)
        rows.push_back({values, nodes});
    std::ranges::stable_sort(rows, std::greater(), [](const Row& row) { return row.nodes.size(); });
    return rows;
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
    for (const Row& row : GetRows())
        add(row.GetData());
    return lines;
}

} // namespace gorv::postprocessor
