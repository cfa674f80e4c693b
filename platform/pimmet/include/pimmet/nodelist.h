// Where the installation is, and which machines a run is about. The class of a
// node list stands in model/node.h; its bodies are here.
//
// A node file holds one host a line and, if wanted, what it is:
//
//     # the new rack
//     node1 subcluster=gpu role=compute,storage alias=n1
//
// A host named twice counts once. Names should be what the host calls itself.
#pragma once

#include "model/node.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace gorv {

// Whether the node file names a subcluster for the node.
bool historic_subcluster_present(const Node& node);

namespace node {

// The installation root, absolute and without a slash at its end: GORV_TEST_INSTALL_ROOT,
// else GORV_ROOT, else the folder above this library that holds etc/gorv.xml.
std::string get_default_path();

// Adds the nodes of a file to the list. False, after an error record, when it
// can't be read, names no host or holds something else.
bool read_nodefile(const std::string& path, Nodelist& nodes);

// Fills in the nodes of the surrounding batch job, none without one.
void discoverNodes(std::vector<Node>& nodes);

// Every role that a node can have, with a bit of its own.
extern const std::map<std::string, std::uint64_t> role_str_map;

// Says what nobody has said of a node: it computes, and belongs to the default subcluster. Whoever
// learns of nodes completes them, so that every node of a run has a role and a subcluster. Rules
// compare nodes with the same roles, so these are sorted, and each stands once. The node
// "localhost" is this machine, whose name is an alias then.
void complete(Node& node);

} // namespace node
} // namespace gorv
