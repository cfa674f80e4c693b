// Configuration from several sources as if it were one.
//
//     config_manager config;
//     config.init(std_config_dispatch(argc, argv, environ, "/etc/tool.cfg"));
//     config.load();
//     int port = config.get_value("net.port", 80).as_int();
//
// Keys are told in config_tree.h, what the sources read in config_items.h.
//
// No program here uses it.

#pragma once

#include <iosfwd>
#include <memory>
#include <utility>
#include <vector>

#include "KESTA_2/config/config_dispatch.h"

namespace KESTA_2_18::config {

class config_manager {
public:
    using item_pointer = memory::pointers::rc_pointer<base_config_item>;

    config_manager() = default;
    config_manager(const config_manager&) = delete;
    config_manager& operator=(const config_manager&) = delete;
    virtual ~config_manager() = default;

    // Sets up new, empty sources. Until then load(), unload() and save() are false.
    void init(const config_dispatch& dispatch);
    bool load();
    bool unload();
    bool save();

    // The value in the first source that knows the key, even if only as a step of longer
    // keys (then it is true). An array gives its first element, or nil; a reference what
    // it leads to, or its own text where references go round in a circle.
    types::variant get_value(const strings::ustring8& key, types::variant default_value) const;
    bool value_exist(const strings::ustring8& key) const;
    bool is_array(const strings::ustring8& key) const;

    // These append what the first source with such an array or key has.
    void get_array(const strings::ustring8& key, std::vector<types::variant>& out) const;
    // The keys below, named relative to it.
    void get_key_value_array(const strings::ustring8& key,
                             std::vector<std::pair<strings::ustring8, types::variant>>& out,
                             bool recursive) const;

    // One source by its get_id(), or null. It may outlive the manager.
    item_pointer get_config_item(const strings::ustring8& id) const;

    void dump(std::ostream& out) const;

private:
    const base_config_item* find_array(const strings::ustring8& key) const;

    config_items m_items;
    std::unique_ptr<config_dispatch> p_dispatch;
};

std::ostream& operator<<(std::ostream& out, const config_manager& manager);

} // namespace KESTA_2_18::config
