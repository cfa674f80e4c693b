// -1 / x for code path 6, whose processors divide slowly. The trait's `reciprocal28` gives the
// reciprocal of a vector's first lane, with a relative error below 2^-28.
#pragma once

#include <x86intrin.h>

namespace vorn {
namespace {

// One Newton step on the mantissa's reciprocal and one correction of the quotient leave an error
// below one unit in the last place. 0 gives an infinity.
template <class Trait>
double negative_reciprocal(double value) {
    constexpr int nearest = _MM_FROUND_TO_NEAREST_INT | _MM_FROUND_NO_EXC;
    const __m128d x = _mm_set_sd(value), one = _mm_set_sd(1), minus_one = _mm_set_sd(-1);
    const __m128d mantissa = _mm_getmant_sd(x, x, _MM_MANT_NORM_1_2, _MM_MANT_SIGN_src);

    const __m128d rough = Trait::reciprocal28(mantissa);
    const __m128d error = _mm_fnmadd_round_sd(mantissa, rough, one, nearest);
    const __m128d refined = _mm_fmadd_round_sd(error, rough, rough, nearest);
    const __m128d quotient = _mm_mul_round_sd(minus_one, rough, nearest);
    const __m128d rest = _mm_fnmadd_round_sd(mantissa, quotient, minus_one, nearest);
    const __m128d corrected = _mm_fmadd_round_sd(refined, rest, quotient, nearest);

    return _mm_cvtsd_f64(_mm_scalef_sd(corrected, -_mm_getexp_sd(x, x)));
}

} // namespace
} // namespace vorn
