// A character encoding, named by its number, and the conversion of text between it
// and Unicode.

#pragma once

#include <cstdint>
#include <string>

#include "KESTA_2/strings/ustring16.h"
#include "KESTA_2/strings/ustring32.h"
#include "KESTA_2/strings/ustring8.h"
#include "KESTA_2/types/nil.h"

namespace KESTA_2_18::strings {

class code_page {
public:
    enum encoding_type : std::int32_t {
        enc_none = 0,
        enc_ansi = 1, // the character set of the current locale, as the next two
        enc_ansi_2 = 2,
        enc_ansi_3 = 3,
        enc_utf8 = 4,
        enc_cp932 = 932,
        enc_cp936 = 936,
        enc_cp949 = 949,
        enc_cp950 = 950,
        enc_cp1250 = 1250,
        enc_cp1251 = 1251,
        enc_cp1252 = 1252,
        enc_cp1253 = 1253,
        enc_cp1254 = 1254,
        enc_cp1255 = 1255,
        enc_cp1256 = 1256,
        enc_cp1257 = 1257,
        enc_cp1258 = 1258,
        enc_cp20866 = 20866,
        enc_cp21866 = 21866,
        enc_cp28591 = 28591,
        enc_cp28592 = 28592,
        enc_cp28593 = 28593,
        enc_cp28594 = 28594,
        enc_cp28595 = 28595,
        enc_cp28596 = 28596,
        enc_cp28597 = 28597,
        enc_cp28598 = 28598,
        enc_cp28599 = 28599,
        enc_cp28605 = 28605,
        enc_ascii = 125100,
    };

    code_page() = default;
    code_page(const types::nil_t&) {}
    code_page(encoding_type type) : m_type(type) {}
    explicit code_page(std::int32_t number) : m_type(encoding_type(number)) {}

    // Encoding types and nil convert to a code page, so these take them as well.
    code_page& assign(const code_page& other) { return *this = other; }
    bool equal(const code_page& other) const { return m_type == other.m_type; }
    bool operator==(const code_page& other) const { return equal(other); }

    // Every number that is not positive counts as no code page.
    bool equal(const types::nil_t&) const { return m_type <= 0; }
    bool operator==(const types::nil_t& nil) const { return equal(nil); }

    encoding_type& type() { return m_type; }
    const encoding_type& type() const { return m_type; }
    encoding_type& type(encoding_type type) { return m_type = type; }

    // The name by which the system's converter knows an encoding. Throws
    // invalid_argument_value for a number without one; so do the conversions.
    static std::string to_system_type(encoding_type type);

    // Unicode into this code page. What it lacks becomes one "?" for each byte of
    // its UTF-8 form. Throws runtime_error if the system can't convert.
    std::string encode(const ustring8& text) const;
    std::string encode(const ustring16& text) const;
    std::string encode(const ustring32& text) const;

    // Text of this code page into Unicode, with a "?" for each invalid byte.
    ustring8 as_utf8(const std::string& text) const;
    ustring16 as_utf16(const std::string& text) const;
    ustring32 as_utf32(const std::string& text) const;
    std::string as_ustring(const std::string& text) const;

private:
    encoding_type m_type = enc_none;
};

} // namespace KESTA_2_18::strings
