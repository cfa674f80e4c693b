// The machines under test.
#pragma once

#include <cstdint>
#include <ctime>
#include <iosfwd>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace gorv {

struct Node {
    using identifier_type = std::string;

    std::string subcluster;
    std::string name; // the host name: what identifies the node
    std::vector<std::string> roles;
    std::set<std::string> aliases;
    std::string architecture;
    std::time_t uptime = 0; // without effect, as the next
    std::time_t last_reboot_time = 0;

    operator std::string() const { return name; }
};

using Node_type = std::shared_ptr<Node>;
using Node_export_type = std::shared_ptr<const Node>;
using cluster_find_return_type = std::pair<bool, Node_export_type>;

struct CompareNodes {
    using is_transparent = void;

    bool operator()(const Node_type& a, const Node_type& b) const { return a->name < b->name; }
    bool operator()(const Node_type& a, const std::string& name) const { return a->name < name; }
    bool operator()(const std::string& name, const Node_type& b) const { return name < b->name; }
};

// One node of each name: of two with the same name the first one stays. find takes
// the name.
using NodeList_type = std::set<Node_type, CompareNodes>;

// One sort key of the reported findings.
struct Sorting {
    enum FIELD : std::int32_t { CONFIDENCE, ID, NODE, SEVERITY };

    Sorting(bool ascending, FIELD field) : ascending(ascending), field(field) {}

    bool ascending;
    FIELD field;
};

namespace node {

// Nodes in the order in which they were named. The utility library (pimmet)
// builds it from host names and node files.
class Nodelist {
public:
    Nodelist() = default;
    explicit Nodelist(const std::vector<std::string>& names);

    // Adds the nodes of a node file. False when it holds something else.
    bool parse(std::istream& nodefile);

    static bool hostname_valid(const std::string& name);

    std::vector<Node> nodes;
    std::map<std::string, int> name_map; // name to index in nodes
};

} // namespace node
} // namespace gorv
