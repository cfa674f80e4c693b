#include "fixture.h"

namespace vorn::test {
namespace {

using namespace wide;

// -2 * A * B + beta * C on small integers, through a descriptor.
struct Operation {
    const WidePath& path;
    Stored a, b, c, expected;
    Params params;
    Matrix op_a = describe(a), op_b = describe(b), result = describe(c);
    Desc desc;

    Operation(const WidePath& path, const Blocking& blocking, const char* letters, i64 k,
              double beta)
        : path(path), a(letters[0], 5 * blocking.m_r - 1, k, {.gap = 1}),
          b(letters[1], k, 5 * blocking.n_r - 1, {.gap = 2}), c('N', a.rows, b.cols, {.gap = 3}),
          expected(beta == 0 ? c : c.fill(small_integers)), params{.transa = &a.letter,
                                                                   .transb = &b.letter,
                                                                   .alpha = -2,
                                                                   .beta = beta} {
        plain_product(params.alpha, a.fill(small_integers), b.fill(small_integers), beta, expected);
        path.init_desc(params, op_a, op_b, &result, blocking, desc);
    }

    // The library's plan for blocks of two strips and 16 steps.
    Plan small_plan() const {
        Plan plan;
        path.block_plan(op_a, op_b, desc.blocking, plan);
        plan.m_block = 2 * desc.blocking.m_r;
        plan.n_block = 2 * desc.blocking.n_r;
        plan.k_block = 16;
        return plan;
    }

    // For a driver that must do without.
    void forbid_fallback() {
        desc.fallback = [](const Params&, const Matrix&, const Matrix&, const Matrix*) {
            ADD_FAILURE() << "the fallback ran";
        };
    }

    testing::AssertionResult is_exact(Plan* plan) {
        EXPECT_EQ(desc.driver(params, op_a, op_b, &result, plan, desc), 0);
        return equal(c, expected);
    }
};

using WideCompute = OnWidePath;

TEST_P(WideCompute, EveryLoopOrderIsExactAndLeaksNothing) {
    const MemoryWatch watch;
    for (const int order : {4, 32, 128, 7})
        for (const char* letters : {"NT", "TN"})
            for (const double beta : {0.0, 0.5})
                for (const bool own_plan : {true, false}) {
                    Blocking blocking = path.blocking();
                    blocking.loop_order = order;
                    Operation operation(path, blocking, letters, 37, beta);
                    operation.forbid_fallback();
                    Plan plan = operation.small_plan();
                    EXPECT_TRUE(operation.is_exact(own_plan ? nullptr : &plan))
                        << "order " << order;
                    EXPECT_EQ(watch.outstanding(), 0);
                }
}

TEST_P(WideCompute, ACallersPanelsAreLargeEnoughAndStayItsOwn) {
    Operation operation(path, path.blocking(), "NN", 37, 1);
    operation.forbid_fallback();
    Plan plan = operation.small_plan();
    const Guarded<double> a(plan.m_block * plan.k_block, NOT_A_NUMBER),
        b(plan.n_block * plan.k_block, NOT_A_NUMBER);
    plan.buffer = plan.a_panel.data = a.data();
    plan.b_panel.data = b.data();
    plan.allocate = [](Plan&) { return 0; };
    plan.release = [](Plan&) { ADD_FAILURE() << "the caller's buffer was released"; };
    EXPECT_TRUE(operation.is_exact(&plan));
}

// For both panels the sized scheme obtains nothing, and doesn't touch `buffer`.
TEST_P(WideCompute, ABufferThatAPlanCameWithIsNeitherUsedNorReleased) {
    Blocking blocking = path.blocking();
    blocking.buffer_scheme = Blocking::sized_and_placed;
    Operation operation(path, blocking, "NN", 37, 0.5);
    Plan plan = operation.small_plan();
    double callers_buffer;
    plan.buffer = &callers_buffer;
    plan.release = [](Plan&) { ADD_FAILURE() << "the caller's buffer was released"; };
    EXPECT_TRUE(operation.is_exact(&plan));
}

TEST_P(WideCompute, WithoutABufferBetaIsAppliedOnce) {
    const MemoryWatch watch(refuse_all());
    EXPECT_TRUE(Operation(path, path.blocking(), "NT", 37, 0.5).is_exact(nullptr));
    EXPECT_EQ(watch.refused(), 1);
}

TEST_P(WideCompute, APrepackedAIsUsedIfTheBPanelIsDeepEnough) {
    Blocking blocking = path.blocking();
    blocking.copy_mode = Blocking::a_is_packed;
    for (const i64 k : {9, 16, 17, 400})
        for (const bool refused : {false, true}) {
            const MemoryWatch watch(refused ? refuse_all() : refuse_none());
            Operation operation(path, blocking, "TN", k, 0.5);
            Plan plan = operation.small_plan();
            plan.allocate(plan);
            const Guarded<double> packed(operation.a.rows * k);
            plan.a_panel.data = packed.data();
            operation.desc.slot2(operation.op_a, plan.a_panel, &operation.params.alpha, nullptr);
            if (k <= plan.k_block && !refused)
                operation.forbid_fallback();
            EXPECT_TRUE(operation.is_exact(&plan)) << "k " << k;
            plan.release(plan);
            EXPECT_EQ(watch.outstanding(), 0);
        }
}

TEST_P(WideCompute, AnUnknownOperationRunsAsAProductWithoutAName) {
    Operation operation(path, path.blocking(), "TT", 5, 0.5);
    EXPECT_STREQ(operation.desc.name, "DGEMM");
    operation.params.op = 4;
    path.init_desc(operation.params, operation.op_a, operation.op_b, &operation.result,
                   path.blocking(), operation.desc = {});
    EXPECT_EQ(operation.desc.name, nullptr);
    EXPECT_TRUE(operation.is_exact(nullptr));
}

TEST(WideBlocking, IsFinishedForItsMode) {
    struct Case {
        int path, copy_mode;
        std::array<i64, 6> finished; // variant, mode, m_r, n_r, and these two rounded up
    };
    const Case cases[] = {{7, 0, {2, 2, 24, 8, 24, 8}}, {7, 16, {4, 16, 8, 6, 8, 8}},
                          {6, 4, {2, 4, 8, 28, 8, 32}}, {6, 16, {4, 16, 24, 8, 24, 8}},
                          {5, 0, {2, 2, 12, 4, 16, 8}}, {5, 16, {4, 16, 8, 6, 8, 8}}};
    for (const auto& [path, copy_mode, finished] : cases) {
        Blocking b = wide_path(path).blocking();
        b.copy_mode = copy_mode;
        EXPECT_EQ(b.finish(&b), copy_mode != Blocking::unpacked);
        EXPECT_EQ(
            (std::array<i64, 6>{b.kernel_variant, b.copy_mode, b.m_r, b.n_r, b.m_r_up, b.n_r_up}),
            finished);
    }
}

INSTANTIATE_TEST_SUITE_P(Path, WideCompute, testing::ValuesIn(WIDE_PATHS), SetupName());

} // namespace
} // namespace vorn::test
