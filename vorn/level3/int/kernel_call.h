// The `kernel` routines of an integer descriptor. The kernels multiply the bare panels; all else
// that belongs to element (i, j),
//
//     bo * (sum of row i of A) + ao * (sum of column j of B) + k * ao * bo + co(i, j),
//
// reaches them as one vector along the rows and one along the columns.
#pragma once

#include "kernels/int/kernels.h"
#include "level3/int/scaling.h"

#include <alloca.h>

namespace vorn {

// A panel without sums leaves its term out. The descriptors must outlive it.
class OffsetTerms {
public:
    OffsetTerms(std::int32_t ao, std::int32_t bo, const Matrix& a_panel, const Matrix& b_panel,
                const Matrix& c, std::int32_t offset_kind);

    bool need_row_vector() const { return row_.needed; }
    bool need_column_vector() const { return column_.needed; }
    // Each is null unless it is needed.
    void fill(std::int32_t* row_vector, std::int32_t* column_vector) const;

private:
    struct Terms {
        i64 count;
        const std::int32_t* co;   // or null
        const std::int32_t* sums; // or null
        std::int32_t factor;
        std::int32_t constant = 0;
        bool needed = co || sums;

        void fill(std::int32_t* vector) const;
    };
    Terms row_, column_;
};

// For the kernels that take no vectors. Either may be null.
void add_vectors(const Matrix& c, const std::int32_t* row_vector,
                 const std::int32_t* column_vector);

// Calls `multiply` with the two vectors, each null if it isn't needed. They lie on the stack, since
// this must not fail; a shared panel makes that some hundred kilobytes at most.
template <class Types, class Multiply>
void with_offset_vectors(const Matrix& a, const Matrix& b, const Matrix& c,
                         std::int32_t offset_kind, Multiply multiply) {
    const OffsetTerms terms(offset_value<Types>(a.offset), offset_value<Types>(b.offset), a, b, c,
                            offset_kind);
    const auto bytes = [](i64 count) { return count * sizeof(std::int32_t) + 64; };
    const auto aligned = [](void* room) {
        return reinterpret_cast<std::int32_t*>(align_up(room, 64));
    };
    void* row_room = terms.need_row_vector() ? alloca(bytes(c.rows)) : nullptr;
    void* column_room = terms.need_column_vector() ? alloca(bytes(c.cols)) : nullptr;
    std::int32_t *row = aligned(row_room), *column = aligned(column_room);
    terms.fill(row, column);
    multiply(row, column);
}

template <class A, class B>
void run_kernel(vorn_int_kernel_args<A, B>* kernel, i64 k, const float* alpha, const Matrix& a,
                const Matrix& b, const Matrix& c, const std::int32_t* row,
                const std::int32_t* column) {
    kernel(&c.rows, &c.cols, &k, alpha, static_cast<const A*>(a.data),
           static_cast<const B*>(b.data), static_cast<std::int32_t*>(c.data), c.ld, row, column);
}

// An IntFamily::Kernel over a KernelSet whose k counts steps of so many values.
template <class Types, const auto& kernels, int ValuesPerStep = 1>
void kernel_call(const float* alpha, const Matrix& a, const Matrix& b, const float* beta,
                 const Matrix& c, const void*, const std::int32_t* offset_kind) {
    with_offset_vectors<Types>(a, b, c, *offset_kind, [&](auto* row, auto* column) {
        run_kernel(kernels.choose(*beta != 0, row, column), ceil_div(a.rows, ValuesPerStep), alpha,
                   a, b, c, row, column);
    });
}

// The same over the two tile kernels.
template <ByteKernel* store, ByteKernel* add>
void tile_kernel_call(const float* alpha, const Matrix& a, const Matrix& b, const float* beta,
                      const Matrix& c, const void*, const std::int32_t* offset_kind) {
    with_offset_vectors<S8U8>(a, b, c, *offset_kind, [&](auto* row, auto* column) {
        run_kernel(*beta != 0 ? add : store, a.rows, alpha, a, b, c, row, column);
        add_vectors(c, row, column);
    });
}

} // namespace vorn
