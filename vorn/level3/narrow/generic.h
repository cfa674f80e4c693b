// The routines behind vorn_blas_generic_xdgemm and vorn_blas_repro_xdgemm. On path 0 these hand the
// call to a driver for the processor's family, if there is one; the `repro` ones give the same bits
// wherever the arrays lie. All run on the calling thread, but the own loop of
// vorn_blas_repro_xdgemm gives the last n % 4 columns to vorn_blas_xdgemv, which may start threads.
#pragma once

#include "level3/narrow/routines.h"

// They need SSE3, and AVX with FMA or FMA4. The kernel with FMA is taken only where
// vorn_serv_cpu_is_amd_avx2 holds.
vorn::Dgemm vorn_blas_generic_xdgemm_fam10h, vorn_blas_repro_xdgemm_fam10h,
    vorn_blas_generic_xdgemm_zen, vorn_blas_repro_xdgemm_zen;

namespace vorn::narrow {

// Sets the block sizes that are 0, and the register block.
using FamilyBlocking = void(const i64* m, const i64* n, const i64* k, i64* m_block, i64* n_block,
                            i64* k_block, i64* m_r, i64* n_r, i64* k_r);

// One block with the panels for these sizes; null if there is no memory. A panel that it doesn't
// hold is null too: the zen kernels need no work panel, and no block at all if a size is 0.
using FamilyAlloc = void(const i64* m_block, const i64* n_block, const i64* k_block, void** block,
                         double** a_panel, double** b_panel, double** work_panel);

} // namespace vorn::narrow

vorn::narrow::FamilyBlocking vorn_blas_generic_dgemm_zen_blocking,
    vorn_blas_generic_dgemm_fam10h_blocking;
vorn::narrow::FamilyAlloc vorn_blas_generic_dgemm_zen_alloc, vorn_blas_generic_dgemm_fam10h_alloc;
vorn::narrow::Release vorn_blas_generic_dgemm_zen_free, vorn_blas_generic_dgemm_fam10h_free,
    vorn_blas_repro_dgemm_zen_free, vorn_blas_repro_dgemm_fam10h_free;

namespace vorn::narrow {

// The same two for the drivers' own loop.
FamilyBlocking plain_blocking;
FamilyAlloc plain_alloc;

} // namespace vorn::narrow
