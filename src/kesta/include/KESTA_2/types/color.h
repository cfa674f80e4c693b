// A colour of four 8-bit channels, which is also one 32-bit value: 0xAABBGGRR.
// No program here uses it.

#pragma once

#include <cstdint>

namespace KESTA_2_18::types {

class color_t {
public:
    // Transparent black.
    constexpr color_t() = default;
    // All 32 bits, the alpha included.
    constexpr color_t(int value)
        : m_red(value), m_green(value >> 8), m_blue(value >> 16), m_alpha(value >> 24) {}
    constexpr color_t(std::uint8_t red, std::uint8_t green, std::uint8_t blue,
                      std::uint8_t alpha = 255)
        : m_red(red), m_green(green), m_blue(blue), m_alpha(alpha) {}

    // From one value both keep its alpha; rgb() sets it to 255 for three channels.
    static constexpr color_t rgba(const int& value) { return value; }
    static constexpr color_t rgb(const int& value) { return value; }
    static constexpr color_t rgba(std::uint8_t red, std::uint8_t green, std::uint8_t blue,
                                  std::uint8_t alpha) {
        return {red, green, blue, alpha};
    }
    static constexpr color_t rgb(std::uint8_t red, std::uint8_t green, std::uint8_t blue) {
        return {red, green, blue};
    }

    color_t& assign(const color_t& other) { return *this = other; }

    constexpr std::uint8_t red() const { return m_red; }
    constexpr std::uint8_t green() const { return m_green; }
    constexpr std::uint8_t blue() const { return m_blue; }
    constexpr std::uint8_t alpha() const { return m_alpha; }
    std::uint8_t red(std::uint8_t value) { return m_red = value; }
    std::uint8_t green(std::uint8_t value) { return m_green = value; }
    std::uint8_t blue(std::uint8_t value) { return m_blue = value; }
    std::uint8_t alpha(std::uint8_t value) { return m_alpha = value; }

    constexpr std::int32_t as_int32() const {
        return static_cast<std::int32_t>(std::uint32_t(m_alpha) << 24 | as_rgb());
    }
    // Without the alpha.
    constexpr std::int32_t as_rgb() const { return m_blue << 16 | m_green << 8 | m_red; }

    constexpr bool operator==(const color_t&) const = default;
    constexpr bool equal(const color_t& other) const { return *this == other; }

private:
    std::uint8_t m_red = 0;
    std::uint8_t m_green = 0;
    std::uint8_t m_blue = 0;
    std::uint8_t m_alpha = 0;
};

} // namespace KESTA_2_18::types
