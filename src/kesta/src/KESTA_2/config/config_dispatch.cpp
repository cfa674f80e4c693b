#include "KESTA_2/config/config_dispatch.h"

namespace KESTA_2_18::config {

using generic::abilities::create_dynamic;

void ordered_dispatch::load(config_items& items) const {
    for (const auto& item : items)
        item->load(items);
}

void ordered_dispatch::unload(config_items& items) const {
    for (const auto& item : items)
        item->unload();
}

void ordered_dispatch::save(config_items& items) const {
    for (const auto& item : items)
        item->save(items);
}

void std_config_dispatch::setup(config_items& items) const {
    items.push_back(create_dynamic<commandline_item>(m_argc, m_argv));
    items.push_back(create_dynamic<file_item>(m_file_name));
    items.push_back(create_dynamic<enviroment_item>(m_envp));
}

module_config_dispatch::module_config_dispatch(const generic::varg_list& files,
                                               const char* const* envp)
    : m_envp(envp) {
    for (const generic::argument& file : files)
        m_files.push_back(file.value().as_string());
}

void module_config_dispatch::setup(config_items& items) const {
    for (const std::string& file : m_files)
        items.push_back(create_dynamic<file_item>(file));
    items.push_back(create_dynamic<enviroment_item>(m_envp));
    items.push_back(user_item().clone());
}

} // namespace KESTA_2_18::config
