#include "level3/int/scaling.h"

#include "kernels/round.h"
#include "level3/int/blocks.h"

namespace vorn {
namespace {

// Calls `change` with row, column and element.
template <class Change>
void for_each_element(const Matrix& c, Change change) {
    for (i64 j = 0; j < c.cols; ++j)
        for (i64 i = 0; i < c.rows; ++i)
            change(i, j, column_of(c, j)[i]);
}

// With beta 0 the old C isn't read.
double plus_old_c(double x, double beta, const std::int32_t& c, Rounding rounding) {
    return beta == 0 ? x : add_scaled(x, beta, c, rounding);
}

} // namespace

void update_c(const Matrix& c, const float* scale, std::int32_t offset_kind) {
    const float factor = *scale;
    if (factor == 1 && offset_kind == Params::no_offset)
        return;
    const Offsets co(c, offset_kind);
    for_each_element(c, [=](i64 i, i64 j, std::int32_t& element) {
        const std::int32_t scaled = factor == 1 ? element : round_to_int32(float(element) * factor);
        element = wrapping_add(scaled, co(i, j));
    });
}

void merge_staged(const Params& params, const Matrix& staged, const Matrix& c, Rounding rounding) {
    const double alpha = params.alpha, beta = params.beta;
    const bool negates = alpha == -1 && beta == 0; // as an integer: the lowest value stays
    const Offsets co(c, params.offsetc_code);
    for_each_element(c, [=](i64 i, i64 j, std::int32_t& element) {
        const std::int32_t sum = column_of(staged, j)[i];
        const std::int32_t scaled =
            negates ? wrapping_mul(sum, -1)
                    : round_to_int32(plus_old_c(alpha * sum, beta, element, rounding));
        element = wrapping_add(scaled, co(i, j));
    });
}

template <class Types, Rounding rounding>
void unpacked_product(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c) {
    const i64 ao = offset_value<Types>(a.offset), bo = offset_value<Types>(b.offset), k = a.cols;
    const i64 a_step = params.transa_code == 0 ? a.ld : 1;
    const i64 b_step = params.transb_code == 0 ? 1 : b.ld;
    const Offsets co(c, params.offsetc_code);
    for_each_element(c, [&](i64 i, i64 j, std::int32_t& element) {
        const auto* row = a.at<const typename Types::A>(i, 0);
        const auto* column = b.at<const typename Types::B>(0, j);
        i64 sum = 0;
        for (i64 p = 0; p < k; ++p)
            sum += (row[p * a_step] + ao) * (column[p * b_step] + bo);
        const double x = plus_old_c(params.alpha * double(sum), params.beta, element, rounding);
        element = round_to_int32(x + co(i, j));
    });
}

template IntFamily::Fallback unpacked_product<S8U8, Rounding::fused>;
template IntFamily::Fallback unpacked_product<S8U8, Rounding::twice>;
template IntFamily::Fallback unpacked_product<S16S16, Rounding::fused>;
template IntFamily::Fallback unpacked_product<S16S16, Rounding::twice>;

} // namespace vorn
