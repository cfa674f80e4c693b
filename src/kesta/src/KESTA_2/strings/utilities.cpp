#include "KESTA_2/strings/utilities.h"

#include <algorithm>
#include <cctype>
#include <type_traits>

#include "KESTA_2/strings/code_page.h"

namespace KESTA_2_18::strings {

namespace {

// The units from `start` up to `end` mapped with tolower or toupper, which know no
// value above 0xFF.
template <class String>
String map_case(String text, int (*map)(int), std::uint64_t start = 0, std::uint64_t end = -1) {
    using Unit = typename String::value_type;
    end = std::min<std::uint64_t>(end, text.size());
    for (; start < end; ++start) {
        const auto value = static_cast<std::make_unsigned_t<Unit>>(text[start]);
        if (value <= 0xFF)
            text[start] = static_cast<Unit>(map(int(value)));
    }
    return text;
}

template <class String>
String without_mark(const String& text, const String& mark) {
    return text.starts_with(mark) ? String(text, mark.size()) : text;
}

} // namespace

template <class String>
std::vector<String> split_string(const String& text, const std::type_identity_t<String>& separator,
                                 int limit) {
    if (separator.empty())
        return {text};
    std::vector<String> pieces;
    std::size_t start = 0;
    for (int splits = 0; limit <= 0 || splits < limit; ++splits) {
        const std::size_t end = text.find(separator, start);
        if (end == String::npos)
            break;
        pieces.emplace_back(text, start, end - start);
        start = end + separator.size();
    }
    if (start < text.size())
        pieces.emplace_back(text, start);
    return pieces;
}

template <class String>
std::uint32_t replace_all(String& text, const std::type_identity_t<String>& search,
                          const std::type_identity_t<String>& replacement) {
    if (search.empty())
        return 0;
    String result;
    std::uint32_t count = 0;
    std::size_t start = 0;
    for (std::size_t match; (match = text.find(search, start)) != String::npos; ++count) {
        result.append(text, start, match - start).append(replacement);
        start = match + search.size();
    }
    if (count > 0)
        text = std::move(result.append(text, start));
    return count;
}

#define KESTA_FOR_STRING(String)                                                                   \
    template std::vector<String> split_string(const String&, const String&, int);                  \
    template std::uint32_t replace_all(String&, const String&, const String&);
KESTA_FOR_STRING(std::string)
KESTA_FOR_STRING(std::wstring)
KESTA_FOR_STRING(ustring8)
KESTA_FOR_STRING(ustring16)
KESTA_FOR_STRING(ustring32)
#undef KESTA_FOR_STRING

#define KESTA_TEXT_FUNCTIONS(String, ...)                                                          \
    String to_lower(const String& text) {                                                          \
        return map_case(text, std::tolower);                                                       \
    }                                                                                              \
    String to_upper(const String& text) {                                                          \
        return map_case(text, std::toupper);                                                       \
    }                                                                                              \
    String lower_case(const String& text, std::uint64_t start, std::uint64_t end) {                \
        return map_case(text, std::tolower, start, end);                                           \
    }                                                                                              \
    String remove_BOM(const String& text) {                                                        \
        return without_mark(text, String{__VA_ARGS__});                                            \
    }
KESTA_TEXT_FUNCTIONS(ustring8, '\xEF', '\xBB', '\xBF')
KESTA_TEXT_FUNCTIONS(ustring16, 0xFEFF)
KESTA_TEXT_FUNCTIONS(ustring32, 0xFEFF)
#undef KESTA_TEXT_FUNCTIONS

namespace gh2 {

std::string tolower(const std::string& text) {
    return to_lower(ustring8(text));
}

std::string toupper(const std::string& text) {
    return to_upper(ustring8(text));
}

std::string to_ansi(const std::string& text) {
    return code_page(code_page::enc_ansi).encode(ustring8(text));
}

std::string from_ansi(const std::string& text) {
    return code_page(code_page::enc_ansi).as_ustring(text);
}

} // namespace gh2
} // namespace KESTA_2_18::strings
