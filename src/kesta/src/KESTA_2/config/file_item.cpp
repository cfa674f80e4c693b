#include <algorithm>
#include <fstream>
#include <string_view>

#include "KESTA_2/config/config_items.h"
#include "KESTA_2/system/files.h"
#include "KESTA_2/system/io.h"

namespace KESTA_2_18::config {

using strings::ustring8;
using enum config_token::tok_types;

namespace {

bool is_readable(const ustring8& path) {
    return !system::io::is_directory(path) && std::ifstream(path).good();
}

// The first readable file that the value of `key` and `suffix` name, or "".
ustring8 find_file(const config_items& items, const ustring8& key, const char* suffix) {
    for (const auto& item : items)
        if (const config_value* value = item->get_value(key))
            if (const ustring8 path = value->second.as_utf8() + suffix; is_readable(path))
                return path;
    return {};
}

class file_reader {
public:
    file_reader(const ustring8& text, base_config_item& item) : m_text(text), m_item(item) {}

    void read() {
        while (next() != T_END) {
            if (is_blank() || m_token.type == T_NEWLINE)
                continue;
            if (is_comment())
                skip_line();
            else if (m_token.type == T_SBRACKET)
                read_section();
            else
                read_assignment();
        }
    }

private:
    config_token::tok_types next() { return get_token(m_text, m_position, m_token); }
    bool is_blank() const { return m_token.type == T_SPACE || m_token.type == T_TABCHAR; }
    bool is_comment() const { return m_token.type == T_POUND || m_token.type == T_FSFS; }

    // Up to the line's end, byte by byte: a lone quote in a comment opens no string.
    void skip_line() {
        m_position =
            static_cast<std::uint32_t>(std::min(m_text.find('\n', m_position), m_text.size()));
    }

    void read_section() {
        m_section.clear();
        while (next() != T_EBRACKET && m_token.type != T_END)
            if (!is_blank() && m_token.type != T_NEWLINE)
                m_section += m_token.text;
        if (!m_section.empty())
            m_section += ".";
    }

    // Only "=" ends a key, so a line without one belongs to the key of the next.
    void read_assignment() {
        ustring8 key;
        bool opened = false, is_array = false; // "[]" in quotes belongs to the name
        for (; m_token.type != T_EQ && m_token.type != T_END; next()) {
            if (is_blank() || m_token.type == T_NEWLINE)
                continue;
            key += m_token.text;
            is_array = opened && m_token.type == T_EBRACKET;
            opened = m_token.type == T_SBRACKET;
        }
        if (is_array)
            read_array(m_section + key.substr(0, key.size() - 2));
        else if (const ustring8 value = read_value(); !key.empty() && !value.empty())
            m_item.set(m_section + key, value, 0);
    }

    ustring8 read_value() {
        ustring8 value;
        while (next() != T_NEWLINE && m_token.type != T_END) {
            if (is_comment())
                skip_line();
            else if (!is_blank())
                value += m_token.text;
        }
        return value;
    }

    // The list goes on after a comma at the end of a line.
    void read_array(const ustring8& key) {
        generic::varg_list values;
        ustring8 value;
        bool after_comma = false;
        while (next() != T_END && (m_token.type != T_NEWLINE || after_comma)) {
            if (is_comment()) {
                skip_line();
            } else if (m_token.type == T_NON_ALPHA_NUM && m_token.text == ",") {
                values.push_back(value);
                value.clear();
                after_comma = true;
            } else if (!is_blank() && m_token.type != T_NEWLINE) {
                value += m_token.text;
                after_comma = false;
            }
        }
        if (value.empty())
            return;
        values.push_back(value);
        m_item.set_array(key, values);
    }

