// How the lines of a dense panel are cut into strips, for those who pack it and those who read it:
// full strips while they fit, then the powers of two that make up the rest, largest first.
// Nothing is padded.
//
//     cut<12>(23, [](i64 first, auto lines) { ... }); // (0, 12) (12, 8) (20, 2) (22, 1)
//
// `lines` is a constant: `lines()` can be a template argument.
#pragma once

#include "kernels/index.h"

#include <bit>
#include <type_traits>

namespace vorn {
namespace {

template <int N>
using Lines = std::integral_constant<int, N>;

enum class Direction { forward, backward };

// The strips of Size lines and fewer, of a rest that begins at line `first`.
template <int Size, Direction D, class Visit>
[[gnu::always_inline]] inline void cut_rest(i64 first, i64 rest, Visit& visit) {
    if constexpr (Size > 0) {
        if constexpr (D == Direction::backward)
            cut_rest<Size / 2, D>(first + (rest & Size), rest, visit);
        if (rest & Size)
            visit(first, Lines<Size>{});
        if constexpr (D == Direction::forward)
            cut_rest<Size / 2, D>(first + (rest & Size), rest, visit);
    }
}

// Backward, the same strips come in the opposite order. A count below 1 has none.
template <int Full, Direction D = Direction::forward, class Visit>
[[gnu::always_inline]] inline void cut(i64 count, Visit&& visit) {
    if (count < 1)
        return;
    constexpr int largest_rest = int(std::bit_floor(unsigned(Full - 1)));
    const i64 rest = count % Full, whole = count - rest;
    if constexpr (D == Direction::forward) {
        for (i64 first = 0; first < whole; first += Full)
            visit(first, Lines<Full>{});
        cut_rest<largest_rest, D>(whole, rest, visit);
    } else {
        cut_rest<largest_rest, D>(whole, rest, visit);
        for (i64 first = whole - Full; first >= 0; first -= Full)
            visit(first, Lines<Full>{});
    }
}

} // namespace
} // namespace vorn
