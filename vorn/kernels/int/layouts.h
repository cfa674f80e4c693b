// The panels of kernels/int/packers.h, as kernels/int/pack.h needs to know them. A layout has
//
//     strips(extent, visit)      calls visit(first line, width); the last may reach past the extent
//     Inside                     what a strip looks like; layouts that share this share their code
//
// and `Inside`, which the layout derives from or is, has
//
//     Cell                       the type of a packed value
//     unit                       how many values of one line stay together
//     granule                    the depth is filled with zeros to a multiple of this
//     place(width, k, line, p)   where in its strip value p of a line lies
#pragma once

#include "kernels/cut.h"

#include <algorithm>

namespace vorn {
namespace {

// A unit of each line, then the next unit of each.
constexpr i64 place_in_units(i64 unit, i64 width, i64 line, i64 p) {
    const i64 within = p & (unit - 1);
    return (p - within) * width + line * unit + within;
}

template <class T>
struct DenseStrip {
    using Cell = T;
    static constexpr int unit = 4 / sizeof(T), granule = 1;

    // The depth ends in a pair and a single value, as far as they are left.
    static i64 place(i64 width, i64 k, i64 line, i64 p) {
        const i64 together = p < (k & -unit) ? unit : p < (k & -2) ? 2 : 1;
        return place_in_units(together, width, line, p);
    }
};

template <class T, int Widest>
struct Dense : DenseStrip<T> {
    using Inside = DenseStrip<T>;

    static void strips(i64 extent, auto visit) { cut<Widest>(extent, visit); }
};

struct WordsA {
    using Inside = WordsA;
    using Cell = std::int16_t;
    static constexpr int unit = 2, granule = 8, width = 16;

    static void strips(i64 extent, auto visit) {
        for (i64 first = 0; first < extent; first += width)
            visit(first, width);
    }
    static i64 place(i64, i64, i64 line, i64 p) { return place_in_units(unit, width, line, p); }
};

struct WordsB {
    using Inside = WordsB;
    using Cell = std::int16_t;
    static constexpr int unit = 8, granule = 8;

    static void strips(i64 extent, auto visit) {
        i64 first = 0;
        const auto take = [&](auto width) {
            for (; first + width <= extent; first += width)
                visit(first, width);
        };
        take(Lines<28>{}), take(Lines<16>{}), take(Lines<1>{});
    }
    static i64 place(i64 width, i64, i64 line, i64 p) {
        return place_in_units(unit, width, line, p);
    }
};

// A tile has up to 16 lines of 64 bytes; a strip is two tiles wide.
struct TileStrips {
    static constexpr int granule = 64, half = 16;

    static void strips(i64 extent, auto visit) {
        for (i64 first = 0; first < extent; first += 2 * half)
            visit(first, std::min<i64>(2 * half, extent - first));
    }
};

struct TilesA : TileStrips {
    using Inside = TilesA;
    using Cell = std::int8_t;
    static constexpr int unit = 4;

    static i64 place(i64 width, i64, i64 line, i64 p) {
        const i64 first = line & half, lines = std::min<i64>(half, width - first);
        return place_in_units(granule, width, first, p & -granule) +
               place_in_units(unit, lines, line - first, p & (granule - 1));
    }
};

struct TilesB : TileStrips {
    using Inside = TilesB;
    using Cell = std::uint8_t;
    static constexpr int unit = granule;

    static i64 place(i64 width, i64, i64 line, i64 p) {
        return place_in_units(unit, width, line, p);
    }
};

} // namespace
} // namespace vorn
