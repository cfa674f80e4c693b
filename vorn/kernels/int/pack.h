// The one packer of the integer products, over a layout of kernels/int/layouts.h. It needs SSE2.
//
// It moves squares of up to 4 lines by 4 groups, a group being 4 bytes of a line's packed values.
// A square is four vectors: one for each line, or, transposed, one for each group. The depth that
// fills no square goes value by value.
#pragma once

#include "kernels/int/lanes.h"
#include "kernels/int/layouts.h"
#include "kernels/prefetch.h"
#include "kernels/round.h"

namespace vorn {
namespace {

// Which values are neighbours in the source.
enum class Along { lines, depth };

enum class Sums { none, stored };

// Takes items of Size bytes from x and y in turn. x gets the first half of them, y the second.
template <int Size>
[[gnu::always_inline]] inline void interleave(Xmm::V& x, Xmm::V& y) {
    const auto l = Xmm::Raw(x), r = Xmm::Raw(y);
    if constexpr (Size == 1)
        x = Xmm::V(_mm_unpacklo_epi8(l, r)), y = Xmm::V(_mm_unpackhi_epi8(l, r));
    else if constexpr (Size == 2)
        x = Xmm::V(_mm_unpacklo_epi16(l, r)), y = Xmm::V(_mm_unpackhi_epi16(l, r));
    else
        x = Xmm::V(_mm_unpacklo_epi32(l, r)), y = Xmm::V(_mm_unpackhi_epi32(l, r));
}

// The same for two or four vectors. Four with items of 4 bytes are a square, which it transposes.
template <int Size, int N>
[[gnu::always_inline]] inline void interleave(Xmm::V (&v)[N]) {
    if constexpr (N == 4) {
        interleave<Size>(v[0], v[2]), interleave<Size>(v[1], v[3]);
        interleave<Size>(v[2], v[3]);
    }
    interleave<Size>(v[0], v[1]);
}

// The sum of each lane's values.
template <class Cell>
Xmm::V lane_sums(Xmm::V v) {
    if constexpr (sizeof(Cell) == 1) {
        using Word = std::conditional_t<std::is_signed_v<Cell>, std::int16_t, std::uint16_t>;
        using Words [[gnu::vector_size(Xmm::bytes)]] = Word;
        v = Xmm::V((Words(v << 8) >> 8) + (Words(v) >> 8));
    }
    return add_words<Xmm>(v);
}

template <class Inside, class Source, Along Neighbours, Sums WithSums>
struct Strip {
    using Cell = typename Inside::Cell;
    using Square = Xmm::V[4];
    static constexpr int group = 4 / sizeof(Cell), square_depth = 4 * group;
    static constexpr bool panel_is_by_groups = Inside::unit == group;
    static_assert(WithSums == Sums::none || panel_is_by_groups);

    // Prefetches, in bytes. Where lines are neighbours, the first serves a later strip.
    static constexpr int source_ahead = 128, panel_ahead = 192;

    const Source* source;
    i64 ld, k, lines, width;
    Cell* cells;
    std::int32_t* sums;

    // By value: a store of bytes might else change any member.
    [[gnu::noinline]] static void pack(const Strip strip) {
        strip.clear();
        constexpr int lines_at_once = Neighbours == Along::lines ? Xmm::bytes / sizeof(Cell) : 4;
        i64 p = 0;
        for (; p + square_depth <= strip.k; p += square_depth)
            cut<lines_at_once>(
                strip.lines, [&](i64 line, auto count) __attribute__((always_inline)) {
                    strip.template move_squares<count()>(line, p);
                });
        for (; p < strip.k; ++p)
            for (i64 line = 0; line < strip.lines; ++line)
                strip.move_value(line, p);
    }

    const Source* from(i64 line, i64 p) const {
        return source + (Neighbours == Along::lines ? line + p * ld : p + line * ld);
    }
    Cell* to(i64 line, i64 p) const { return cells + Inside::place(width, k, line, p); }

