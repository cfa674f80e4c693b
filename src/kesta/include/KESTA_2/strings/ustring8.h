// UTF-8 text: a std::string of its own type, so that functions and variants can
// tell it from UTF-16 and UTF-32. It counts bytes and validates nothing.

#pragma once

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

namespace _private {

template <class Text>
constexpr bool is_ustring8 = std::is_same_v<std::remove_cvref_t<Text>, ustring8>;
template <class Text>
constexpr bool is_text = std::is_convertible_v<Text, std::string_view>;

} // namespace _private

// A sum with a ustring8 on either side is a ustring8 again.
template <class Left, class Right,
          class = std::enable_if_t<_private::is_ustring8<Left> || _private::is_ustring8<Right>>,
          class = std::enable_if_t<_private::is_text<Left> && _private::is_text<Right>>>
ustring8 operator+(Left&& left, Right&& right) {
    ustring8 sum(std::forward<Left>(left));
    sum.append(right);
    return sum;
}

} // namespace KESTA_2_18::strings
