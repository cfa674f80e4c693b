// The slots in which a triangular or symmetric operation differs from DGEMM.
#pragma once

#include "level3/wide/paths.h"
#include "service/repro.h"

namespace vorn::wide {

// These operations have only packed kernels, and only the rank updates take an A that is packed
// already.
inline std::int32_t usable_copy_mode(std::int32_t op, std::int32_t wanted) {
    switch (op) {
    case Params::dsymm:
    case Params::dtrmm:
    case Params::dtrsm:
        return wanted == Blocking::unpacked || wanted == Blocking::a_is_packed ? Blocking::pack_both
                                                                               : wanted;
    case Params::dsyrk:
    case Params::dsyr2k:
    case Params::dgemmt:
        return wanted == Blocking::unpacked ? Blocking::pack_both : wanted;
    default:
        return wanted;
    }
}

inline KernelCall* by_strictness(StructuredRoutines::Calls calls) {
    return repro_is_strict() ? calls.strict : calls.plain;
}

// A's copy goes into the slot of its side. B is never transposed.
template <class Path>
void bind_copies(bool left, CopyBlock* of_a, Desc& desc) {
    desc.slot2 = left ? of_a : Path::bind_copyan;
    desc.slot3 = left ? Path::bind_copybn : of_a;
}

// Here and below, an A without a triangle in its flags gets no copy.
template <class Path>
void bind_symmetric(const char* name, bool left, const Matrix& a, Desc& desc) {
    const auto& side = left ? Path::structured.left : Path::structured.right;
    desc.name = name;
    bind_copies<Path>(left,
                      a.flags & Matrix::upper   ? side.symmetric_upper
                      : a.flags & Matrix::lower ? side.symmetric_lower
                                                : nullptr,
                      desc);
}

template <class Path>
void bind_triangular(const char* name, bool solve, bool left, const Matrix& a, Desc& desc) {
    const StructuredRoutines& routines = Path::structured;
    const auto& side = left ? routines.left : routines.right;
    desc.name = name;
    desc.aux1 = a.flags & Matrix::unit_diagonal ? side.unit : solve ? side.reciprocal : nullptr;
    if (!(a.flags & (Matrix::upper | Matrix::lower))) {
        desc.driver = nullptr;
        return bind_copies<Path>(left, nullptr, desc);
    }
    const bool upper = a.flags & (a.flags & Matrix::plain ? Matrix::upper : Matrix::lower);
    const auto& variant = (solve ? routines.dtrsm : routines.dtrmm)[2 * left + !upper];
    bind_copies<Path>(left, upper ? side.triangular_upper : side.triangular_lower, desc);
    desc.driver = variant.driver;
    desc.aux2 = by_strictness(variant.kernel);
}

// The driver stays DGEMM's. It knows no triangle, so nobody may call it.
template <class Path>
void bind_rank_update(const char* name, bool upper, Desc& desc) {
    const StructuredRoutines& routines = Path::structured;
    desc.name = name;
    desc.kernel = by_strictness(upper ? routines.update_upper : routines.update_lower);
    desc.aux3 = routines.scale_triangle;
    desc.aux4 = desc.blocking.copy_mode == Blocking::a_is_packed ? routines.rank_update_prepacked
                                                                 : routines.rank_update;
}

// For a descriptor that is bound as for DGEMM.
template <class Path>
void bind_structured(const Params& params, const Matrix& a, Desc& desc) {
    const bool left = params.side_code == 0, upper = params.uplo_code == 0;
    switch (params.op) {
    case Params::dsymm:
        return bind_symmetric<Path>("DSYMM", left, a, desc);
    case Params::dtrmm:
        return bind_triangular<Path>("DTRMM", false, left, a, desc);
    case Params::dtrsm:
        return bind_triangular<Path>("DTRSM", true, left, a, desc);
    case Params::dsyrk:
        return bind_rank_update<Path>("DSYRK", upper, desc);
    case Params::dsyr2k:
        return bind_rank_update<Path>("DSYR2K", upper, desc);
    case Params::dgemmt:
        return bind_rank_update<Path>("DGEMMT", upper, desc);
    }
}

} // namespace vorn::wide
