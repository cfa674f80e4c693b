// Where alpha, beta and co meet the integers. Each routine has its own order of roundings, and the
// results show it.
#pragma once

#include "level3/int/records.h"

#include <cmath>

namespace vorn {

// Whether beta * c is rounded before it is added: not on the code paths with a fused multiply-add.
enum class Rounding { fused, twice };

inline double add_scaled(double x, double beta, std::int32_t c, Rounding rounding) {
    return rounding == Rounding::fused ? std::fma(beta, c, x) : x + beta * c;
}

// The values of co for a block of C; 0 for a kind that has none.
class Offsets {
public:
    Offsets(const Matrix& c, std::int32_t kind)
        : first_(offset_routine(kind) ? static_cast<const std::int32_t*>(c.offset) : &NONE),
          down_(kind == Params::per_row), across_(kind == Params::per_column) {}

    std::int32_t operator()(i64 i, i64 j) const { return first_[i * down_ + j * across_]; }

private:
    static constexpr std::int32_t NONE = 0;
    const std::int32_t* first_;
    i64 down_, across_;
};

// The value of ao or bo.
template <class Types>
std::int32_t offset_value(const void* offset) {
    return *static_cast<const typename Types::Offset*>(offset);
}

// C := round(scale * C) + co. The product is formed in single precision, and the sum wraps.
IntFamily::Slot3 update_c;

// C := round(alpha * staged + beta * C) + co; the sum wraps.
void merge_staged(const Params& params, const Matrix& staged, const Matrix& c, Rounding rounding);

// C := round(alpha * the exact product + beta * C + co), one element after the other. It needs no
// memory. For S8U8 and S16S16.
template <class Types, Rounding rounding>
void unpacked_product(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c);

} // namespace vorn
