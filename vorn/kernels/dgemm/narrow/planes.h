// The plane copies: real panels for a product with a complex operand. Their depth is filled to a
// multiple of 4 on every path.
#pragma once

#include "kernels/dgemm/narrow/copies.h"

namespace vorn {
namespace {

struct Complex {
    double re, im;
};

struct PlanePanels {
    using S = Scalar;
    static constexpr int k_r = 4;
};

enum class Plane { real, imaginary, sum };

// The Value of one plane. Without a factor the parts keep their bits.
struct PlaneOf {
    Plane plane;
    bool conjugate;
    const double* factor;

    template <class S>
    double load(const Complex* x, int) const {
        Complex z{x->re, conjugate ? -x->im : x->im};
        if (factor)
            z = {factor[0] * z.re - factor[1] * z.im, factor[1] * z.re + factor[0] * z.im};
        return plane == Plane::real ? z.re : plane == Plane::imaginary ? z.im : z.re + z.im;
    }
};

template <class Strips>
struct PlaneCopy {
    Strips strips;
    i64 lines, depth;
    const double* x;
    i64 ld;
    bool transposed, conjugate;
    double* const* planes;

    void real() const { fill(x, ld, Copy{}, planes[0]); }

    void complex(Plane last, const double* factor = nullptr) const {
        for (int i = 0; i <= int(last); ++i)
            fill(reinterpret_cast<const Complex*>(x), ld / 2, PlaneOf{Plane(i), conjugate, factor},
                 planes[i]);
    }

    void fill(const auto* from, i64 distance, auto value, double* plane) const {
        if (transposed)
            fill_panel<PlanePanels, true>(strips, lines, depth, from, distance, value, plane);
        else
            fill_panel<PlanePanels, false>(strips, lines, depth, from, distance, value, plane);
    }
};

enum class Formats { real_by_complex, both };

// Only B has an alpha.
template <class Strips, Formats F, bool OfB>
std::int32_t copy_planes(std::int32_t format, const char* trans, i64 lines, i64 depth,
                         const double* x, i64 ld, double* const* planes, i64 stride,
                         const double* alpha = nullptr) {
    const bool three = F == Formats::both && format == narrow::THREE_PLANES;
    if (!three && format != narrow::REAL_BY_COMPLEX)
        return 1;
    const bool plain = is_letter(*trans, 'N'), conjugate = !plain && !is_letter(*trans, 'T');
    const PlaneCopy<Strips> copy{{stride}, lines, depth, x, ld, plain == OfB, conjugate, planes};
    if (three)
        copy.complex(Plane::sum);
    else if constexpr (OfB)
        copy.complex(Plane::imaginary, alpha[0] == 1 && alpha[1] == 0 ? nullptr : alpha);
    else
        copy.real();
    return 0;
}

} // namespace
} // namespace vorn

#define VORN_PLANES_OF_A(name, Strips, formats)                                                    \
    std::int32_t name(std::int32_t format, const char* trans, const void*, const void*,            \
                      const void*, const i64* rows, const i64* depth, const double* x,             \
                      const i64* ld, double* const* planes, const i64* stride) {                   \
        return copy_planes<Strips, formats, false>(format, trans, *rows, *depth, x, *ld, planes,   \
                                                   *stride);                                       \
    }

#define VORN_PLANES_OF_B(name, Strips, formats)                                                    \
    std::int32_t name(std::int32_t format, const char* trans, const void*, const void*,            \
                      const void*, const i64* depth, const i64* cols, const double* x,             \
                      const i64* ld, double* const* planes, const i64* stride,                     \
                      const double* alpha) {                                                       \
        return copy_planes<Strips, formats, true>(format, trans, *cols, *depth, x, *ld, planes,    \
                                                  *stride, alpha);                                 \
    }
