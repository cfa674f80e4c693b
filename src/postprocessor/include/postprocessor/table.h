// The table of an issue whose findings differ from node to node. Nodes with the
// same values share a row.
#pragma once

#include <cstddef>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace gorv::postprocessor {

struct Row {
    std::vector<std::string> values;
    std::set<std::string> nodes;
    std::vector<std::string> nodes_as_inserted;

    // A cell for each header: the count of the nodes, the values, the nodes.
    std::vector<std::string> GetData() const;
    std::vector<std::string> GetNodes() const { return nodes_as_inserted; }
};

class Table {
public:
    // Not valid, and without lines.
    Table() = default;
    // The headers of the values; the two for the nodes are added.
    explicit Table(const std::vector<std::string>& value_headers);

    // 1, and nothing changes, when there isn't one value for each header.
    int InsertRow(const std::vector<std::string>& values, const std::vector<std::string>& nodes);
    // Those with most nodes first, then by their values. Until then they stand as they came.
    void Sort();

    // Whether every column has a name.
    bool IsValid() const;
    bool empty() const { return rows_.empty(); }
    std::size_t size() const { return rows_.size(); }

    const std::vector<std::string>& GetHeaders() const { return headers_; }
    const std::vector<Row>& GetRows() const { return rows_; }
    // The headers, then the rows, in columns; without line ends.
    std::vector<std::string> GetTableStrings() const;

private:
    std::vector<std::string> headers_ = {"#Nodes"};
    std::vector<std::size_t> widths_;
    std::vector<Row> rows_;
    std::map<std::vector<std::string>, std::size_t> places_; // of the rows, by their values
};

} // namespace gorv::postprocessor
