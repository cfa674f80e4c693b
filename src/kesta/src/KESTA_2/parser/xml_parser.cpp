#include "KESTA_2/parser/xml_parser.h"

#include <algorithm>

#include "KESTA_2/parser/characters.h"

namespace KESTA_2_18::parser {

using strings::ustring8;

namespace {

// Cuts off and returns the first `count` bytes.
std::string_view take(std::string_view& rest, std::size_t count) {
    const std::string_view taken = rest.substr(0, count);
    rest.remove_prefix(taken.size());
    return taken;
}

bool take_if(std::string_view& rest, std::string_view text) {
    const bool found = rest.starts_with(text);
    if (found)
        rest.remove_prefix(text.size());
    return found;
}

} // namespace

xml_parser::parse_error xml_parser::parse(const ustring8& text) {
    return parse(text.begin(), text.end());
}

xml_parser::parse_error xml_parser::parse(ustring8::const_iterator begin,
                                          ustring8::const_iterator end) {
    m_line = 0;
    m_in_tag = false;
    m_root_started = false;
    try {
        do_parse(std::string_view(begin, end));
    } catch (const parse_error& error) {
        return error;
    }
    return {m_open_elements.empty() ? parse_error::no_error : parse_error::unexpected_end, 0, ""};
}

void xml_parser::fail(parse_error::error_type type, const ustring8& text) const {
    throw parse_error(type, m_line, text);
}

void xml_parser::fail_at(std::string_view rest) const {
    fail(parse_error::unexpected_character, ustring8(rest.substr(0, 1)));
}

void xml_parser::do_parse(std::string_view rest) {
    parse_declaration(rest);
    while (!rest.empty()) {
        const ustring8 space = parse_whitespace(rest);
        if (!space.empty() && !m_in_tag)
            m_space.invoke(space);
        if (rest.empty())
            break;
        if (rest.front() == '<')
            parse_markup(rest);
        else if (m_in_tag)
            parse_in_tag(rest);
        else if (rest.front() == '>')
            fail_at(rest);
        else
            parse_character_data(rest);
    }
}

void xml_parser::parse_declaration(std::string_view& rest) {
    if (rest.size() > 3 && rest[3] == '<') // behind a byte-order mark
        rest.remove_prefix(3);
    if (!take_if(rest, "<?xml"))
        fail(parse_error::invalid_xml_header);
    while (!take_if(rest, "?>")) {
        if (rest.size() < 2)
            fail(parse_error::no_root_element);
        if (rest.front() == '<' || rest.front() == '>')
            fail(parse_error::invalid_xml_header);
        rest.remove_prefix(1);
    }
    parse_whitespace(rest);
    if (rest.empty())
        fail(parse_error::no_root_element);
}

// Comments and CDATA sections are taken whole, of a tag only the name.
void xml_parser::parse_markup(std::string_view& rest) {
    if (m_in_tag)
        fail_at(rest);
    if (take_if(rest, "<!--"))
        m_comment.invoke(parse_until("-->", rest));
    else if (take_if(rest, "<![CDATA["))
        m_character.invoke(parse_until("]]>", rest));
    else if (take_if(rest, "</"))
        parse_element_end(rest);
    else
        parse_element_start(rest);
}

ustring8 xml_parser::parse_until(std::string_view terminator, std::string_view& rest) {
    const std::size_t end = rest.find(terminator);
    if (end == rest.npos)
        fail(parse_error::unexpected_end);
    const ustring8 content(take(rest, end));
    rest.remove_prefix(terminator.size());
    return content;
}

void xml_parser::parse_element_start(std::string_view& rest) {
    if (m_open_elements.empty() && m_root_started)
        fail(parse_error::data_after_root);
    rest.remove_prefix(1);
    m_open_elements.push_back(parse_name(rest));
    m_attribute_names.clear();
    m_in_tag = true;
    m_root_started = true;
    m_element_start.invoke(m_open_elements.back());
}

void xml_parser::parse_element_end(std::string_view& rest) {
    const ustring8 name = parse_name(rest);
    if (m_open_elements.empty() || m_open_elements.back() != name)
        fail(parse_error::mismatched_end_element, name);
    m_open_elements.pop_back();
    if (rest.empty())
        fail(parse_error::unexpected_end);
    m_in_tag = true;
    m_element_end.invoke(name);
}

void xml_parser::parse_in_tag(std::string_view& rest) {
    if (take_if(rest, ">"))
        m_in_tag = false;
    else if (take_if(rest, "/"))
        parse_empty_element_end(rest);
    else
        parse_attribute(rest);
}

void xml_parser::parse_empty_element_end(std::string_view& rest) {
    if (!take_if(rest, ">"))
        fail_at(rest);
    if (m_open_elements.empty())
        fail(parse_error::mismatched_end_element);
    m_element_end.invoke(m_open_elements.back());
    m_open_elements.pop_back();
    m_attribute_names.clear();
    m_in_tag = false;
}

void xml_parser::parse_attribute(std::string_view& rest) {
    const ustring8 name = parse_name(rest);
    if (!m_attribute_names.insert(name).second)
        fail(parse_error::attribute_redefined, name);
    parse_whitespace(rest);
    if (!take_if(rest, "="))
        fail(parse_error::missing_equal_sign, name);
    parse_whitespace(rest);
    m_attribute.invoke(name, parse_attrib_value(rest));
    if (rest.empty())
        fail(parse_error::missing_quote, name);
    rest.remove_prefix(1);
}

// Up to the closing quote, or to the end of the text if there is none.
ustring8 xml_parser::parse_attrib_value(std::string_view& rest) {
    if (!rest.starts_with('"') && !rest.starts_with('\''))
        fail(parse_error::missing_quote);
    const char quote = take(rest, 1).front();
    ustring8 value;
    while (!rest.empty() && rest.front() != quote) {
        if (rest.front() == '<')
            fail_at(rest);
        value += rest.front() == '&' ? parse_character(rest) : take(rest, 1).front();
    }
    return value;
}

void xml_parser::parse_character_data(std::string_view& rest) {
    ustring8 text;
    while (!rest.empty() && rest.front() != '<') {
        if (rest.size() > 1 && is_white_space(rest[0]) && is_white_space(rest[1]))
            break;
        text += rest.front() == '&' ? parse_character(rest) : take(rest, 1).front();
    }
    m_character.invoke(text);
}

ustring8 xml_parser::parse_whitespace(std::string_view& rest) {
    const ustring8 space(take(rest, rest.find_first_not_of(white_space)));
    m_line += std::count(space.begin(), space.end(), '\n');
    return space;
}

ustring8 xml_parser::parse_name(std::string_view& rest) {
    if (rest.empty() || !is_letter(rest.front()))
        fail_at(rest);
    const auto end = std::find_if_not(rest.begin(), rest.end(), is_name_character);
    return ustring8(take(rest, end - rest.begin()));
}

char xml_parser::parse_character(std::string_view& rest) {
    if (rest.starts_with("&#")) {
        const numeric_reference reference(rest);
        rest.remove_prefix(reference.end);
        if (!take_if(rest, ";"))
            fail_at(rest);
        return reference.character;
    }
    for (const named_reference& reference : named_references)
        if (take_if(rest, reference.text))
            return reference.character;
    // With the first letter of a known name it counts as a misspelt one.
    for (const named_reference& reference : named_references)
        if (rest.starts_with(reference.text.substr(0, 2)))
            fail_at(rest.substr(2));
    fail(parse_error::unknown_entity);
}

} // namespace KESTA_2_18::parser
