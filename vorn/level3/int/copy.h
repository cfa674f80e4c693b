// The copy routines of an integer descriptor: each hands one block of A or B to the packer for the
// way in which it is stored.
#pragma once

#include "kernels/int/packers.h"
#include "kernels/round.h"
#include "level3/int/scaling.h"

#include <algorithm>
#include <type_traits>

namespace vorn {

// The operand, and whether it is stored transposed.
enum class Source { a_n, a_t, b_n, b_t };

// For the packers that make no sums. It reads the source in the order in which it is stored.
template <class T>
void sum_lines(const T* source, i64 ld, bool depth_is_contiguous, const Matrix& panel) {
    const i64 depth = panel.rows, lines = panel.cols;
    const i64 runs = depth_is_contiguous ? lines : depth, run = depth_is_contiguous ? depth : lines;
    std::fill_n(panel.sums, lines, 0);
    for (i64 outer = 0; outer < runs; ++outer)
        for (i64 inner = 0; inner < run; ++inner) {
            std::int32_t& sum = panel.sums[depth_is_contiguous ? outer : inner];
            sum = wrapping_add(sum, source[inner + outer * ld]);
        }
}

// An IntFamily::Copy. The packers are Packer or WordPacker; the second is the one that also makes
// the sums, if there is one.
template <class Types, Source source, auto pack, auto pack_and_sum = nullptr>
void copy_block(const Matrix& block, Matrix& panel, const float* scale, const i64* diagonal,
                const void* other_offset) {
    constexpr bool of_a = source == Source::a_n || source == Source::a_t;
    using T = std::conditional_t<of_a, typename Types::A, typename Types::B>;
    panel.rows = of_a ? block.cols : block.rows;
    panel.cols = of_a ? block.rows : block.cols;

    const T* data = static_cast<const T*>(block.data);
    const auto run = [&](auto packer) {
        if constexpr (std::is_same_v<decltype(packer), WordPacker<T>*>)
            packer(&panel.rows, &panel.cols, data, &block.ld,
                   static_cast<std::int16_t*>(panel.data));
        else
            packer(&panel.rows, &panel.cols, data, &block.ld, scale, static_cast<T*>(panel.data),
                   &panel.ld, diagonal, panel.sums);
    };
    if (offset_value<Types>(other_offset) == 0) {
        run(pack);
    } else if constexpr (std::is_null_pointer_v<decltype(pack_and_sum)>) {
        run(pack);
        sum_lines(data, block.ld, source == Source::a_t || source == Source::b_n, panel);
    } else {
        run(pack_and_sum);
    }
}

} // namespace vorn
