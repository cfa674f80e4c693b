#include "KESTA_2/config/config_manager.h"

#include <ostream>
#include <set>

namespace KESTA_2_18::config {

using strings::ustring8;

namespace {

bool is_array_node(const config_value* node) {
    return node && node->first & value_flag && node->first & array_flag;
}

} // namespace

void config_manager::init(const config_dispatch& dispatch) {
    p_dispatch.reset(dispatch.clone());
    m_items.clear();
    p_dispatch->setup(m_items);
}

bool config_manager::load() {
    if (p_dispatch)
        p_dispatch->load(m_items);
    return p_dispatch != nullptr;
}

bool config_manager::unload() {
    if (p_dispatch)
        p_dispatch->unload(m_items);
    return p_dispatch != nullptr;
}

bool config_manager::save() {
    if (p_dispatch)
        p_dispatch->save(m_items);
    return p_dispatch != nullptr;
}

types::variant config_manager::get_value(const ustring8& key, types::variant default_value) const {
    std::set<ustring8> followed;
    ustring8 name = key;
    for (auto item = m_items.begin(); item != m_items.end();) {
        const config_value* node = (*item)->get_value(name);
        if (!node) {
            ++item;
            continue;
        }
        if (is_array_node(node)) {
            const config_value* first = (*item)->get_value(name + ".0");
            return first ? first->second : types::variant(types::nil);
        }
        if (!(node->first & reference_flag))
            return node->second;
        followed.insert(name);
        name = node->second.as_utf8();
        if (followed.contains(name))
            return node->second;
        item = m_items.begin();
    }
    return default_value;
}

bool config_manager::value_exist(const ustring8& key) const {
    return get_value(key, types::nil) != types::nil;
}

const base_config_item* config_manager::find_array(const ustring8& key) const {
    for (const auto& item : m_items)
        if (is_array_node(item->get_value(key)))
            return item.get();
    return nullptr;
}

bool config_manager::is_array(const ustring8& key) const {
    return find_array(key) != nullptr;
}

void config_manager::get_array(const ustring8& key, std::vector<types::variant>& out) const {
    named_values elements;
    if (const base_config_item* item = find_array(key))
        item->get_array(key, elements);
    for (const auto& [name, element] : elements)
        out.push_back(element.second);
}

void config_manager::get_key_value_array(const ustring8& key,
                                         std::vector<std::pair<ustring8, types::variant>>& out,
                                         bool recursive) const {
    for (const auto& item : m_items) {
        if (!item->get_value(key))
            continue;
        named_values nodes;
        item->get_value_pair_array(key, nodes, recursive);
        for (const auto& [name, node] : nodes)
            out.emplace_back(name, node.second);
        return;
    }
}

config_manager::item_pointer config_manager::get_config_item(const ustring8& id) const {
    for (const auto& item : m_items)
        if (item->get_id() == id)
            return item;
    return {};
}

void config_manager::dump(std::ostream& out) const {
    out << "config_manager:\n";
    for (const auto& item : m_items)
        out << "\nconfig_item:\n" << *item;
    out << "\nno more config_items!\n\nending output\n";
}

std::ostream& operator<<(std::ostream& out, const config_manager& manager) {
    manager.dump(out);
    return out;
}

} // namespace KESTA_2_18::config
