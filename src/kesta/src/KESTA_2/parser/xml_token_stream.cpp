#include "KESTA_2/parser/xml_token_stream.h"

namespace KESTA_2_18::parser {

using functor::member_function_t;
using strings::ustring8;

xml_token_stream::xml_token_stream() {
    m_parser.m_attribute = member_function_t(this, &xml_token_stream::on_attribute);
    m_parser.m_element_start = member_function_t(this, &xml_token_stream::on_element_start);
    m_parser.m_character = member_function_t(this, &xml_token_stream::on_character);
    m_parser.m_comment = member_function_t(this, &xml_token_stream::on_comment);
    m_parser.m_element_end = member_function_t(this, &xml_token_stream::on_element_end);
    m_parser.m_space = member_function_t(this, &xml_token_stream::on_space);
}

xml_parser::parse_error xml_token_stream::parse(const ustring8& text) {
    return parse(text.begin(), text.end());
}

xml_parser::parse_error xml_token_stream::parse(const ustring8::const_iterator& begin,
                                                const ustring8::const_iterator& end) {
    m_start_tag_closed = true;
    return m_parser.parse(begin, end);
}

// The parser doesn't tell where a start tag ends, so the tag is closed by whatever
// comes next and is neither an attribute nor a comment.
void xml_token_stream::close_start_tag() {
    if (!m_start_tag_closed)
        m_tokens.emplace_back(token::start_tag_end, "");
    m_start_tag_closed = true;
}

void xml_token_stream::on_element_start(const ustring8& name) {
    close_start_tag();
    m_tokens.emplace_back(token::element_start, name);
    m_start_tag_closed = false;
}

void xml_token_stream::on_element_end(const ustring8& name) {
    close_start_tag();
    m_tokens.emplace_back(token::element_end, name);
}

void xml_token_stream::on_attribute(const ustring8& name, const ustring8& value) {
    m_tokens.emplace_back(token::attribute_name, name);
    m_tokens.emplace_back(token::attribute_value, value);
}

void xml_token_stream::on_character(const ustring8& text) {
    close_start_tag();
    m_tokens.emplace_back(token::character, text);
}

void xml_token_stream::on_space(const ustring8& text) {
    close_start_tag();
    m_tokens.emplace_back(token::space, text);
}

void xml_token_stream::on_comment(const ustring8& text) {
    m_tokens.emplace_back(token::comment, text);
}

} // namespace KESTA_2_18::parser
