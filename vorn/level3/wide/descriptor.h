// Binds a code path's routines to the slots of a descriptor, for one operation.
#pragma once

#include "level3/wide/paths.h"
#include "level3/wide/structured_bind.h"
#include "service/repro.h"

namespace vorn::wide {

template <class Path>
void init_blocking(Blocking& blocking) {
    blocking = {.m_r = Path::m_r,
                .n_r = Path::n_r,
                .k_granule = 1,
                .vector_width = Path::lanes,
                .finish = Path::blocking_finish};
}

template <class Path>
std::int32_t blocking_finish(Blocking& blocking) {
    constexpr i64 unit = 8;
    if (blocking.copy_mode != Blocking::unpacked)
        return finish_blocking(blocking, Path::m_r, Path::n_r, 1, unit);
    blocking.kernel_variant = 4;
    return finish_blocking(blocking, Path::unpacked_m_r, Path::unpacked_n_r, 1, unit);
}

// The copies, the driver and the kernel of the general product.
template <class Path>
void bind_product(const Matrix& a, const Matrix& b, Desc& desc) {
    desc.kernel = repro_is_strict() ? Path::strict_kernel_call : Path::kernel_call;
    if (desc.blocking.copy_mode == Blocking::unpacked) {
        desc.slot2 = desc.slot3 = nullptr;
        desc.driver = Path::unpacked;
        return;
    }
    desc.slot2 = a.is_transposed() ? Path::bind_copyat : Path::bind_copyan;
    desc.slot3 = b.is_transposed() ? Path::bind_copybt : Path::bind_copybn;
    desc.driver =
        desc.blocking.copy_mode == Blocking::a_is_packed ? Path::compute_prepacked : Path::compute;
}

// An unknown operation is bound like DGEMM, but gets no name.
template <class Path>
void init_desc(const Params& params, const Matrix& a, const Matrix& b, const Blocking& blocking,
               Desc& desc) {
    desc.blocking = blocking;
    desc.blocking.copy_mode = usable_copy_mode(params.op, blocking.copy_mode);
    desc.blocking.finish(&desc.blocking);
    desc.block0 = FEWEST_PACKED_ROWS;
    desc.block1 = Path::n_r;
    desc.block2 = 4;
    desc.slot1 = Path::scale_c;
    desc.fallback = Path::l3_small;
    desc.aux1 = nullptr;
    desc.aux2 = nullptr;
    bind_product<Path>(a, b, desc);
    if (params.op == Params::dgemm)
        desc.name = "DGEMM";
    else
        bind_structured<Path>(params, a, desc);
}

} // namespace vorn::wide
