// The panels of the integer kernels, written down value by value in the order of memory.
#pragma once

#include "kernels/index.h"
#include "support/guarded.h"

#include <random>
#include <vector>

namespace vorn::test {

// The rows of op(A), or the columns of op(B).
struct LinesOfValues {
    i64 extent, k;
    std::vector<int> values; // line after line

    // 0 outside.
    int operator()(i64 line, i64 p) const {
        return line < extent && p < k ? values[line * k + p] : 0;
    }
};

// Over the whole range of T, the same in every run.
template <class T>
T random_value() {
    static std::mt19937 generator;
    return T(generator());
}

template <class T>
LinesOfValues random_lines(i64 extent, i64 k) {
    LinesOfValues lines{extent, k, std::vector<int>(extent * k)};
    std::ranges::generate(lines.values, random_value<T>);
    return lines;
}

template <class T>
Guarded<T> guarded_copy(const auto& values) {
    Guarded<T> copy(values.size());
    std::copy(values.begin(), values.end(), copy.begin());
    return copy;
}

struct PanelFormat {
    enum Kind { dense, tiles_a, tiles_b, words_a, words_b } kind;
    int widest = 0; // strip of a dense panel
};

std::vector<int> plain_panel(PanelFormat format, int cell_bytes, const LinesOfValues& lines);

} // namespace vorn::test
