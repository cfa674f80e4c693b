// The panels of paths 3 and 2, whose strips lie at a stride whatever their depth.
#pragma once

#include "kernels/dgemm/strips.h"

namespace vorn {
namespace {

// Full strips; at the next stride one of 4 lines if so many are left; directly behind that the last
// 1 to 3 lines as one strip, whose width is filled to a multiple of `Fill`.
template <int Full, int Fill>
struct SpacedStrips {
    static_assert(Full == 2 || Full == 4 || Full == 8);
    i64 stride;

    template <class Visit>
    [[gnu::always_inline]] void each(i64 lines, i64 depth, Visit&& visit) const {
        i64 first = 0, place = 0;
        for (; first + Full <= lines; first += Full, place += stride)
            visit(Strip<Full>{first, place});
        if constexpr (Full > 4)
            if (first + 4 <= lines) {
                visit(Strip<4>{first, place});
                first += 4, place += 4 * depth;
            }
        if (lines - first == 1)
            visit(Last<1>{first, place});
        if constexpr (Full > 2) {
            if (lines - first == 2)
                visit(Last<2>{first, place});
            if (lines - first == 3)
                visit(Last<3>{first, place});
        }
    }

private:
    template <int Count>
    using Last = Strip<Count, round_up(Count, Fill)>;
};

using Sse42StripsOfA = SpacedStrips<2, 2>;
using Sse42StripsOfB = SpacedStrips<8, 2>;
using Ssse3StripsOfA = SpacedStrips<4, 4>;
using Ssse3StripsOfB = SpacedStrips<4, 1>;
using Sse41StripsOfB = SpacedStrips<4, 2>; // of path 2 on a processor with SSE4.1

} // namespace
} // namespace vorn
