#include "KESTA_2/strings/utf.h"

#include <algorithm>
#include <string_view>

namespace KESTA_2_18::strings {

namespace {

constexpr unsigned short swapped_mark = 0xFFFE;
constexpr std::uint32_t last_code_point = 0x10FFFF;

// A decoded character and the units that it takes: none if there is none to read.
struct character {
    std::uint32_t code;
    std::uint64_t units;
};
constexpr character unreadable{'?', 0};

bool is_surrogate(std::uint32_t code) {
    return code >= 0xD800 && code <= 0xDFFF;
}

// Over-long forms and encoded surrogates count as what they spell.
character decode(const char* text, std::uint64_t length) {
    const std::uint64_t units = gh2::get_utf8_length(text, length);
    if (units == 0 || units > length)
        return unreadable;
    constexpr unsigned char lead_bits[] = {0, 0x7F, 0x1F, 0x0F, 0x07};
    std::uint32_t code = text[0] & lead_bits[units];
    for (std::uint64_t i = 1; i < units; ++i) {
        if ((text[i] & 0xC0) != 0x80)
            return unreadable;
        code = (code << 6) + (text[i] & 0x3F);
    }
    return {code, units};
}

character decode(const unsigned short* text, std::uint64_t length) {
    if (length == 0)
        return unreadable;
    if (!is_surrogate(text[0]))
        return {text[0], 1};
    const bool is_pair = text[0] < 0xDC00 && length > 1 && text[1] >= 0xDC00 && text[1] <= 0xDFFF;
    if (!is_pair)
        return unreadable;
    return {((text[0] - 0xD800u) << 10) + (text[1] - 0xDC00u) + 0x10000, 2};
}

character decode(const wchar_t* text, std::uint64_t length) {
    return length == 0 ? unreadable : character{std::uint32_t(text[0]), 1};
}

void append(ustring8& text, std::uint32_t code) {
    const auto continuation = [&](int shift) { text += char(0x80 + ((code >> shift) & 0x3F)); };
    if (code < 0x80) {
        text += char(code);
    } else if (code < 0x800) {
        text += char(0xC0 + (code >> 6));
        continuation(0);
    } else if (code < 0x10000) {
        text += char(0xE0 + (code >> 12));
        continuation(6);
        continuation(0);
    } else {
        text += char(0xF0 + (code >> 18));
        continuation(12);
        continuation(6);
        continuation(0);
    }
}

void append(ustring16& text, std::uint32_t code) {
    if (code >= 0x10000) {
        text += static_cast<unsigned short>(0xD800 + ((code - 0x10000) >> 10));
        code = 0xDC00 + (code & 0x3FF);
    }
    text += static_cast<unsigned short>(code);
}

void append(ustring32& text, std::uint32_t code) {
    text += wchar_t(code);
}

// What a conversion does with a character.
enum class verdict { take, mark, drop, fail };

template <class To, class From, class Judge>
To convert(const From& text, Judge judge) {
    To result;
    result.reserve(text.size());
    for (std::uint64_t position = 0; position < text.size();) {
        const character next = decode(text.data() + position, text.size() - position);
        position += std::max<std::uint64_t>(next.units, 1);
        switch (judge(next)) {
        case verdict::take:
            append(result, next.code);
            break;
        case verdict::mark:
            append(result, '?');
            break;
        case verdict::drop:
            break;
        case verdict::fail:
            return To{'-', '1'};
        }
    }
    return result;
}

template <class To>
To convert_utf16(const ustring16& text) {
    return convert<To>(check_BOM_and_swap(text), [](character next) {
        return next.units == 0 ? verdict::fail : verdict::take;
    });
}

template <class Unit>
std::uint32_t read_character(const Unit* text, std::uint64_t length, std::uint64_t position,
                             std::uint64_t& count) {
    const character found =
        position < length ? decode(text + position, length - position) : unreadable;
    count = found.units == 0 ? std::uint64_t(-1) : found.units;
    return found.code;
}

template <class String>
std::uint64_t find_character(const String& text, std::uint64_t number) {
    if (number >= text.size())
        return -1;
    std::uint64_t offset = 0;
    for (; number > 0; --number) {
        const character next = decode(text.data() + offset, text.size() - offset);
        if (next.units == 0)
            return -1;
        offset += next.units;
    }
    return offset;
}

} // namespace

ustring16 utf8_to_utf16(const ustring8& text) {
    return convert<ustring16>(text, [](character next) {
        // Four bytes stand for a pair of surrogates, which other values don't have.
        const bool has_pair = next.code >= 0x10000 && next.code <= last_code_point;
        return next.units == 0 || (next.units == 4 && !has_pair) ? verdict::fail : verdict::take;
    });
}

ustring32 utf8_to_utf32(const ustring8& text) {
    return convert<ustring32>(
        text, [](character next) { return next.units == 0 ? verdict::mark : verdict::take; });
}

ustring8 utf16_to_utf8(const ustring16& text) {
    return convert_utf16<ustring8>(text);
}

ustring32 utf16_to_utf32(const ustring16& text) {
    return convert_utf16<ustring32>(text);
}

ustring8 utf32_to_utf8(const ustring32& text) {
    return convert<ustring8>(text, [](character next) {
        if (is_surrogate(next.code))
            return verdict::fail;
        return next.code > last_code_point ? verdict::drop : verdict::take;
    });
}

ustring16 utf32_to_utf16(const ustring32& text) {
    return convert<ustring16>(text, [](character next) {
        return is_surrogate(next.code) || next.code > last_code_point ? verdict::fail
                                                                      : verdict::take;
    });
}

void modify_swap_string_bytes_order(ustring16& text) {
    for (unsigned short& unit : text)
        unit = static_cast<unsigned short>((unit << 8) | (unit >> 8));
}

void check_BOM_and_modify_swap(ustring16& text) {
    if (text.starts_with(swapped_mark))
        modify_swap_string_bytes_order(text);
}

ustring16 swap_string_bytes_order(const ustring16& text) {
    ustring16 swapped(text);
    modify_swap_string_bytes_order(swapped);
    return swapped;
}

ustring16 check_BOM_and_swap(const ustring16& text) {
    ustring16 swapped(text);
    check_BOM_and_modify_swap(swapped);
    return swapped;
}

std::uint32_t unichar(const char* text, std::uint64_t length, std::uint64_t position,
                      std::uint64_t& count) {
    return read_character(text, length, position, count);
}
std::uint32_t unichar(const unsigned short* text, std::uint64_t length, std::uint64_t position,
                      std::uint64_t& count) {
    return read_character(text, length, position, count);
}
std::uint32_t unichar(const wchar_t* text, std::uint64_t length, std::uint64_t position,
                      std::uint64_t& count) {
    return read_character(text, length, position, count);
}

std::uint64_t character_index(const ustring8& text, std::uint64_t number) {
    return find_character(text, number);
}
std::uint64_t character_index(const ustring16& text, std::uint64_t number) {
    return find_character(text, number);
}

bool begin_with(const ustring8& text, std::uint64_t start, const ustring8& prefix) {
    return start <= text.size() && std::string_view(text).substr(start).starts_with(prefix);
}

namespace gh2 {

std::uint64_t get_utf8_length(const unsigned char* text, std::uint64_t length) {
    if (!text || length == 0)
        return 0;
    const unsigned char lead = *text;
    if (lead < 0x80)
        return 1;
    if ((lead & 0xE0) == 0xC0)
        return 2;
    if ((lead & 0xF0) == 0xE0)
        return 3;
    return (lead & 0xF8) == 0xF0 ? 4 : 0;
}
std::uint64_t get_utf8_length(const char* text, std::uint64_t length) {
    return get_utf8_length(reinterpret_cast<const unsigned char*>(text), length);
}

bool validate_utf8(const char* text, std::uint64_t length) {
    return decode(text, length).units != 0;
}
bool validate_utf8(const unsigned char* text, std::uint64_t length) {
    return validate_utf8(reinterpret_cast<const char*>(text), length);
}

} // namespace gh2
} // namespace KESTA_2_18::strings
