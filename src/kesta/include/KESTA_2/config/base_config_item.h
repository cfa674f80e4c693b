// One source of configuration values.
// No program here uses it.

#pragma once

#include <iosfwd>
#include <list>
#include <utility>

#include "KESTA_2/config/config_token.h"
#include "KESTA_2/config/config_tree.h"
#include "KESTA_2/generic/varg_list.h"

namespace KESTA_2_18::config {

class base_config_item;
// The sources of a manager: for each key the first that knows it decides.
using config_items = std::list<memory::pointers::rc_pointer<base_config_item>>;

class base_config_item
    : public generic::abilities::clone_ability,
      public generic::abilities::reference_count_pointer_ability<base_config_item> {
public:
    using key_value = std::pair<strings::ustring8, types::variant>;

    base_config_item() = default;

    // The forms with the manager's items may look at the other sources. Loading again
    // adds to what is there; unload() empties the item.
    virtual bool load(const config_items&) { return load(); }
    virtual bool load() { return true; }
    virtual bool save(const config_items&) { return true; }
    virtual bool save() { return true; }
    virtual void unload() {}
    virtual base_config_item* clone() const = 0;

    strings::ustring8 get_id() const { return m_name; }

    // These answer as config_tree does.
    const config_value* get_value(const strings::ustring8& key) const {
        return m_tree.get_node(key);
    }
    void get_array(const strings::ustring8& key, named_values& out) const {
        m_tree.get_array(key, out);
    }
    void get_value_pair_array(const strings::ustring8& key, named_values& out,
                              bool recursive) const {
        m_tree.get_value_pair_array(key, out, recursive);
    }

    // From a text "key = value".
    void set(const strings::ustring8& text, unsigned flags);
    void set(const key_value& pair, unsigned flags) { set(pair.first, pair.second, flags); }
    void set(const strings::ustring8& key, const types::variant& value, unsigned flags) {
        m_tree.set_node(key, value, flags);
    }
    // Makes the key an array. `flags` holds those of the elements, as far as it goes.
    void set_array(const strings::ustring8& name, const generic::varg_list& values,
                   const generic::varg_list& flags = {});

    // Splits at the first separator; the value ends with the line. Blanks and tabs go,
    // but for those in quotes.
    static key_value make_key_value(const strings::ustring8& text,
                                    config_token::tok_types separator);

    // The tokens of all configuration texts; see config_token.h.
    static config_token::tok_types get_token(const strings::ustring8& text, std::uint32_t& position,
                                             config_token& token) {
        return config::get_token(text, position, token);
    }

    void dump(std::ostream& out) const;

protected:
    explicit base_config_item(const strings::ustring8& name) : m_name(name) {}

    strings::ustring8 m_name;
    config_tree m_tree;
};

std::ostream& operator<<(std::ostream& out, const base_config_item& item);

} // namespace KESTA_2_18::config