    const ustring8& m_text;
    base_config_item& m_item;
    std::uint32_t m_position = 0;
    config_token m_token;
    ustring8 m_section; // with its "."
};

// A quote inside gets a backslash, which stays in the value when it is read: without it
// the string would end there and the next one run on into other keys.
ustring8 in_quotes(const ustring8& text) {
    ustring8 result = "\"";
    bool guarded = false; // by a backslash before it
    for (char c : text) {
        if (c == '"' && !guarded)
            result += '\\';
        result += c;
        guarded = c == '\\' && !guarded;
    }
    // A last backslash that would guard the closing quote goes behind it.
    result.insert(result.size() - guarded, "\"");
    return result;
}

// Quotes also what the reader would take for a comment or for one of `specials`, and
// what would make one token with the "=" before it.
ustring8 written(const ustring8& text, const char* specials) {
    const bool plain = quote_value(text) == text && text.find_first_of(specials) == text.npos &&
                       text.find("//") == text.npos && !text.starts_with('=');
    return plain ? text : in_quotes(text);
}

// A key has its "=" behind it.
ustring8 written_key(const ustring8& key) {
    const bool joins = !key.empty() && std::string_view("+-*:<>").find(key.back()) != key.npos;
    return joins ? in_quotes(key) : written(key, "#\"=[]");
}

// A section is named with a "." behind it here, as its keys begin. So steps without a name
// keep their place: "/mnt/data" has three.
class file_writer {
public:
    explicit file_writer(const base_config_item& item) : m_item(item) {}

    ustring8 write() {
        // Top-level keys have no section, so they come before any.
        write_values("");
        if (!m_text.empty())
            m_text += "\n";
        write_sections_below("");
        return m_text;
    }

private:
    named_values children(const ustring8& section) const {
        named_values nodes;
        m_item.get_value_pair_array(section, nodes, false);
        return nodes;
    }

    void write_sections_below(const ustring8& above) {
        for (const auto& [name, node] : children(above)) {
            const ustring8 section = above + name + ".";
            if (children(section).empty())
                continue;
            if (!(node.first & array_flag)) {
                m_text += "[" + written(above + name, "#\"[]") + "]\n";
                write_values(section);
                m_text += "\n";
            }
            write_sections_below(section);
        }
    }

    void write_values(const ustring8& section) {
        // The header of "." is "[]", which is that of the top level as well.
        const ustring8 lead = section == "." ? "." : "";
        for (const auto& [name, node] : children(section)) {
            const auto& [flags, value] = node;
            if (!flags)
                continue;
            m_text += written_key(lead + (name.empty() ? "." : name));
            if (flags == (value_flag | array_flag))
                m_text += "[]=" + elements(section + name + ".");
            else
                m_text += "=" + written(value.as_utf8(), "#\"");
            m_text += "\n";
        }
    }

    ustring8 elements(const ustring8& array) const {
        named_values values;
        m_item.get_array(array, values);
        ustring8 text;
        for (const auto& [index, element] : values)
            text += (index == "0" ? "" : ",") + written(element.second.as_utf8(), "#\",");
        return text;
    }

    const base_config_item& m_item;
    ustring8 m_text;
};

} // namespace

bool file_item::load(const config_items& items) {
    if (const ustring8 chosen = find_file(items, "cfg_file", ""); !chosen.empty())
        m_file_name = chosen;
    else if (m_file_name.empty())
        m_file_name = find_file(items, "application.name.raw", ".cfg");
    return load();
}

bool file_item::load() {
    load_file();
    return true;
}

void file_item::load_file() {
    ustring8 text;
    if (!m_file_name.empty() && system::load_file(m_file_name, text) == 0)
        file_reader(text, *this).read();
}

bool file_item::save() {
    return system::store_file(m_file_name, file_writer(*this).write()) == 0;
}

file_item* file_item::clone() const {
    return generic::abilities::create_dynamic<file_item>(*this);
}

ustring8 quote_value(const ustring8& text) {
    return text.find_first_of(" \r\t\n") == text.npos ? text : "\"" + text + "\"";
}

} // namespace KESTA_2_18::config
