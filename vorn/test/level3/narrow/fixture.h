// A product with its operands, and the drivers of the narrow paths as the parameters of a test.
#pragma once

#include "kernels/dgemm/narrow/thin.h"
#include "level3/narrow/driver.h"
#include "level3/narrow/generic.h"
#include "level3/xdgemm.h"
#include "support/doubles.h"
#include "support/process.h"

#include <cstring>

namespace vorn::test {

struct Shape {
    i64 m, n, k;

    bool operator==(const Shape&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Shape& shape) {
        return out << shape.m << " x " << shape.n << " x " << shape.k;
    }
};

// What mustn't be read is NaN: C for beta 0, and A and B for alpha 0.
struct Case {
    Case(const char* letters, Shape shape, double alpha, double beta,
         double (*values)() = small_integers, Storage storage = {1})
        : a(letters[0], shape.m, shape.k, storage), b(letters[1], shape.k, shape.n, storage),
          c('N', shape.m, shape.n, storage), alpha(alpha), beta(beta) {
        if (alpha != 0)
            a.fill(values), b.fill(values);
        if (beta != 0)
            c.fill(values);
    }

    narrow::Product onto(Stored& result) const {
        return {a.letter, b.letter, c.rows, c.cols, a.cols,        alpha,    a.data(),
                a.ld,     b.data(), b.ld,   beta,   result.data(), result.ld};
    }

    Stored result_of(auto* routine, auto... more) const {
        Stored result = c;
        onto(result).give_to(routine, more...);
        return result;
    }

    testing::AssertionResult is_exact(const Stored& result) const {
        Stored expected = c;
        plain_product(alpha, a, b, beta, expected);
        return equal(result, expected)
               << " in " << a.letter << b.letter << ' ' << Shape{c.rows, c.cols, a.cols}
               << ", alpha " << alpha << ", beta " << beta;
    }

    Stored a, b, c;
    double alpha, beta;
};

// Path 2 with its second row.
constexpr PathSetup SSE41{"sse41",
                          2,
                          Target::ssse3,
                          feature::SSE4_1,
                          nullptr,
                          nullptr,
                          0,
                          ~(setup::OF_SSSE3 | feature::SSE4_1)};

// A descriptor as the path's driver has it before it chooses block sizes.
inline vorn_dgemm_block_desc fresh_desc(const narrow::Path& path) {
    vorn_dgemm_block_desc desc;
    std::memset(&desc, 0xff, sizeof desc);
    path.desc_clear(&desc);
    path.desc_init(&desc);
    return desc;
}

struct Driver {
    const char* name;
    PathSetup setup;
    Dgemm *xdgemm, *small;
    DgemmScale* scale_c;
    Shape largest_blocks;
    i64 block_of_300; // steps

    friend void PrintTo(const Driver& driver, std::ostream* out) { *out << driver.name; }
};

// clang-format off
inline const Driver DRIVERS[] = {
    {"avx", setup::AVX, vorn_blas_avx_xdgemm, vorn_blas_avx_dgemm_small,
     vorn_blas_avx_dgemm_scale_c, {5000, 256, 256}, 150},
    {"sse42", setup::SSE42, vorn_blas_sse42_xdgemm, vorn_blas_sse42_dgemm_small,
     vorn_blas_sse42_dgemm_scale_c, {640, 5000, 256}, 152},
    {"ssse3", setup::SSSE3, vorn_blas_ssse3_xdgemm, vorn_blas_ssse3_dgemm_small,
     vorn_blas_ssse3_dgemm_scale_c, {512, 10000, 256}, 152},
    {"sse41", SSE41, vorn_blas_ssse3_xdgemm, vorn_blas_ssse3_dgemm_small,
     vorn_blas_ssse3_dgemm_scale_c, {1000, 10000, 256}, 152},
    {"generic", setup::GENERIC, vorn_blas_generic_xdgemm, vorn_blas_generic_dgemm_small,
     vorn_blas_generic_dgemm_scale_c, {512, 4992, 128}, 128},
    {"generic_fam10h", setup::SSSE3, vorn_blas_generic_xdgemm_fam10h, vorn_blas_generic_dgemm_small,
     vorn_blas_generic_dgemm_scale_c, {128, 384, 256}, 152},
    {"generic_zen", setup::AVX2, vorn_blas_generic_xdgemm_zen, vorn_blas_generic_dgemm_small,
     vorn_blas_generic_dgemm_scale_c, {504, 5000, 256}, 150},
    {"repro", setup::REPRO_SSE2, vorn_blas_repro_xdgemm, vorn_blas_repro_dgemm_small,
     vorn_blas_repro_dgemm_scale_c, {512, 4992, 128}, 128},
    {"repro_fam10h", setup::SSSE3, vorn_blas_repro_xdgemm_fam10h, vorn_blas_repro_dgemm_small,
     vorn_blas_repro_dgemm_scale_c, {128, 384, 256}, 152},
    {"repro_zen", setup::AVX2, vorn_blas_repro_xdgemm_zen, vorn_blas_repro_dgemm_small,
     vorn_blas_repro_dgemm_scale_c, {504, 5000, 256}, 150}};
// clang-format on

inline const Driver& driver_named(std::string_view name) {
    return *std::ranges::find(DRIVERS, name, &Driver::name);
}

} // namespace vorn::test
