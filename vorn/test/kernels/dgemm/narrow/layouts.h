// The panels of the narrow paths, cell by cell, written down apart from the library's strips.
#pragma once

#include "support/doubles.h"

#include <array>
#include <vector>

namespace vorn::test {

struct Layout {
    std::vector<i64> strips;          // each as often as it fits
    std::array<i64, 4> last_widths{}; // for the 1, 2 or 3 lines behind them; 0 leaves them out
    i64 k_r = 4;
    bool spaced = true;       // the largest strips lie at the stride
    bool half_stride = false; // and a smaller one takes half of it

    i64 filled(i64 depth) const { return round_up(depth, k_r); }
    i64 stride(i64 depth) const { return strips[0] * filled(depth) + 6; }

    // It ends with its last strip. What belongs to no strip is NaN.
    Stored panel(i64 lines, i64 depth, const std::function<double(i64 line, i64 step)>& x) const {
        std::vector<double> cells;
        i64 first = 0, place = 0;
        const auto add_strip = [&](i64 count, i64 width) {
            cells.resize(place, NOT_A_NUMBER);
            for (i64 p = 0; p < filled(depth); ++p)
                for (i64 i = 0; i < width; ++i)
                    cells.push_back(i < count && p < depth ? x(first + i, p) : 0);
            first += count;
            place += spaced && count == strips[0] ? stride(depth)
                     : half_stride                ? stride(depth) / 2
                                                  : width * filled(depth);
        };
        for (const i64 size : strips)
            while (depth > 0 && lines - first >= size)
                add_strip(size, size);
        if (const i64 rest = lines - first; depth > 0 && rest < 4 && last_widths[rest] > 0)
            add_strip(rest, last_widths[rest]);

        Stored panel('N', cells.size(), 1);
        panel.fill([next = cells.begin()]() mutable { return *next++; });
        return panel;
    }

    Stored of_a(const Stored& a, double alpha = 1) const {
        return panel(a.rows, a.cols, [&](i64 i, i64 p) { return alpha * a(i, p); });
    }
    Stored of_b(const Stored& b) const {
        return panel(b.cols, b.rows, [&](i64 j, i64 p) { return b(p, j); });
    }
};

namespace layout {

inline const Layout AVX_A{{8, 4, 2, 1}, {}, 1, false}, AVX_B{{4, 2, 1}, {}, 1, false};
inline const Layout AVX_COMPLEX_B{{8, 4}, {0, 4, 4, 4}, 4, true, true};
inline const Layout SSE42_A{{2}, {0, 2}}, SSE42_B{{8, 4}, {0, 2, 2, 4}};
inline const Layout WHOLE_FOURS{{4}}, FILLED_FOURS{{4}, {0, 4, 4, 4}},
    EXACT_FOURS{{4}, {0, 1, 2, 3}}, EVEN_FOURS{{4}, {0, 2, 2, 4}};
inline const Layout GENERIC_A{{2}, {}, 4, false}, GENERIC_B{{12, 8, 4}, {}, 4, false};
inline const Layout ZEN_A{{12}, {}, 2, false}, ZEN_B{{4}, {}, 2, false};

} // namespace layout
} // namespace vorn::test
