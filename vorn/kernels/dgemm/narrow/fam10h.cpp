// The generic path's packed product for processors of family 10h.
#include "kernels/dgemm/narrow/by_columns.h"

using namespace vorn;

namespace {

struct Fam10h : ByColumns {
    using StripsOfA = SpacedStrips<4, 4>;
    using StripsOfB = SpacedStrips<4, 1>;
    using KernelStrips = StripsOfA;
    static constexpr CopySchedule copying{.source = {64, Fetch::non_temporal}, .panel = {64}};

    static constexpr bool doubles(int cols) { return cols < 4; }
    static constexpr Schedule schedule(int cols) {
        return {.a = cols < 4 ? Stream{192, Fetch::third_level} : Stream{},
                .c_before = {40, Fetch::write}};
    }
};

void copy_transposed_a(const CopyCall& call) {
    if (*call.alpha == 1)
        copy_a<Fam10h, 'T'>(call, Copy{});
    else
        copy_a<Fam10h, 'T'>(call);
}

} // namespace

VORN_NARROW_COPY(vorn_blas_generic_dgemm_copy_scaled, copy_fours<Fam10h>)
VORN_NARROW_COPY(vorn_blas_generic_dgemm_copyan_fam10h,
                 copy_fours_and_rest<Fam10h, vorn_blas_generic_dgemm_copy_scaled>)
VORN_NARROW_COPY(vorn_blas_generic_dgemm_copyat_fam10h, copy_transposed_a)
VORN_NARROW_COPY(vorn_blas_generic_dgemm_copybn_fam10h, copy_b<Fam10h, 'N'>)
VORN_NARROW_COPY(vorn_blas_generic_dgemm_copybt_fam10h, copy_b<Fam10h, 'T'>)

VORN_NARROW_COPY(vorn_blas_repro_dgemm_copyat_fam10h, copy_transposed_a)
VORN_NARROW_COPY(vorn_blas_repro_dgemm_copybn_fam10h, copy_b<Fam10h, 'N'>)
VORN_NARROW_COPY(vorn_blas_repro_dgemm_copybt_fam10h, copy_b<Fam10h, 'T'>)

VORN_SPACED_KERNEL(vorn_blas_generic_dgemm_kernel_alt, Fam10h, PlaceOfB::packed, Beta::one)
