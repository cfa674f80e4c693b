// Language identifiers as catalogues compare them.

#pragma once

#include <algorithm>

#include "KESTA_2/strings/ustring8.h"

namespace KESTA_2_18::i18n::_private {

// "pt-BR" and "pt.BR" are "pt_BR".
inline strings::ustring8 with_underscores(strings::ustring8 language) {
    std::replace_if(
        language.begin(), language.end(), [](char c) { return c == '.' || c == '-'; }, '_');
    return language;
}

// The same, but the neutral language "." keeps its name.
inline strings::ustring8 normalized_language(const strings::ustring8& language) {
    return language.size() == 1 ? language : with_underscores(language);
}

} // namespace KESTA_2_18::i18n::_private
