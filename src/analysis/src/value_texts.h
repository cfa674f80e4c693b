// What the text of a value tells when nodes are compared: some of it is only the node's own name,
// address or id. Pure functions.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace gorv::analysis {

// A node's names come in lower case, the longest first.
using OwnNames = std::vector<std::string>;

// The text with a stand-in for the names of its node.
std::string without_own_names(std::string text, const OwnNames& own_names);

// Whether a node's text is another one, where its names may take the place of the stand-in. A name
// can be a word like any other: with the alias "data", "/data/n1" is "/data/" with the stand-in
// too.
bool can_be(std::string_view text, std::string_view other, const OwnNames& own_names);

// Whether it is an address or an id such as that of a machine: two nodes have different ones.
bool is_identity(const std::string& text);

// As it stands in a message beside another: "/scratch/<its name>". Nothing is missing, and a long
// text is cut to the place where the two begin to differ.
std::string shown(std::string text, std::string other);

} // namespace gorv::analysis
