// The packed triangle of path 5's recursive solve, and its strips.
#include "kernels/triangular/solver_routines.h"
#include "support/process.h"
#include "support/structured.h"

#include <cmath>
#include <sstream>

namespace vorn::test {
namespace {

class Solver : public testing::Test {
protected:
    void SetUp() override {
        if (!processor().has(setup::HAS_AVX2))
            GTEST_SKIP() << "this processor can't run path 5";
    }
};

TEST_F(Solver, PacksInTheOrderOfTheSolve) {
    // Side, uplo and transposition of the two forms that share a layout. `a21` is an element of A,
    // `d22` a diagonal slot.
    const struct {
        const char* forms[2];
        i64 order;
        const char* slots;
    } examples[] = {
        {{"LLN", "RLT"},
         6,
         "d00 a10 d11 a20 a21 d22 a30 a31 a32 d33 a40 a41 a42 a43 d44 a50 a51 a52 a53 a54 d55"},
        {{"LUT", "RUN"},
         6,
         "d00 a01 d11 a02 a12 d22 a03 a13 a23 d33 a04 a14 a24 a34 d44 a05 a15 a25 a35 a45 d55"},
        {{"LUN", "RUT"},
         6,
         "d55 a45 d44 a35 a34 d33 a25 a24 a23 d22 a15 a14 a13 a12 d11 a05 a04 a03 a02 a01 d00"},
        {{"LLT", "RLN"},
         6,
         "d55 a54 d44 a53 a43 d33 a52 a42 a32 d22 a51 a41 a31 a21 d11 a50 a40 a30 a20 a10 d00"},
        {{"LUN", "rut"},
         8,
         "d77 a67 d66 a57 a56 d55 a47 a46 a45 d44 a37 a27 a17 a07 a36 a26 a16 a06 a35 a25 a15 a05 "
         "a34 a24 a14 a04 d33 a23 d22 a13 a12 d11 a03 a02 a01 d00"},
        {{"llt", "RLN"},
         8,
         "d77 a76 d66 a75 a65 d55 a74 a64 a54 d44 a73 a72 a71 a70 a63 a62 a61 a60 a53 a52 a51 a50 "
         "a43 a42 a41 a40 d33 a32 d22 a31 a21 d11 a30 a20 a10 d00"}};

    for (const auto& [forms, order, slots] : examples)
        for (const char diag : {'N', 'U', 'Q'})
            for (const bool reciprocal : {true, false}) {
                Stored a('N', order, order, {.gap = 1});
                a.fill(random_reals);
                std::vector<double> expected;
                std::istringstream words(slots);
                for (std::string slot; words >> slot;) {
                    const double entry = a(slot[1] - '0', slot[2] - '0');
                    if (slot[0] == 'a' || diag == 'N')
                        expected.push_back(slot[0] == 'd' && reciprocal ? 1 / entry : entry);
                }
                for (const char* form : forms) {
                    const Guarded<double> packed(expected.size(), NOT_A_NUMBER);
                    (reciprocal ? vorn_blas_avx2_dtrsm_pack_recip : vorn_blas_avx2_dtrsm_pack_diag)(
                        form, form + 1, form + 2, &diag, &order, a.data(), &a.ld, packed.data());
                    EXPECT_EQ(std::vector(packed.begin(), packed.end()), expected) << form << diag;
                }
            }
}

enum Diagonal { unit, recip, divide };

const struct Family {
    char side;
    bool forward;
    SolveStrips* strips[3][2]; // by the diagonal; of 8 and of 4
} FAMILIES[] = {
    {'L',
     true,
     {{vorn_blas_avx2_dtrsm_solve_left_fwd_unit_8, vorn_blas_avx2_dtrsm_solve_left_fwd_unit_4},
      {vorn_blas_avx2_dtrsm_solve_left_fwd_recip_8, vorn_blas_avx2_dtrsm_solve_left_fwd_recip_4},
      {vorn_blas_avx2_dtrsm_solve_left_fwd_div_8, vorn_blas_avx2_dtrsm_solve_left_fwd_div_4}}},
    {'L',
     false,
     {{vorn_blas_avx2_dtrsm_solve_left_bwd_unit_8, vorn_blas_avx2_dtrsm_solve_left_bwd_unit_4},
      {vorn_blas_avx2_dtrsm_solve_left_bwd_recip_8, vorn_blas_avx2_dtrsm_solve_left_bwd_recip_4},
      {vorn_blas_avx2_dtrsm_solve_left_bwd_div_8, vorn_blas_avx2_dtrsm_solve_left_bwd_div_4}}},
    {'R',
     true,
     {{vorn_blas_avx2_dtrsm_solve_right_fwd_unit_8, vorn_blas_avx2_dtrsm_solve_right_fwd_unit_4},
      {vorn_blas_avx2_dtrsm_solve_right_fwd_recip_8, vorn_blas_avx2_dtrsm_solve_right_fwd_recip_4},
      {vorn_blas_avx2_dtrsm_solve_right_fwd_div_8, vorn_blas_avx2_dtrsm_solve_right_fwd_div_4}}},
    {'R',
     false,
     {{vorn_blas_avx2_dtrsm_solve_right_bwd_unit_8, vorn_blas_avx2_dtrsm_solve_right_bwd_unit_4},
      {vorn_blas_avx2_dtrsm_solve_right_bwd_recip_8, vorn_blas_avx2_dtrsm_solve_right_bwd_recip_4},
      {vorn_blas_avx2_dtrsm_solve_right_bwd_div_8, vorn_blas_avx2_dtrsm_solve_right_bwd_div_4}}},
};

// One fused chain for each unknown, over those that were solved before it.
Stored by_chains(const Operation& operation, bool forward, Diagonal diagonal) {
    const bool left = operation.task.is_left();
    const Stored& a = operation.a;
    const i64 order = a.rows;
    const auto index = [&](i64 position) { return forward ? position : order - 1 - position; };
    Stored x = operation.b;
    for (i64 line = 0; line < (left ? x.cols : x.rows); ++line)
        for (i64 p = 0; p < order; ++p) {
            const i64 i = index(p);
            double sum = left ? x(i, line) : x(line, i);
            for (i64 q = 0; q < p; ++q)
                sum = left ? std::fma(-a(i, index(q)), x(index(q), line), sum)
                           : std::fma(-a(index(q), i), x(line, index(q)), sum);
            if (diagonal != unit)
                sum = diagonal == recip ? sum * (1 / a(i, i)) : sum / a(i, i);
            left ? x.set(i, line, sum) : x.set(line, i, sum);
        }
    return x;
}

TEST_F(Solver, EachUnknownIsOneFusedChain) {
    for (const auto& [side, forward, strips] : FAMILIES)
        for (const Diagonal diagonal : {unit, recip, divide})
            for (const i64 width : {8, 4})
                for (const i64 order : {1, 3, 4, 7, 12, 13}) {
                    const bool left = side == 'L';
                    if (left && order % 4 != 0)
                        continue;
                    const i64 count = 2 * width;
                    const Task task{.op = Params::dtrsm,
                                    .side = side,
                                    .uplo = left == forward ? 'L' : 'U',
                                    .diag = diagonal == unit ? 'U' : 'N',
                                    .m = left ? order : count,
                                    .n = left ? count : order};
                    Operation operation(task);
                    refill(operation.a, random_reals);
                    refill(operation.b, random_reals);
                    const Stored expected = by_chains(operation, forward, diagonal);

                    const Guarded<double> packed(order * (order + (diagonal == unit ? -1 : 1)) / 2);
                    const Guarded<double> copy(width * order, NOT_A_NUMBER);
                    (diagonal == divide ? vorn_blas_avx2_dtrsm_pack_diag
                                        : vorn_blas_avx2_dtrsm_pack_recip)(
                        &task.side, &task.uplo, &task.transa, &task.diag, &order,
                        operation.a.data(), &operation.a.ld, packed.data());
                    strips[diagonal][width == 4](&order, &count, packed.data(), copy.data(),
                                                 operation.b.data(), &operation.b.ld);
                    EXPECT_TRUE(same_bits(operation.b, expected))
                        << task << ", diagonal " << diagonal;
                }
}

} // namespace
} // namespace vorn::test
