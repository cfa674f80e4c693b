// Code path 6's reciprocal, built from the same template over a scalar model of its one AVX-512ER
// instruction. It needs AVX-512F. Link `vorn_triangular_models`.
#pragma once

namespace vorn::test {

// In place of `zep_negative_reciprocal`.
double model_negative_reciprocal(double x);

} // namespace vorn::test
