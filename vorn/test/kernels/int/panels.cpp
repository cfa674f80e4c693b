#include "panels.h"

#include <bit>

namespace vorn::test {
namespace {

// The width of the next strip, with so many lines left.
i64 strip_width(PanelFormat format, i64 left) {
    switch (format.kind) {
    case PanelFormat::dense:
        return left >= format.widest ? format.widest : i64(std::bit_floor(std::uint64_t(left)));
    case PanelFormat::words_a:
        return 16;
    case PanelFormat::words_b:
        return left >= 28 ? 28 : left >= 16 ? 16 : 1;
    default:
        return std::min<i64>(left, 32);
    }
}

} // namespace

std::vector<int> plain_panel(PanelFormat format, int cell_bytes, const LinesOfValues& lines) {
    std::vector<int> panel;
    // Of `width` lines the values from `begin` to `end`, `together` of each in turn.
    const auto append = [&](i64 first, i64 width, i64 begin, i64 end, i64 together) {
        for (i64 p = begin; p + together <= end; p += together)
            for (i64 line = first; line < first + width; ++line)
                for (i64 i = 0; i < together; ++i)
                    panel.push_back(lines(line, p + i));
    };
    const i64 k = lines.k;
    for (i64 first = 0, width; first < lines.extent; first += width) {
        width = strip_width(format, lines.extent - first);
        switch (format.kind) {
        case PanelFormat::dense:
            for (i64 together = 4 / cell_bytes, p = 0; together > 0; together /= 2) {
                append(first, width, p, k, together);
                p = k - k % together;
            }
            break;
        case PanelFormat::tiles_a:
            for (i64 p = 0; p < k; p += 64) {
                append(first, std::min<i64>(width, 16), p, p + 64, 4);
                append(first + 16, width - 16, p, p + 64, 4);
            }
            break;
        case PanelFormat::tiles_b:
            append(first, width, 0, round_up(k, 64), 64);
            break;
        case PanelFormat::words_a:
            append(first, width, 0, round_up(k, 8), 2);
            break;
        case PanelFormat::words_b:
            append(first, width, 0, round_up(k, 8), 8);
        }
    }
    return panel;
}

} // namespace vorn::test
