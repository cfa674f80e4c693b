// Path 5's recursive solve, called directly, and the scan that leads to it.
#include "level3/wide/dtrsm_recursive.h"

#include "level3/wide/extreme_diagonal.h"
#include "support/process.h"
#include "support/structured.h"

#include <cmath>
#include <tuple>

namespace vorn::test {
namespace {

TEST(ExtremeDiagonal, IsOneWhoseReciprocalWouldBeLost) {
    const std::pair<double, bool> entries[] = {{0, false},
                                               {0x1p-1074, true},
                                               {std::nextafter(0x1p-1022, 0), true},
                                               {0x1p-1022, false},
                                               {0x1p1022, false},
                                               {std::nextafter(0x1p1022, HUGE_VAL), true},
                                               {std::numeric_limits<double>::max(), true},
                                               {HUGE_VAL, false},
                                               {NOT_A_NUMBER, false}};
    for (const auto& [entry, extreme] : entries)
        for (const double sign : {1, -1}) {
            const double beside = 0x1p-1074;
            const double a[] = {1, beside, beside, beside, sign * entry};
            EXPECT_EQ(wide::has_extreme_diagonal(a, 2, 3), extreme) << sign * entry;
        }
}

class Recursion : public testing::Test {
protected:
    void SetUp() override { force(setup::AVX2); }

    // The eight forms.
    static std::vector<Task> solves(i64 order, char diag, double alpha, i64 sides = 15) {
        std::vector<Task> tasks = with_all_letters({.op = Params::dtrsm, .alpha = alpha});
        std::erase_if(tasks, [](const Task& task) { return task.is_unit(); });
        for (Task& task : tasks) {
            task.diag = diag;
            task.m = task.is_left() ? order : sides;
            task.n = task.is_left() ? sides : order;
        }
        return tasks;
    }

    static testing::AssertionResult driver_solves(Operation&& operation) {
        const Task& task = operation.task;
        vorn_blas_avx2_dtrsm_recursive_driver(&task.side, &task.uplo, &task.transa, &task.diag,
                                              &task.m, &task.n, &task.alpha, operation.a.data(),
                                              &operation.a.ld, operation.b.data(), &operation.b.ld);
        return operation.is_exact();
    }
};

TEST_F(Recursion, SolvesEveryForm) {
    const MemoryWatch watch;
    for (const char diag : {'N', 'U', 'Q'})
        for (const Task& task : solves(303, diag, -2))
            EXPECT_TRUE(driver_solves(Operation(task)));
    EXPECT_EQ(watch.outstanding(), 0);
}

// One block at its largest, the right side's two levels, two chunks, and too little for a strip.
TEST_F(Recursion, SolvesEveryShape) {
    const MemoryWatch watch;
    for (const auto& [order, sides] :
         {std::pair{255, 15}, {600, 15}, {9, 525}, {3, 15}, {9, 3}, {0, 3}})
        for (Task task : solves(order, 'n', 1, sides)) {
            task.transa = task.transa == 'T' ? 'C' : 'n';
            EXPECT_TRUE(driver_solves(Operation(task)));
        }
}

TEST_F(Recursion, DividesInTheBlockWithASubnormalEntry) {
    for (const Task& task : solves(303, 'N', -2)) {
        Operation operation(task);
        operation.scale_equation(150, 0x1p-1060);
        EXPECT_TRUE(driver_solves(std::move(operation)));
    }
}

// The buffer is sized for the last level's block: 256, 128 or 32.
TEST_F(Recursion, ChoosesItsBlocksBySideAndOrder) {
    const std::tuple<char, i64, std::size_t> cases[] = {{'L', 255, 4737408}, {'L', 512, 4409728},
                                                        {'R', 255, 4737408}, {'R', 256, 4409728},
                                                        {'R', 511, 4409728}, {'R', 512, 4243840}};
    for (const auto& [side, order, size] : cases) {
        const MemoryWatch watch;
        const Task task{.op = Params::dtrsm,
                        .side = side,
                        .m = side == 'L' ? order : 4,
                        .n = side == 'L' ? 4 : order};
        EXPECT_TRUE(driver_solves(Operation(task)));
        EXPECT_EQ(watch.sizes().at(0), size) << task;
    }
}

TEST_F(Recursion, NeedsNoBuffer) {
    const MemoryWatch watch(refuse_all());
    for (const double alpha : {0, -2})
        for (const Task& task : solves(47, 'N', alpha))
            EXPECT_TRUE(driver_solves(Operation(task)));
    EXPECT_EQ(watch.refused(), 8); // alpha 0 asks for none
}

TEST_F(Recursion, FollowsACallersTable) {
    vorn_dtrsm_context a_context;
    for (const Task& task : solves(47, 'N', 1))
        for (const i64 row_panel : {0, 1})
            for (vorn_dtrsm_context* context :
                 {&a_context, static_cast<vorn_dtrsm_context*>(nullptr)}) {
                const Guarded<double> triangle(8 * 9 / 2, NOT_A_NUMBER), copy(8 * 8, NOT_A_NUMBER);
                const bool left = task.is_left(), upper = task.is_upper();
                const bool notrans = task.transa == 'N', trans_t = !notrans;
                const vorn_dtrsm_block_table table[] = {
                    {left ? 20 : -1, 20, row_panel},
                    {8, 8, row_panel, triangle.data(), copy.data()}};
                const i64 last = 1;
                Operation operation(task);
                (left ? vorn_blas_avx2_dtrsm_recursive_left : vorn_blas_avx2_dtrsm_recursive_right)(
                    &upper, &notrans, &trans_t, &task.diag, &task.m, &task.n, &task.alpha,
                    operation.a.data(), &operation.a.ld, operation.b.data(), &operation.b.ld, 0,
                    &last, table, context);
                EXPECT_TRUE(operation.is_exact())
                    << ", row_panel " << row_panel << ", context " << context;
            }
}

} // namespace
} // namespace vorn::test