    // The sums, and at least those cells that will get no value.
    void clear() const {
        if constexpr (WithSums == Sums::stored)
            std::fill_n(sums, lines, 0);
        const i64 filled = lines < width ? 0 : k - k % Inside::granule;
        std::fill(cells + filled * width, cells + round_up(k, Inside::granule) * width, 0);
    }

    void move_value(i64 line, i64 p) const {
        const Source value = *from(line, p);
        *to(line, p) = value;
        if constexpr (WithSums == Sums::stored)
            sums[line] = wrapping_add(sums[line], value);
    }

    // N neighbours, as cells.
    template <int N>
    [[gnu::always_inline]] Xmm::V load(i64 line, i64 p) const {
        prefetch(from(line, p), source_ahead);
        Xmm::V v = Xmm::load<N * sizeof(Source)>(from(line, p));
        if constexpr (sizeof(Cell) > sizeof(Source)) {
            using Values [[gnu::vector_size(Xmm::bytes)]] = Source;
            auto upper_bytes = std::is_signed_v<Source> ? Xmm::V(Values(v) < Values{}) : Xmm::V{};
            interleave<1>(v, upper_bytes);
        }
        return v;
    }

    // The depth of one square, of N lines.
    template <int N>
    [[gnu::always_inline]] void move_squares(i64 line, i64 p) const {
        constexpr int count = (N + 3) / 4, lines_each = N / count;
        Square squares[count] = {};
        if constexpr (Neighbours == Along::depth) {
#pragma GCC unroll 4
            for (int i = 0; i < N; ++i)
                squares[0][i] = load<square_depth>(line + i, p);
        } else {
#pragma GCC unroll 4
            for (int g = 0; g < 4; ++g) {
                Xmm::V v[group];
#pragma GCC unroll 4
                for (int i = 0; i < group; ++i)
                    v[i] = load<N>(line, p + g * group + i);
                interleave<sizeof(Cell)>(v);
#pragma GCC unroll 4
                for (int s = 0; s < count; ++s)
                    squares[s][g] = v[s];
            }
        }
#pragma GCC unroll 4
        for (int s = 0; s < count; ++s)
            store<lines_each>(line + 4 * s, p, squares[s]);
    }

    template <int N>
    [[gnu::always_inline]] void store(i64 line, i64 p, Square& square) const {
        if constexpr (panel_is_by_groups != (Neighbours == Along::lines))
            interleave<4>(square);
        Cell* const first = to(line, p);
        prefetch(first, panel_ahead);
        if constexpr (panel_is_by_groups) {
            const i64 stride = to(line, p + group) - first;
#pragma GCC unroll 4
            for (int g = 0; g < 4; ++g)
                Xmm::store<4 * N>(first + g * stride, square[g]);
        } else {
#pragma GCC unroll 4
            for (int i = 0; i < N; ++i)
                Xmm::store(first + i * Inside::unit, square[i]);
        }
        if constexpr (WithSums == Sums::stored) {
            Xmm::V total = Xmm::load<4 * N>(sums + line);
#pragma GCC unroll 4
            for (const Xmm::V v : square)
                total += lane_sums<Cell>(v);
            Xmm::store<4 * N>(sums + line, total);
        }
    }
};

template <class Layout, Along Neighbours, Sums WithSums = Sums::none, class Source>
void pack(i64 k, i64 extent, const Source* source, i64 ld, typename Layout::Cell* panel,
          std::int32_t* sums = nullptr) {
    const i64 depth = round_up(k, Layout::granule), line_step = Neighbours == Along::lines ? 1 : ld;
    Layout::strips(extent, [&](i64 first, i64 width) {
        Strip<typename Layout::Inside, Source, Neighbours, WithSums>::pack(
            {source + first * line_step, ld, k, std::min(width, extent - first), width,
             panel + first * depth, WithSums == Sums::stored ? sums + first : nullptr});
    });
}

} // namespace
} // namespace vorn
