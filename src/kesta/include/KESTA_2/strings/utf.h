// Text between UTF-8, UTF-16 and UTF-32, and the questions that need to know
// where a character begins.

#pragma once

#include <cstdint>
#include <string>

#include "KESTA_2/strings/ustring16.h"
#include "KESTA_2/strings/ustring32.h"
#include "KESTA_2/strings/ustring8.h"

namespace KESTA_2_18::strings {

// No conversion throws on bad text. Each gives the text "-1" for it, but
// utf8_to_utf32, which puts a "?" for every byte that it can't read, and
// utf32_to_utf8, which drops values above U+10FFFF.
// Byte-order marks stay; UTF-16 that begins with a swapped one is read swapped.
ustring16 utf8_to_utf16(const ustring8& text);
ustring32 utf8_to_utf32(const ustring8& text);
ustring8 utf16_to_utf8(const ustring16& text);
ustring32 utf16_to_utf32(const ustring16& text);
ustring8 utf32_to_utf8(const ustring32& text);
ustring16 utf32_to_utf16(const ustring32& text);

// Exchange the two bytes of every unit; the forms with `check_BOM` do so only
// when the text begins with a swapped byte-order mark.
ustring16 swap_string_bytes_order(const ustring16& text);
ustring16 check_BOM_and_swap(const ustring16& text);
void modify_swap_string_bytes_order(ustring16& text);
void check_BOM_and_modify_swap(ustring16& text);

// The code point at `position`, and in `count` the units that it takes. Where no
// character can be read there it is '?' with a count of -1.
std::uint32_t unichar(const char* text, std::uint64_t length, std::uint64_t position,
                      std::uint64_t& count);
std::uint32_t unichar(const unsigned short* text, std::uint64_t length, std::uint64_t position,
                      std::uint64_t& count);
std::uint32_t unichar(const wchar_t* text, std::uint64_t length, std::uint64_t position,
                      std::uint64_t& count);

// The offset at which character `number` (from 0) begins, or -1.
std::uint64_t character_index(const ustring8& text, std::uint64_t number);
std::uint64_t character_index(const ustring16& text, std::uint64_t number);

// Whether `prefix` stands in `text` at `start`.
bool begin_with(const ustring8& text, std::uint64_t start, const ustring8& prefix);

// The number of units, not of characters.
template <class Unit>
std::uint64_t string_length(const Unit* text) {
    return std::char_traits<Unit>::length(text);
}
template <class Unit>
std::uint64_t string_length(const std::basic_string<Unit>& text) {
    return text.size();
}

namespace gh2 {

// The length from 1 to 4 that the first byte announces, 0 if it begins no character.
std::uint64_t get_utf8_length(const unsigned char* text, std::uint64_t length);
std::uint64_t get_utf8_length(const char* text, std::uint64_t length);

// Whether the text begins with a whole character.
bool validate_utf8(const unsigned char* text, std::uint64_t length);
bool validate_utf8(const char* text, std::uint64_t length);

} // namespace gh2
} // namespace KESTA_2_18::strings
