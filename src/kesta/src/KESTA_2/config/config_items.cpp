#include "KESTA_2/config/config_items.h"

namespace KESTA_2_18::config {

bool enviroment_item::load() {
    for (auto entry = m_envp; entry && *entry; ++entry)
        set(*entry, 0);
    return true;
}

enviroment_item* enviroment_item::clone() const {
    return generic::abilities::create_dynamic<enviroment_item>(*this);
}

user_item* user_item::clone() const {
    return generic::abilities::create_dynamic<user_item>(*this);
}

} // namespace KESTA_2_18::config
