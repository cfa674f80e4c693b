// The elements of one catalogue file.

#pragma once

#include "KESTA_2/i18n/xmc_file_loader.h"
#include "KESTA_2/parser/xml_token_stream.h"

namespace KESTA_2_18::i18n::_private {

// Hands every wanted message to the loader, and the files that this one includes.
class xmc_document {
public:
    xmc_document(const strings::ustring8& path, xmc_file_loader& loader)
        : m_path(path), m_loader(loader) {}

    load_error parse(const strings::ustring8& text);

private:
    using token = parser::xml_token_stream::token;

    // These throw load_error. Each begins at its element's start tag and ends past its
    // end tag.
    void parse_xmc_header();
    load_error parse_children();
    void parse_catalog();
    message_t parse_message();
    void parse_include();
    // These end at the end tag, where parse_message() steps on.
    void parse_break();
    message_item parse_message_arg();

    void include(const strings::ustring8& file);

    // Steps over a start tag. `take` gets each attribute's name and value, and returns
    // whether the element has such an attribute.
    template <class Take>
    void parse_attributes(Take take);

    bool at(token::token_type type) const { return m_token->type() == type; }
    bool at(token::token_type type, const char* value) const {
        return at(type) && m_token->value() == value;
    }
    void step(); // to the next token, which there must be
    void skip_ignorable();

    strings::ustring8 m_path;
    xmc_file_loader& m_loader;
    parser::xml_token_stream::const_iterator m_token;
    parser::xml_token_stream::const_iterator m_end;
};

} // namespace KESTA_2_18::i18n::_private
