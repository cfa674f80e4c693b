#include "base64.h"

#include <array>
#include <cstdint>
#include <string_view>

namespace {

constexpr std::string_view ALPHABET =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// The value of each character, -1 outside the alphabet.
constexpr auto VALUES = [] {
    std::array<int8_t, 256> values{};
    values.fill(-1);
    for (size_t i = 0; i < ALPHABET.size(); ++i)
        values[static_cast<unsigned char>(ALPHABET[i])] = static_cast<int8_t>(i);
    return values;
}();

} // namespace

std::string base64_encode(const unsigned char* bytes, unsigned int length) {
    std::string text((length + size_t(2)) / 3 * 4, '=');
    char* target = text.data();
    for (size_t i = 0; i < length; i += 3, target += 4) {
        const size_t count = std::min<size_t>(length - i, 3);
        uint32_t group = bytes[i] << 16;
        if (count > 1)
            group |= bytes[i + 1] << 8;
        if (count > 2)
            group |= bytes[i + 2];
        for (size_t c = 0; c <= count; ++c)
            target[c] = ALPHABET[group >> (18 - 6 * c) & 63];
    }
    return text;
}

std::vector<unsigned char> base64_decode(const std::string& text) {
    std::vector<unsigned char> bytes;
    bytes.reserve(text.size() / 4 * 3 + 2);
    uint32_t bits = 0;
    int count = 0; // bits that are not yet part of a byte
    for (const unsigned char c : text) {
        if (VALUES[c] < 0)
            break;
        bits = bits << 6 | static_cast<uint32_t>(VALUES[c]);
        count += 6;
        if (count >= 8) {
            count -= 8;
            bytes.push_back(static_cast<unsigned char>(bits >> count));
        }
    }
    return bytes;
}
