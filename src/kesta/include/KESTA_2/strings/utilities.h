// Everyday work on text: splitting, replacing, letter case, the locale's
// character set. Positions and sizes count units, never characters.

#pragma once

#include <cstdint>
#include <string>
#include <type_traits>
#include <vector>

#include "KESTA_2/strings/ustring16.h"
#include "KESTA_2/strings/ustring32.h"
#include "KESTA_2/strings/ustring8.h"

namespace KESTA_2_18::strings {

// The pieces between the separators, for all string types of the library.
// "a,,b," gives "a", "" and "b"; an empty text has no piece, an empty separator
// leaves the text whole. A positive limit is the number of splits: the last piece
// then holds the rest.
template <class String>
std::vector<String> split_string(const String& text, const std::type_identity_t<String>& separator,
                                 int limit = 0);

// Replaces from left to right, never inside a replacement, and returns how often.
template <class String>
std::uint32_t replace_all(String& text, const std::type_identity_t<String>& search,
                          const std::type_identity_t<String>& replacement);

// Map one unit at a time under the process's locale, so that the bytes of
// multi-byte characters stay as they are.
ustring8 to_lower(const ustring8& text);
ustring16 to_lower(const ustring16& text);
ustring32 to_lower(const ustring32& text);
ustring8 to_upper(const ustring8& text);
ustring16 to_upper(const ustring16& text);
ustring32 to_upper(const ustring32& text);

// Lowers the units from `start` up to `end`; an end of -1 is that of the text.
ustring8 lower_case(const ustring8& text, std::uint64_t start, std::uint64_t end);
ustring16 lower_case(const ustring16& text, std::uint64_t start, std::uint64_t end);
ustring32 lower_case(const ustring32& text, std::uint64_t start, std::uint64_t end);

// The text without one leading byte-order mark.
ustring8 remove_BOM(const ustring8& text);
ustring16 remove_BOM(const ustring16& text);
ustring32 remove_BOM(const ustring32& text);

namespace gh2 {

using strings::replace_all;

std::string tolower(const std::string& text);
std::string toupper(const std::string& text);

// UTF-8 to the character set of the current locale and back. They throw as
// code_page does.
std::string to_ansi(const std::string& text);
std::string from_ansi(const std::string& text);

} // namespace gh2
} // namespace KESTA_2_18::strings
