// Reads an XML text in one pass and calls a handler for everything it meets.
//
//     xml_parser parser;
//     parser.m_comment = functor::member_function_t(this, &Reader::on_comment);
//     xml_parser::parse_error error = parser.parse(text); // its m_type is 0 if all is well
//
// It reads the subset of XML that message catalogues are written in: names are ASCII
// letters, digits and "_", there are no document types or processing instructions,
// and a character reference stands for one byte.

#pragma once

#include <set>
#include <string_view>
#include <vector>

#include "KESTA_2/functor/delegate.h"
#include "KESTA_2/strings/ustring8.h"

namespace KESTA_2_18::parser {

class xml_parser {
public:
    struct parse_error {
        enum error_type {
            no_error,
            unexpected_end,         // inside a comment or with elements open
            mismatched_end_element, // m_text: the name in the end tag
            no_root_element,
            invalid_xml_header,
            unexpected_character, // m_text: the character, empty at the end of the text
            missing_quote,        // m_text: the attribute, if its value isn't closed
            unknown_entity,
            missing_equal_sign,  // m_text: the attribute
            attribute_redefined, // m_text: the attribute
            data_after_root,
        };

        parse_error(error_type type, unsigned int line, const strings::ustring8& text)
            : m_type(type), m_line(line), m_text(text) {}

        error_type m_type;
        // Counts from 0, and only the line feeds between tags, attributes and texts.
        unsigned int m_line;
        strings::ustring8 m_text;
    };

    using text_handler = functor::delegate_t<void(const strings::ustring8&)>;
    using attribute_handler =
        functor::delegate_t<void(const strings::ustring8&, const strings::ustring8&)>;

    // A parse_error that a handler throws ends the parse and is its result.
    text_handler m_element_start;
    text_handler m_element_end;
    attribute_handler m_attribute; // name and value
    text_handler m_character;      // text up to a tag or to more than one white space
    text_handler m_space;          // white space outside tags
    text_handler m_comment;

    // Elements left open by a failed parse are still open in the next one: take a new
    // parser for each document.
    parse_error parse(const strings::ustring8& text);
    parse_error parse(strings::ustring8::const_iterator begin,
                      strings::ustring8::const_iterator end);

private:
    // These read from the beginning of `rest` and leave there what follows.
    void do_parse(std::string_view rest);
    void parse_declaration(std::string_view& rest);
    void parse_markup(std::string_view& rest);
    void parse_element_start(std::string_view& rest);
    void parse_element_end(std::string_view& rest);
    void parse_in_tag(std::string_view& rest);
    void parse_empty_element_end(std::string_view& rest);
    void parse_attribute(std::string_view& rest);
    void parse_character_data(std::string_view& rest);
    strings::ustring8 parse_until(std::string_view terminator, std::string_view& rest);
    strings::ustring8 parse_whitespace(std::string_view& rest);
    strings::ustring8 parse_name(std::string_view& rest);
    strings::ustring8 parse_attrib_value(std::string_view& rest);
    char parse_character(std::string_view& rest);

    [[noreturn]] void fail(parse_error::error_type type, const strings::ustring8& text = {}) const;
    [[noreturn]] void fail_at(std::string_view rest) const;

    std::vector<strings::ustring8> m_open_elements;
    std::set<strings::ustring8> m_attribute_names; // of the current tag
    bool m_root_started = false;
    bool m_in_tag = false;
    unsigned int m_line = 0;
};

} // namespace KESTA_2_18::parser
