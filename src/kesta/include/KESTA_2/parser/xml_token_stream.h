// An XML text as a list of tokens, for readers that look ahead or back. What it
// accepts and how it splits text is the business of xml_parser.
//
// "<a x='1'>t</a>" gives element_start "a", attribute_name "x", attribute_value "1",
// start_tag_end, character "t", element_end "a".

#pragma once

#include <list>

#include "KESTA_2/parser/xml_parser.h"

namespace KESTA_2_18::parser {

class xml_token_stream {
public:
    class token {
    public:
        enum token_type {
            element_start,
            element_end,
            attribute_name,
            attribute_value,
            start_tag_end, // after the last attribute; comments may stand before it
            comment,
            space,
            character,
        };

        token(token_type type, const strings::ustring8& value) : m_type(type), m_value(value) {}

        token_type type() const { return m_type; }
        const strings::ustring8& value() const { return m_value; }

    private:
        token_type m_type;
        strings::ustring8 m_value;
    };

    using iterator = std::list<token>::iterator;
    using const_iterator = std::list<token>::const_iterator;

    xml_token_stream();
    xml_token_stream(const xml_token_stream&) = delete; // the parser calls this very object
    xml_token_stream& operator=(const xml_token_stream&) = delete;

    // Adds the tokens of the text, on an error those before it.
    xml_parser::parse_error parse(const strings::ustring8& text);
    xml_parser::parse_error parse(const strings::ustring8::const_iterator& begin,
                                  const strings::ustring8::const_iterator& end);

    iterator begin() { return m_tokens.begin(); }
    iterator end() { return m_tokens.end(); }
    const_iterator begin() const { return m_tokens.begin(); }
    const_iterator end() const { return m_tokens.end(); }
    std::size_t size() const { return m_tokens.size(); }

private:
    void on_element_start(const strings::ustring8& name);
    void on_element_end(const strings::ustring8& name);
    void on_attribute(const strings::ustring8& name, const strings::ustring8& value);
    void on_character(const strings::ustring8& text);
    void on_space(const strings::ustring8& text);
    void on_comment(const strings::ustring8& text);
    void close_start_tag();

    bool m_start_tag_closed = true;
    std::list<token> m_tokens;
    xml_parser m_parser;
};

} // namespace KESTA_2_18::parser
