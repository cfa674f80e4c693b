// "No value": what empty variants, arguments and code pages are built from and
// compared with.

#pragma once

namespace KESTA_2_18::types {

struct nil_t {};

inline constexpr nil_t nil{};

} // namespace KESTA_2_18::types
