#include <algorithm>
#include <iostream>
#include <string_view>
#include <vector>

#include "KESTA_2/config/config_items.h"
#include "KESTA_2/strings/utilities.h"

namespace KESTA_2_18::config {

using strings::ustring8;
using enum config_token::tok_types;

namespace {

// "/usr/bin/tool.sh" is "tool.sh", with "tool" and "sh" below it.
void set_program_name(commandline_item& item, std::string_view path) {
    const ustring8 name(std::string(path.substr(path.rfind('/') + 1)));
    item.set("application.name", std::string(name), 0);
    const std::vector<ustring8> parts = strings::split_string(name, ".");
    if (parts.size() > 1)
        item.set("application.name.extention", std::string(parts.back()), 0);
    std::string raw;
    for (std::size_t i = 0; i + 1 < parts.size(); ++i)
        raw += parts[i];
    item.set("application.name.raw", raw, 0);
}

// The text of a token in a value, where blanks count.
std::string value_text(const ustring8& argument, const config_token& token) {
    if (token.type == T_SPACE)
        return argument.substr(token.start, token.end - token.start);
    return token.text;
}

// The rest of an argument, as one value or, with `separator`, cut at every such token.
generic::varg_list read_values(const ustring8& argument, std::uint32_t position,
                               std::string_view separator) {
    generic::varg_list values;
    std::string value;
    for (config_token token; get_token(argument, position, token) != T_END;) {
        if (token.type == T_NON_ALPHA_NUM && token.text == separator) {
            values.push_back(value);
            value.clear();
        } else {
            value += value_text(argument, token);
        }
    }
    values.push_back(value);
    return values;
}

void set_values(commandline_item& item, const ustring8& key, const generic::varg_list& values) {
    if (values.count() == 1)
        item.set(key, values[0].value(), 0);
    else
        item.set_array(key, values);
}

struct option_key {
    ustring8 name;
    char ending = '\0'; // '=', '$', or none when the key is the whole argument
    std::uint32_t value_position = 0;
};

option_key read_key(const ustring8& argument) {
    option_key result;
    std::uint32_t position = 1;
    for (config_token token; !result.ending && get_token(argument, position, token) != T_END;) {
        switch (token.type) {
        case T_EQ:
        case T_COLON:
        case T_COLONEQ:
            result.ending = '=';
            break;
        case T_GTEQ:
        case T_LTEQ:
        case T_PLUSEQ:
        case T_MINUSEQ:
        case T_TIMESEQ:
        case T_DIVEQ:
            result.name += token.text.front();
            result.ending = '=';
            break;
        case T_SPACE:
            break;
        default:
            if (token.type == T_NON_ALPHA_NUM && token.text == "$")
                result.ending = '$';
            else
                result.name += token.text;
        }
    }
    result.value_position = position;
    return result;
}

} // namespace

bool commandline_item::load() {
    if (!m_argv || m_argc == 0 || !m_argv[0])
        return true;
    set_program_name(*this, m_argv[0]);

    const std::vector<ustring8> arguments(m_argv + 1, m_argv + m_argc);
    for (auto argument = arguments.begin(); argument != arguments.end();) {
        const ustring8& text = *argument++;
        if (!text.starts_with('-') && !text.starts_with('/')) {
            std::cout << "Warning! unknown key:" << text << "\nIgnoring key and continuing\n";
            continue;
        }
        const option_key key = read_key(text);
        if (key.ending) {
            set_values(*this, key.name,
                       read_values(text, key.value_position, key.ending == '=' ? "," : ""));
        } else if (argument == arguments.end() || argument->starts_with('-') ||
                   argument->starts_with('/')) {
            set(key.name, value_flag);
        } else {
            const auto end = std::find_if(argument, arguments.end(),
                                          [](const ustring8& s) { return s.starts_with('-'); });
            generic::varg_list values;
            for (; argument != end; ++argument)
                values.push_back(read_values(*argument, 0, "")[0]);
            set_values(*this, key.name, values);
        }
    }
    return true;
}

commandline_item* commandline_item::clone() const {
    return generic::abilities::create_dynamic<commandline_item>(*this);
}

} // namespace KESTA_2_18::config
