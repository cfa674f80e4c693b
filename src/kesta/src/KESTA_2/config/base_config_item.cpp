#include "KESTA_2/config/base_config_item.h"

#include <ostream>

namespace KESTA_2_18::config {

using strings::ustring8;

void base_config_item::set(const ustring8& text, unsigned flags) {
    set(make_key_value(text, config_token::T_EQ), flags);
}

void base_config_item::set_array(const ustring8& name, const generic::varg_list& values,
                                 const generic::varg_list& flags) {
    set(name, types::nil, array_flag);
    for (std::size_t i = 0; i < values.count(); ++i)
        set(name + "." + std::to_string(i), values[i].value(),
            i < flags.count() ? flags[i].value().as_uint32() : 0);
}

base_config_item::key_value base_config_item::make_key_value(const ustring8& text,
                                                             config_token::tok_types separator) {
    using enum config_token::tok_types;
    config_token token;
    std::uint32_t position = 0;
    ustring8 key, value;
    while (get_token(text, position, token) != separator && token.type != T_END)
        if (token.type != T_NEWLINE && token.type != T_SPACE && token.type != T_TABCHAR)
            key += token.text;
    while (get_token(text, position, token) != T_NEWLINE && token.type != T_END)
        if (token.type != T_SPACE && token.type != T_TABCHAR)
            value += token.text;
    return {key, value};
}

void base_config_item::dump(std::ostream& out) const {
    out << "object : " << m_name << "\n|---------------\\\n";
    m_tree.dump(out, 1);
    out << "end\n";
}

std::ostream& operator<<(std::ostream& out, const base_config_item& item) {
    item.dump(out);
    return out;
}

} // namespace KESTA_2_18::config
