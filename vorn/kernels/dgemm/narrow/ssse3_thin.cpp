// Paths 3 and 2. Path 3 has no further instruction that these routines could use.
#include "kernels/dgemm/narrow/last_rows.h"
#include "kernels/dgemm/narrow/small.h"
#include "kernels/dgemm/narrow/tiny.h"

using namespace vorn;

VORN_SCALE_C(vorn_blas_sse42_dgemm_scale_c, Sse)
VORN_SCALE_C(vorn_blas_ssse3_dgemm_scale_c, Sse)

VORN_THIN_DGEMM(vorn_blas_sse42_dgemm_small,
                small_by_pairs<Sse, first_of_pair, second_of_pair, false>)
VORN_THIN_DGEMM(vorn_blas_ssse3_dgemm_small,
                small_by_pairs<Sse, first_of_pair, second_of_pair, true>)

VORN_LAST_ROWS(vorn_blas_sse42_dgemm_kernel_mtail, 2, last_rows<Sse42StripsOfB, false>)
VORN_LAST_ROWS(vorn_blas_ssse3_dgemm_kernel_mtail, 4, last_rows<Ssse3StripsOfB, true>)
VORN_LAST_ROWS(vorn_blas_ssse3_dgemm_kernel_mtail_sse41, 4, last_rows<Sse41StripsOfB, true>)

VORN_THIN_DGEMM(vorn_blas_sse42_dgemm_tiny_k1, tiny<Sse, 1>)
VORN_THIN_DGEMM(vorn_blas_sse42_dgemm_tiny_k2, tiny<Sse, 2>)
VORN_THIN_DGEMM(vorn_blas_sse42_dgemm_tiny_k3, tiny<Sse, 3>)
VORN_THIN_DGEMM(vorn_blas_sse42_dgemm_tiny_k4, tiny<Sse, 4>)
VORN_THIN_DGEMM(vorn_blas_sse42_dgemm_tiny_k5, tiny<Sse, 5>)
VORN_THIN_DGEMM(vorn_blas_sse42_dgemm_tiny_k6, tiny<Sse, 6>)
VORN_THIN_DGEMM(vorn_blas_sse42_dgemm_tiny_k7, tiny<Sse, 7>)
VORN_THIN_DGEMM(vorn_blas_sse42_dgemm_tiny_k8, tiny<Sse, 8>)
VORN_THIN_DGEMM(vorn_blas_sse42_dgemm_tiny_k9, tiny<Sse, 9>)
VORN_THIN_DGEMM(vorn_blas_sse42_dgemm_tiny_k10, tiny<Sse, 10>)

VORN_THIN_DGEMM(vorn_blas_ssse3_dgemm_tiny_k1, tiny<Sse, 1>)
VORN_THIN_DGEMM(vorn_blas_ssse3_dgemm_tiny_k2, tiny<Sse, 2>)
VORN_THIN_DGEMM(vorn_blas_ssse3_dgemm_tiny_k3, tiny<Sse, 3>)
VORN_THIN_DGEMM(vorn_blas_ssse3_dgemm_tiny_k4, tiny<Sse, 4>)
VORN_THIN_DGEMM(vorn_blas_ssse3_dgemm_tiny_k5, tiny<Sse, 5>)
VORN_THIN_DGEMM(vorn_blas_ssse3_dgemm_tiny_k6, tiny<Sse, 6>)
VORN_THIN_DGEMM(vorn_blas_ssse3_dgemm_tiny_k7, tiny<Sse, 7>)
VORN_THIN_DGEMM(vorn_blas_ssse3_dgemm_tiny_k8, tiny<Sse, 8>)
VORN_THIN_DGEMM(vorn_blas_ssse3_dgemm_tiny_k9, tiny<Sse, 9>)
VORN_THIN_DGEMM(vorn_blas_ssse3_dgemm_tiny_k10, tiny<Sse, 10>)
