// From the one routine of a form to its named kernels. A form has the value types A and B, and
//
//     static void multiply(i64 m, i64 n, i64 k, const A* a, const B* b, Destination into);
#pragma once

#include "kernels/int/kernels.h"

namespace vorn {
namespace {

// A block of C, and what enters it beside the product.
struct Destination {
    std::int32_t* c;
    i64 ldc;
    const std::int32_t *row, *col; // either may be null
    bool add;                      // the old C

    // The block that begins at element (i, j).
    Destination from(i64 i, i64 j) const {
        return {c + i + j * ldc, ldc, row ? row + i : row, col ? col + j : col, add};
    }
};

// The kernel with this index in its KernelSet. The callers hand it unfilled vectors for those that
// it doesn't take.
template <class Form, int Index>
void member(const i64* m, const i64* n, const i64* k, const float*, const typename Form::A* a,
            const typename Form::B* b, std::int32_t* c, i64 ldc, const std::int32_t* row,
            const std::int32_t* col) {
    Form::multiply(*m, *n, *k, a, b,
                   {c, ldc, Index & takes_row ? row : nullptr, Index & takes_col ? col : nullptr,
                    (Index & adds_to_c) != 0});
}

} // namespace
} // namespace vorn

#define VORN_INT_KERNEL(Form, index, name)                                                         \
    void name(const vorn::i64* m, const vorn::i64* n, const vorn::i64* k, const float* scale,      \
              const Form::A* a, const Form::B* b, std::int32_t* c, vorn::i64 ldc,                  \
              const std::int32_t* row, const std::int32_t* col) {                                  \
        vorn::member<Form, index>(m, n, k, scale, a, b, c, ldc, row, col);                         \
    }

#define VORN_INT_KERNELS(Form, b0, b0_row, b0_col, b0_both, b1, b1_row, b1_col, b1_both)           \
    VORN_INT_KERNEL(Form, 0, b0)                                                                   \
    VORN_INT_KERNEL(Form, 1, b0_row)                                                               \
    VORN_INT_KERNEL(Form, 2, b0_col)                                                               \
    VORN_INT_KERNEL(Form, 3, b0_both)                                                              \
    VORN_INT_KERNEL(Form, 4, b1)                                                                   \
    VORN_INT_KERNEL(Form, 5, b1_row)                                                               \
    VORN_INT_KERNEL(Form, 6, b1_col)                                                               \
    VORN_INT_KERNEL(Form, 7, b1_both)
