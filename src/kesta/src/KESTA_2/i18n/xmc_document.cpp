#include "KESTA_2/i18n/xmc_document.h"

#include <algorithm>
#include <map>
#include <string_view>

#include "KESTA_2/strings/utilities.h"

namespace KESTA_2_18::i18n::_private {

using strings::ustring8;

namespace {

message_item::type_t parse_message_type(const ustring8& keyword) {
    static const std::map<std::string_view, message_item::type_t> types{
        {"value", message_item::literal},
        {"string", message_item::string},
        {"number", message_item::number},
        {"int", message_item::integer},
        {"double", message_item::real},
        {"time", message_item::time},
        {"date", message_item::date},
        {"memory", message_item::memory},
        {"mem", message_item::memory},
        {"mem_unit", message_item::memory_unit},
        {"memory_unit", message_item::memory_unit},
        {"metric", message_item::metric},
        {"metric_unit", message_item::metric_unit},
        {"duration", message_item::duration},
    };
    const auto found = types.find(strings::to_lower(keyword));
    return found == types.end() ? message_item::string : found->second;
}

bool is_absolute(const ustring8& path) {
    return path.starts_with('/') || path.starts_with('\\') || (path.size() > 2 && path[1] == ':');
}

} // namespace

load_error xmc_document::parse(const ustring8& text) {
    parser::xml_token_stream tokens;
    const auto xml_error = tokens.parse(text);
    if (xml_error.m_type != parser::xml_parser::parse_error::no_error)
        return load_error(xml_error).append_error_stack(load_error::in_file, m_path);
    if (tokens.size() == 0)
        return load_error::unexpected_end;

    m_token = tokens.begin();
    m_end = tokens.end();
    try {
        parse_xmc_header();
        return parse_children();
    } catch (load_error& error) {
        return error.append_error_stack(load_error::in_file, m_path);
    }
}

// The version is the root's only attribute.
void xmc_document::parse_xmc_header() {
    skip_ignorable();
    if (m_token == m_end)
        throw load_error(load_error::not_xmc, "Value Not Defined");
    if (!at(token::element_start, "xmc"))
        throw load_error(load_error::not_xmc, m_token->value());
    step();
    if (!at(token::attribute_name, "version"))
        throw load_error(load_error::invalid_attribute, m_token->value());
    step();
    if (m_token->value() != "1.0" && m_token->value() != "1.1")
        throw load_error(load_error::unsupported_version, m_token->value());
    step();
    step();
}

load_error xmc_document::parse_children() {
    bool seen = false;
    for (skip_ignorable(); !at(token::element_end, "xmc"); skip_ignorable()) {
        if (at(token::element_start, "catalog"))
            parse_catalog();
        else if (at(token::element_start, "include"))
            parse_include();
        else
            throw load_error(load_error::invalid_element, m_token->value());
        seen = true;
    }
    return seen ? load_error(load_error::no_error) : load_error(load_error::no_catalog, m_path);
}

void xmc_document::parse_catalog() {
    ustring8 name, language;
    parse_attributes([&](const ustring8& attribute, const ustring8& value) {
        if (attribute == "name")
            name = value;
        else if (attribute == "lang")
            language = value;
        else
            return false;
        return true;
    });

    if (m_loader.is_wanted(name, language)) {
        skip_ignorable();
        while (at(token::element_start, "msg")) {
            try {
                message_t message = parse_message();
                message._orginal_locale(language);
                m_loader.set_message(message, name);
            } catch (load_error& error) {
                throw error.append_error_stack(load_error::in_catalog, name);
            }
            skip_ignorable();
        }
    } else {
        while (!at(token::element_end, "catalog"))
            step();
    }
    if (!at(token::element_end, "catalog"))
        throw load_error(load_error::catalog_not_closed, name);
    ++m_token;
}

message_t xmc_document::parse_message() {
    ustring8 name, meta;
    parse_attributes([&](const ustring8& attribute, const ustring8& value) {
        if (attribute == "name")
            name = value;
        else if (attribute == "meta")
            meta = value;
        else
            return false;
        return true;
    });

    message_t::container items;
    ustring8 text;
    const auto end_text = [&] {
        if (!text.empty())
            items.emplace_back(text);
        text.clear();
    };
    // White space is one blank between words and after an argument, and none at the start.
    bool after_argument = false;
    for (; !at(token::element_end) && !at(token::element_start, "msg"); step()) {
        if (at(token::space)) {
            if (text.empty() ? after_argument : text.back() != ' ')
                text += " ";
            after_argument = false;
        } else if (at(token::character)) {
            text += m_token->value();
            after_argument = false;
        } else if (at(token::element_start, "br")) {
            text += "\n";
            parse_break();
        } else if (at(token::element_start, "argument") || at(token::element_start, "arg")) {
            end_text();
            try {
                items.push_back(parse_message_arg());
            } catch (load_error& error) {
                throw error.append_error_stack(load_error::in_message, name);
            }
            after_argument = true;
        } else if (at(token::element_start)) {
            throw load_error(load_error::invalid_element, m_token->value());
        }
    }
    end_text();
    step();
    return {name, items, meta};
}

void xmc_document::parse_break() {
    parse_attributes([](const ustring8&, const ustring8&) { return false; });
    if (!at(token::element_end, "br"))
        throw load_error(load_error::br_not_closed);
}

message_item xmc_document::parse_message_arg() {
    ustring8 descriptor;
    auto type = message_item::string;
    parse_attributes([&](const ustring8& attribute, const ustring8& value) {
        if (attribute == "name")
            descriptor = value;
        else if (attribute == "type")
            type = parse_message_type(value);
        else
            descriptor += "\1" + attribute + "\1" + value;
        return true;
    });
    while (!at(token::element_end))
        step();
    return {descriptor, type};
}

void xmc_document::parse_include() {
    parse_attributes([&](const ustring8& attribute, const ustring8& value) {
        if (attribute != "file")
            return false;
        include(value);
        return true;
    });
    if (!at(token::element_end, "include"))
        throw load_error(load_error::include_not_closed);
    ++m_token;
}

void xmc_document::include(const ustring8& file) {
    if (file.empty())
        throw load_error(load_error::file_not_found, file);
    const std::size_t directory_end = m_path.find_last_of("/\\");
    const ustring8 directory =
        directory_end == m_path.npos ? "./" : m_path.substr(0, directory_end + 1);
    const load_error error = m_loader.parse_file(is_absolute(file) ? file : directory + file);
    if (error.type != load_error::no_error)
        throw error;
}

template <class Take>
void xmc_document::parse_attributes(Take take) {
    for (step(); !at(token::start_tag_end); step()) {
        const token& name = *m_token;
        if (!at(token::attribute_name))
            throw load_error(load_error::invalid_attribute, name.value());
        step();
        if (!take(name.value(), m_token->value()))
            throw load_error(load_error::invalid_attribute, name.value());
    }
    step();
}

void xmc_document::step() {
    if (++m_token == m_end)
        throw load_error(load_error::unexpected_end);
}

void xmc_document::skip_ignorable() {
    while (m_token != m_end && (at(token::comment) || at(token::space) || at(token::character)))
        ++m_token;
}

} // namespace KESTA_2_18::i18n::_private
