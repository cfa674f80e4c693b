// The operations without a buffer, called as a driver calls its fallback.
#include "level3/wide/routines.h"
#include "small_model.h"
#include "support/process.h"
#include "support/routine.h"

#include <sys/mman.h>

#include <cctype>
#include <cmath>

namespace vorn::test {
namespace {

struct Fallback : Routine<wide::ComputeSmall> {
    int path;
};

const Fallback FALLBACKS[] = {
    {{"avx512", vorn_blas_avx512_l3_small, setup::HAS_AVX512}, 7},
    {{"avx512_zep", vorn_blas_avx512_zep_l3_small, setup::HAS_AVX512F}, 6},
    {{"avx2", vorn_blas_avx2_l3_small, setup::HAS_AVX2}, 5}};

class WithoutBuffer : public OnRoutine<Fallback> {
protected:
    void run(const Records& records) const {
        routine.call(records.params, records.a, records.b, records.c_or_null());
    }

    void expect_exact(const Task& task) const {
        Operation operation(task);
        run(operation.records());
        EXPECT_TRUE(operation.is_exact());
    }

    // Every operation and letter, with `next` in all places that are read.
    void compare_with_model(i64 m, i64 other, double (*next)()) const {
        for (const Params::Op op : STRUCTURED_OPS)
            for (const double beta : {0.0, 0.7})
                for (const Task& task : with_all_letters(
                         {.op = op, .m = m, .n = other, .k = other, .alpha = -1.3, .beta = beta})) {
                    if (task.is_triangular() && beta != 0)
                        continue;
                    Operation operation(task);
                    for (Stored* x : {&operation.a, &operation.b, &operation.c})
                        refill(*x, next);
                    const Stored expected = small_model(routine.path, operation);
                    run(operation.records());
                    ASSERT_TRUE(same_bits(operation.result(), expected)) << task;
                }
    }
};

TEST_P(WithoutBuffer, EqualsThePlainLoop) {
    for (const Params::Op op : STRUCTURED_OPS)
        for (const auto& [m, other] : {std::pair{37, 19}, {4, 35}, {0, 3}, {3, 0}})
            for (const double alpha : {1, -2, 0})
                for (const double beta : {0, 1, 3})
                    for (const Task& task : with_all_letters({.op = op,
                                            .m = m,
                                            .n = other,
                                            .k = other,
                                            .alpha = alpha,
                                            .beta = beta}))
                        expect_exact(task);
}

TEST_P(WithoutBuffer, RoundsInItsPathsOrder) {
    for (const i64 length : {1, 2, 3, 4, 5, 6, 17, 40, 71}) {
        compare_with_model(length, 7, random_reals);
        compare_with_model(7, length, random_reals);
    }
    // Whole blocks with every kind of rest, and twice the longest block.
    compare_with_model(3, 95, random_reals);
}

// Zeros show their signs, and a step that is skipped for one keeps an infinity out of the result.
TEST_P(WithoutBuffer, SkipsZerosOnlyWhereItsModelDoes) {
    const auto zeros_and_infinities = [] {
        const double x = random_reals();
        return std::abs(x) < 0.6 ? 0 * x : x > 0.9 ? HUGE_VAL : x;
    };
    for (const i64 m : {1, 2, 4, 6, 9})
        for (const i64 other : {1, 3, 9})
            compare_with_model(m, other, zeros_and_infinities);
}

TEST_P(WithoutBuffer, OnlyScalesWithoutAProduct) {
    for (const Params::Op op : {Params::dsyrk, Params::dsyr2k, Params::dgemmt})
        for (const double beta : {0, 1, 3})
            for (const Task& task :
                 with_all_letters({.op = op, .m = 9, .k = 0, .alpha = 1, .beta = beta})) {
                Operation operation(task);
                Records records = operation.records();
                records.params.alpha = HUGE_VAL;
                run(records);
                EXPECT_TRUE(operation.is_exact()) << task;
            }
}

TEST_P(WithoutBuffer, TakesSmallLettersAndCForT) {
    for (const Params::Op op : STRUCTURED_OPS)
        for (Task task :
             with_all_letters({.op = op, .m = 9, .n = 6, .k = 5, .alpha = -2, .beta = 3})) {
            for (char* letter : {&task.side, &task.uplo, &task.transa, &task.transb, &task.diag})
                *letter = *letter == 'T' ? 'C' : char(std::tolower(*letter));
            expect_exact(task);
        }
}

TEST_P(WithoutBuffer, GivesDsyr2kAsTwoProducts) {
    for (const Task& task :
         with_all_letters({.op = Params::dsyr2k, .m = 19, .k = 11, .alpha = -2, .beta = 3})) {
        Operation operation(task);
        Records records = operation.records();
        records.params.transb = nullptr;
        records.params.op = 12;
        run(records);
        records.params.op = 13;
        records.params.beta = 1;
        run(records);
        EXPECT_TRUE(operation.is_exact());
    }
}

TEST_P(WithoutBuffer, GathersARowThatSpansMoreThan32Bits) {
    constexpr i64 k = 8, ld = i64(1) << 27;
    constexpr std::size_t size = k * ld * sizeof(double);
    void* const pages = mmap(nullptr, size, PROT_READ | PROT_WRITE,
                             MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (pages == MAP_FAILED)
        GTEST_SKIP() << "no room for 8 GiB of addresses";
    Operation operation(
        {.op = Params::dgemmt, .transa = 'T', .transb = 'T', .m = 1, .k = k, .beta = 3});
    for (i64 p = 0; p < k; ++p)
        static_cast<double*>(pages)[p * ld] = operation.b(p, 0);
    Records records = operation.records();
    records.b.data = pages;
    records.b.ld = ld;
    run(records);
    munmap(pages, size);
    EXPECT_TRUE(operation.is_exact());
}

INSTANTIATE_TEST_SUITE_P(All, WithoutBuffer, testing::ValuesIn(FALLBACKS),
                         testing::PrintToStringParamName());

} // namespace
} // namespace vorn::test
