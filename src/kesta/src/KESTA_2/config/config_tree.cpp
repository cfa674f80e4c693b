#include "KESTA_2/config/config_tree.h"

#include <algorithm>
#include <ostream>

#include "KESTA_2/config/config_token.h"
#include "KESTA_2/strings/utilities.h"

namespace KESTA_2_18::config {

using strings::ustring8;

namespace {

// Copies and destructors go down the tree level by level, so a key from a file or the
// environment could otherwise take the whole stack.
constexpr int most_steps = 1000;

} // namespace

config_tree* config_tree::clone() const {
    return generic::abilities::create_dynamic<config_tree>(*this);
}

void config_tree::parse_string(const ustring8& key, ustring8& head, ustring8& rest) const {
    const auto separator = std::find_if(key.begin(), key.end(), isConfigDotSlash);
    const ustring8 tail(separator == key.end() ? separator : separator + 1, key.end());
    head = strings::to_lower(ustring8(key.begin(), separator));
    rest = tail;
}

void config_tree::set_node(const ustring8& key, const types::variant& value, unsigned flags) {
    if (std::count_if(key.begin(), key.end(), isConfigDotSlash) >= most_steps)
        return;
    config_tree* node = this;
    ustring8 head, rest = key;
    do {
        parse_string(rest, head, rest);
        auto& child = node->m_children[head];
        if (!child.get())
            child = generic::abilities::create_dynamic<config_tree>();
        node = child.get();
    } while (!rest.empty());
    node->m_value = {flags | value_flag, value};
}

const config_tree* config_tree::find(const ustring8& key) const {
    const config_tree* node = this;
    ustring8 head, rest = key;
    do {
        parse_string(rest, head, rest);
        const auto child = node->m_children.find(head);
        if (child == node->m_children.end())
            return nullptr;
        node = child->second.get();
    } while (!rest.empty());
    return node;
}

const config_value* config_tree::get_node(const ustring8& key) const {
    const config_tree* node = find(key);
    return node ? &node->m_value : nullptr;
}

void config_tree::get_array(const ustring8& key, named_values& out) const {
    const config_tree* node = find(key);
    if (!node || !(node->m_value.first & array_flag))
        return;
    for (std::size_t index = 0;; ++index) {
        const auto element = node->m_children.find(std::to_string(index));
        if (element == node->m_children.end())
            return;
        out.emplace_back(element->first, element->second->m_value);
    }
}

void config_tree::get_value_pair_array(const ustring8& key, named_values& out, bool recursive,
                                       const ustring8& prefix) const {
    if (!key.empty()) {
        if (const config_tree* node = find(key))
            node->get_value_pair_array({}, out, recursive);
        return;
    }
    for (const auto& [name, child] : m_children) {
        const ustring8 path = prefix.empty() ? name : prefix + "." + name;
        out.emplace_back(path, child->m_value);
        if (recursive)
            child->get_value_pair_array({}, out, true, path);
    }
}

void config_tree::dump(std::ostream& out, int depth) const {
    const auto indent = [&]() -> std::ostream& {
        for (int level = 0; level < depth; ++level)
            out << "|\t\t";
        return out;
    };
    for (const auto& [name, child] : m_children) {
        const auto& [flags, value] = child->m_value;
        indent() << name << " : ";
        if (flags)
            out << flags << " " << value.as_string() << "\n";
        else
            out << "true\n";
        indent();
        if (child->m_children.empty()) {
            out << "|\n";
        } else {
            out << "|---------------\\\n";
            child->dump(out, depth + 1);
        }
    }
    indent() << "end\n";
}

std::ostream& operator<<(std::ostream& out, const config_tree& tree) {
    tree.dump(out, 0);
    return out;
}

} // namespace KESTA_2_18::config
