#include "KESTA_2/types/variant.h"

#include <stdexcept>

#include "KESTA_2/types/variant_value.h"

namespace KESTA_2_18::types {

namespace {

template <class T>
variant_type* held(const T& value) {
    return generic::abilities::create_dynamic<variant_value_t<T>>(value);
}

template <class String>
variant_type* held_text(const typename String::value_type* text) {
    if (!text)
        throw std::logic_error("basic_string::_M_construct null not valid");
    return held(String(text));
}

} // namespace

variant::variant() : variant(nil) {}
variant::variant(const nil_t& value) : p_impl(held(value)) {}
variant::~variant() = default;

variant::variant(const std::int8_t& value) : p_impl(held(value)) {}
variant::variant(const std::int16_t& value) : p_impl(held(value)) {}
variant::variant(const std::int32_t& value) : p_impl(held(value)) {}
variant::variant(const std::int64_t& value) : p_impl(held(value)) {}
variant::variant(const std::uint8_t& value) : p_impl(held(value)) {}
variant::variant(const std::uint16_t& value) : p_impl(held(value)) {}
variant::variant(const std::uint32_t& value) : p_impl(held(value)) {}
variant::variant(const std::uint64_t& value) : p_impl(held(value)) {}
variant::variant(bool value) : p_impl(held(value)) {}
variant::variant(const float& value) : p_impl(held(value)) {}
variant::variant(const double& value) : p_impl(held(value)) {}
variant::variant(const long double& value) : p_impl(held(value)) {}

variant::variant(const unichar8_t* text) : p_impl(held_text<strings::ustring8>(text)) {}
variant::variant(const unichar16_t* text) : p_impl(held_text<strings::ustring16>(text)) {}
variant::variant(const unichar32_t* text) : p_impl(held_text<strings::ustring32>(text)) {}
variant::variant(const std::string& text) : p_impl(held(text)) {}
variant::variant(const std::wstring& text) : p_impl(held(text)) {}
variant::variant(const strings::ustring8& text) : p_impl(held(text)) {}
variant::variant(const strings::ustring16& text) : p_impl(held(text)) {}
variant::variant(const strings::ustring32& text) : p_impl(held(text)) {}

std::ostream& operator<<(std::ostream& out, const variant& value) {
    return value.ostream(out);
}

} // namespace KESTA_2_18::types
