// The packed product of code path 3.
#include "kernels/dgemm/narrow/by_columns.h"
#include "kernels/dgemm/narrow/planes.h"

using namespace vorn;
using enum PlaceOfB;

namespace {

struct Sse42 : ByColumns {
    using StripsOfA = Sse42StripsOfA;
    using StripsOfB = Sse42StripsOfB;
    using KernelStrips = Whole<StripsOfA, 2>;

    static constexpr Schedule schedule(int) { return {.group = 8, .c_before = {16}}; }
};

} // namespace

VORN_NARROW_COPY(vorn_blas_sse42_dgemm_copyan, copy_a<Sse42, 'N'>)
VORN_NARROW_COPY(vorn_blas_sse42_dgemm_copyat, copy_a<Sse42, 'T'>)
VORN_NARROW_COPY(vorn_blas_sse42_dgemm_copybn, copy_b<Sse42, 'N'>)
VORN_NARROW_COPY(vorn_blas_sse42_dgemm_copybt, copy_b<Sse42, 'T'>)

VORN_PLANES_OF_A(vorn_blas_sse42_dgemm_pack_a, Sse42::StripsOfA, Formats::real_by_complex)
VORN_PLANES_OF_B(vorn_blas_sse42_dgemm_pack_b_complex, Sse42::StripsOfB, Formats::real_by_complex)

VORN_SPACED_KERNEL(vorn_blas_sse42_dgemm_kernel_b0, Sse42, in_place, Beta::zero)
VORN_SPACED_KERNEL(vorn_blas_sse42_dgemm_kernel_b1, Sse42, in_place, Beta::one)
VORN_SPACED_KERNEL(vorn_blas_sse42_dgemm_kernel_b1_aligned, Sse42, in_place, Beta::one)
VORN_SPACED_KERNEL(vorn_blas_sse42_dgemm_kernel_mode2_b0, Sse42, packed, Beta::zero)
VORN_SPACED_KERNEL(vorn_blas_sse42_dgemm_kernel_mode2_b1, Sse42, packed, Beta::one)
VORN_SPACED_KERNEL(vorn_blas_sse42_dgemm_kernel_mode2_b1_aligned, Sse42, packed, Beta::one)
