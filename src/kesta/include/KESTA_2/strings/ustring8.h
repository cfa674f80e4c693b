// UTF-8 text: a std::string of its own type, so that functions and variants can
// tell it from UTF-16 and UTF-32. It counts bytes and validates nothing.

#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace KESTA_2_18::strings {

class ustring8 : public std::string {
public:
    using std::string::string;
    using std::string::operator=;

    ustring8() = default;
    ustring8(const std::string& text) : std::string(text) {}
    ustring8(std::string&& text) noexcept : std::string(std::move(text)) {}
};

// A sum with a ustring8 on either side is a ustring8 again.
template <class Left, class Right>
requires(std::same_as<std::remove_cvref_t<Left>, ustring8> ||
         std::same_as<std::remove_cvref_t<Right>, ustring8>) &&
    std::convertible_to<Left, std::string_view>&& std::convertible_to<Right,
                                                                      std::string_view> ustring8
    operator+(Left&& left, Right&& right) {
    ustring8 sum(std::forward<Left>(left));
    sum.append(right);
    return sum;
}

} // namespace KESTA_2_18::strings
