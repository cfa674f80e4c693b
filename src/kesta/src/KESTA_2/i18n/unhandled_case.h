// The text for a code that has none of its own.

#pragma once

#include <string>
#include <string_view>
#include <typeinfo>

#include "KESTA_2/strings/ustring8.h"

namespace KESTA_2_18::i18n::_private {

template <class Enum>
strings::ustring8 unhandled_case(Enum value, const strings::ustring8& text) {
    std::string_view type = typeid(Enum).name();
    if (type.starts_with('*'))
        type.remove_prefix(1);
    return "unknown, or unhandle case happened! < " + std::string(type) + " value of " +
           std::to_string(static_cast<long>(value)) + " > str data=" + text;
}

} // namespace KESTA_2_18::i18n::_private
