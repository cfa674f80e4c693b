// Why a catalogue file can't be read, and where in it.

#pragma once

#include <cstdint>

#include "KESTA_2/parser/xml_parser.h"
#include "KESTA_2/strings/ustring8.h"

namespace KESTA_2_18::i18n::_private {

class load_error {
public:
    enum error_type : std::int32_t {
        no_error,
        no_catalog,
        no_language,
        file_not_found,
        xml_error,
        invalid_attribute,
        invalid_element,
        not_xmc,
        unsupported_version,
        br_not_closed,
        message_not_closed,
        argument_not_closed,
        include_not_closed,
        catalog_not_closed,
        unexpected_end,
    };
    enum append_type : std::int32_t {
        in_message = 1,
        in_catalog,
        in_file,
        at_line,
    };

    // `argument` is what the text names: a path, an element, an attribute, a version.
    load_error(error_type type, const strings::ustring8& argument = {});
    load_error(const parser::xml_parser::parse_error& error);

    // Adds a line on what the error lies in, from the inside out.
    load_error& append_error_stack(append_type kind, const strings::ustring8& name);

    strings::ustring8 text;
    error_type type;
};

} // namespace KESTA_2_18::i18n::_private
