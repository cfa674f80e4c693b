// Values under dotted keys such as "net.port".
// No program here uses it.

#pragma once

#include <iosfwd>
#include <map>
#include <utility>
#include <vector>

#include "KESTA_2/generic/abilities.h"
#include "KESTA_2/memory/pointers.h"
#include "KESTA_2/strings/ustring8.h"
#include "KESTA_2/types/variant.h"

namespace KESTA_2_18::config {

namespace _private {

// A map of rc_pointers whose copies hold clones of the objects.
template <class Key, class Pointer>
class deep_copy_map : public std::map<Key, Pointer> {
public:
    deep_copy_map() = default;
    deep_copy_map(const deep_copy_map& other) : std::map<Key, Pointer>() {
        for (const auto& [key, object] : other)
            this->emplace(key, object.get() ? object->clone() : nullptr);
    }
    // The copy is made first, so `other` may lie below this map.
    deep_copy_map& operator=(const deep_copy_map& other) {
        deep_copy_map copy(other);
        this->swap(copy);
        return *this;
    }
};

} // namespace _private

// The bits of a node's flags. A node without any is only a step of longer keys, and
// its value is true.
enum node_flags : unsigned {
    value_flag = 1,
    array_flag = 2,     // the elements are the children "0", "1", ...
    reference_flag = 4, // the value names another key
};

// Flags and value.
using config_value = std::pair<unsigned, types::variant>;
using named_values = std::vector<std::pair<strings::ustring8, config_value>>;

// A node and all below it. The steps of a key are separated by ".", "/" or "\", and
// letter case doesn't matter.
class config_tree : public generic::abilities::clone_ability,
                    public generic::abilities::reference_count_pointer_ability<config_tree> {
public:
    // A heap copy with copies of all nodes; they share the values.
    config_tree* clone() const;

    // Removes what is below this node.
    void erase() { m_children.clear(); }

    // Takes the first step off a key, in lower case.
    void parse_string(const strings::ustring8& key, strings::ustring8& head,
                      strings::ustring8& rest) const;

    // Replaces value and flags (value_flag is always added) and makes missing steps. A key
    // of more than 1000 steps is left out.
    void set_node(const strings::ustring8& key, const types::variant& value, unsigned flags);

    // Null when there is none; good until the node is erased.
    const config_value* get_node(const strings::ustring8& key) const;

    // These append. An array ends at its first missing index; what is no array has no
    // elements.
    void get_array(const strings::ustring8& key, named_values& out) const;
    // All nodes below the key, parents before their children, named relative to it.
    // `prefix` goes before the names when the key is empty.
    void get_value_pair_array(const strings::ustring8& key, named_values& out, bool recursive,
                              const strings::ustring8& prefix = {}) const;

    void dump(std::ostream& out, int depth) const;

private:
    // Null when there is none.
    const config_tree* find(const strings::ustring8& key) const;

    _private::deep_copy_map<strings::ustring8, memory::pointers::rc_pointer<config_tree>>
        m_children;
    config_value m_value{0, true};
};

std::ostream& operator<<(std::ostream& out, const config_tree& tree);

} // namespace KESTA_2_18::config
