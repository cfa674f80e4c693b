// The framework of the three wide code paths, for tests that take the path as their parameter.
#pragma once

#include "level3/wide/paths.h"
#include "level3/xdgemm.h"
#include "support/doubles.h"
#include "support/process.h"

namespace vorn::test {

struct WidePath {
    PathSetup setup;
    Dgemm* xdgemm;
    wide::Road (*road)(const wide::Call&);
    wide::InitBlocking* init_blocking;
    wide::InitDesc* init_desc;
    wide::MakePlan* block_plan;
    wide::MakeSolvePlan* block_plan_trsm;

    Blocking blocking() const {
        Blocking blocking;
        init_blocking(blocking);
        return blocking;
    }

    friend void PrintTo(const WidePath& path, std::ostream* out) { *out << path.setup.name; }
};

template <class Path>
WidePath wide_path(PathSetup setup, Dgemm* xdgemm) {
    return {setup,           xdgemm,           Path::road,           Path::init_blocking,
            Path::init_desc, Path::block_plan, Path::block_plan_trsm};
}

inline const WidePath WIDE_PATHS[] = {
    wide_path<wide::Path7>(setup::AVX512, vorn_blas_avx512_xdgemm),
    wide_path<wide::Path6>(setup::ZEP, vorn_blas_avx512_zep_xdgemm),
    wide_path<wide::Path5>(setup::AVX2, vorn_blas_avx2_xdgemm)};

inline const WidePath& wide_path(int number) {
    return WIDE_PATHS[7 - number];
}

class OnWidePath : public testing::TestWithParam<WidePath> {
protected:
    void SetUp() override { force(path.setup); }

    const WidePath& path = GetParam();
};

inline Matrix describe(const Stored& x) {
    return vorn::describe(&x.letter, x.rows, x.cols, x.data(), sizeof(double), x.ld);
}

} // namespace vorn::test
