#include "mpi/records.h"

#include "common/plugin.h"

#include <ostream>
#include <utility>

namespace gorv::analyzer::mpi {

namespace {

void write_list(std::ostream& out, const auto& items, const char* separator) {
    for (const char* before = ""; const auto& item : items)
        out << std::exchange(before, separator) << item;
}

} // namespace

std::ostream& operator<<(std::ostream& out, const Host& host) {
    return out << host.name << ", " << host.rank;
}

std::ostream& operator<<(std::ostream& out, const Test& test) {
    return out << test.group << ", " << test.bytes << ", " << test.repetitions << ", "
               << test.latency << ", " << test.bandwidth << ", " << test.message_rate;
}

std::ostream& operator<<(std::ostream& out, const Data& data) {
    write_list(out, data.hosts, ", ");
    for (const std::string& text : {data.fabric, data.provider})
        if (!text.empty())
            out << ", " << text;
    for (const Group& group : data.groups)
        write_list(out << "; " << group.id << ": ", group.ranks, ", ");
    write_list(out << " ;;tests ; ", data.tests, " ; ");
    return out;
}

NodeData::NodeData(const datastore::Row& row, const Node& node, std::string error)
    : row_id(row.row_id), row_db(row.row_db), timestamp(row.unique_timestamp),
      architecture(node.architecture), subcluster(node.subcluster), exit_status(row.exit_status),
      node_name(node.name), roles(list(node.roles)), stderr(std::move(error)) {}

} // namespace gorv::analyzer::mpi
