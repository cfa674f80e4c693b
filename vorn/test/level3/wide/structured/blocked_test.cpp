#include "../fixture.h"
#include "level3/wide/structured_copy.h"
#include "models/reciprocal.h"
#include "support/structured.h"

#include <xmmintrin.h>

namespace vorn::test {
namespace {

using namespace wide;

constexpr Params::Op RANK_UPDATES[] = {Params::dsyrk, Params::dsyr2k, Params::dgemmt};

// Read before a setup claims the instruction.
bool has_real_reciprocal() {
    static const bool has = processor().has(feature::ZEP_SET);
    return has;
}

// Panels of a test's own, for blocks of two strips and three strips' worth of steps.
struct SmallPlan {
    SmallPlan(Plan own, const Blocking& blocking, bool left)
        : plan(resized(own, blocking, left)), a(plan.m_block * plan.k_block, NOT_A_NUMBER),
          b(plan.n_block * plan.k_block, NOT_A_NUMBER) {
        plan.a_panel.data = a.data();
        plan.b_panel.data = b.data();
        plan.allocate = [](Plan& plan) { return plan.buffer = plan.b_panel.data, 0; };
        plan.release = [](Plan&) {};
    }

    static Plan resized(Plan plan, const Blocking& blocking, bool left) {
        plan.m_block = 2 * blocking.m_r;
        plan.n_block = 2 * blocking.n_r;
        plan.k_block = 3 * (left ? blocking.m_r : blocking.n_r);
        return plan;
    }

    Plan plan;
    Guarded<double> a, b;
};

// One call through a descriptor.
struct Driven : Records {
    Driven(const WidePath& path, const Records& records, std::int32_t copy_mode = 0)
        : Records(records), path(path) {
        path.init_blocking(desc.blocking);
        desc.blocking.copy_mode = copy_mode;
        path.init_desc(params, a, b, c_or_null(), desc.blocking, desc);
        if (path.setup.path == 6 && params.op == Params::dtrsm && params.diag_code != 0)
            stand_in_for_the_reciprocal();
    }

    void stand_in_for_the_reciprocal() {
        const bool left = params.side_code == 0;
        EXPECT_EQ(desc.aux1, left ? vorn_blas_avx512_zep_dtrsm_diag_recip_a
                                  : vorn_blas_avx512_zep_dtrsm_diag_recip_b);
        if (!has_real_reciprocal())
            desc.aux1 = left ? rewrite_diagonal<Path6::m_r, model_negative_reciprocal>
                             : rewrite_diagonal<Path6::n_r, model_negative_reciprocal>;
    }

    Driven& without_fallback() {
        desc.fallback = [](const Params&, const Matrix&, const Matrix&, const Matrix*) {
            ADD_FAILURE() << "the fallback ran";
        };
        return *this;
    }

    Plan own_plan() const {
        Plan plan;
        path.block_plan(a, b, desc.blocking, plan);
        return plan;
    }
    SmallPlan small_plan() const { return {own_plan(), desc.blocking, params.side_code == 0}; }

    // False if a rank update went to the fallback.
    bool run(Plan* plan) {
        const std::int32_t status = desc.aux4 ? desc.aux4(params, a, b, c, &offset, plan, desc)
                                              : desc.driver(params, a, b, c_or_null(), plan, desc);
        if (status == 0)
            return true;
        EXPECT_EQ(status, 2);
        desc.fallback(params, a, b, &c);
        return false;
    }

    const WidePath& path;
    Desc desc;
};

// The ways to make a call.
using Way = std::function<bool(Driven&)>;

bool with_null_plan(Driven& call) {
    return call.without_fallback().run(nullptr);
}

bool with_small_plan(Driven& call) {
    SmallPlan small = call.small_plan();
    return call.without_fallback().run(&small.plan);
}

struct Variation {
    const char* name;
    const WidePath& path;
    Variables variables;

    friend void PrintTo(const Variation& variation, std::ostream* out) { *out << variation.name; }
};

const Variation VARIATIONS[] = {{"avx512", wide_path(7), {}},
                                {"avx512_zep", wide_path(6), {}},
                                {"avx2", wide_path(5), {}},
                                {"avx2_strict", wide_path(5), {{"VORN_REPRO", "AVX2,STRICT"}}}};

class Blocked : public testing::TestWithParam<Variation> {
protected:
    void SetUp() override {
        has_real_reciprocal();
        force(path.setup, GetParam().variables);
    }

    testing::AssertionResult is_exact(const Operation& operation, const Way& way,
                                      std::int32_t copy_mode = 0) const {
        Driven call(path, operation.records(), copy_mode);
        if (way(call) && operation.task.op == Params::dsyr2k) {
            Driven second(path, operation.records_of_second_product(), copy_mode);
            EXPECT_TRUE(way(second));
        }
        return operation.is_exact();
    }

    void check_all_letters(const Task& shape, const Way& way, std::int32_t copy_mode = 0) const {
        for (const Task& task : with_all_letters(shape))
            ASSERT_TRUE(is_exact(Operation(task), way, copy_mode)) << ", copy mode " << copy_mode;
    }

    void check_all_scalars(Task shape) const {
        for (const double alpha : {1, -2, 0})
            for (const double beta : {0, 1, 3})
                if (beta == 0 || !shape.is_triangular()) {
                    shape.alpha = alpha, shape.beta = beta;
                    check_all_letters(shape, with_small_plan);
                }
    }

    // Several blocks of the small plan in every direction.
    Task several_blocks(Params::Op op) const {
        return {.op = op, .m = 4 * m_r - 1, .n = 4 * n_r - 1, .k = 4 * n_r, .alpha = -2, .beta = 3};
    }

    const WidePath& path = GetParam().path;
    const i64 m_r = path.blocking().m_r, n_r = path.blocking().n_r;
};

TEST_P(Blocked, ADescriptorNamesItsOperation) {
    std::string names;
    for (const Params::Op op : STRUCTURED_OPS)
        names += Driven(path, Operation({.op = op}).records()).desc.name + std::string(" ");
    EXPECT_EQ(names, "DSYMM DSYRK DSYR2K DTRMM DTRSM DGEMMT ");
}

TEST_P(Blocked, OperationsWithAStructuredAAreExactInSmallBlocks) {
    for (const Params::Op op : {Params::dsymm, Params::dtrmm, Params::dtrsm})
        for (const i64 n : {8 * n_r - 1, i64(3)})
            check_all_scalars({.op = op, .m = 8 * m_r - 1, .n = n});
}

TEST_P(Blocked, RankUpdatesAreExactInSmallBlocks) {
    for (const Params::Op op : RANK_UPDATES)
        for (const i64 first_row : {0, 5})
            check_all_scalars({.op = op, .m = 8 * m_r - 1, .k = 7 * n_r, .first_row = first_row});
}

TEST_P(Blocked, AllAreExactUnderTheirOwnPlanAndLeakNothing) {
    const MemoryWatch watch;
    for (const Params::Op op : STRUCTURED_OPS)
        for (const i64 other : {5, 200})
            for (Task task : with_all_letters({.op = op,
                             .m = 401,
                             .n = other,
                             .k = other,
                             .alpha = -2,
                             .beta = other == 5 ? 3.0 : 0.0})) {
                if (!task.is_left())
                    std::swap(task.m, task.n);
                ASSERT_TRUE(is_exact(Operation(task), with_null_plan));
                ASSERT_EQ(watch.outstanding(), 0);
            }
}

TEST_P(Blocked, CopyModesWithoutKernelsPackBothOperands) {
    for (const Params::Op op : STRUCTURED_OPS) {
        const Task task = several_blocks(op);
        check_all_letters(task, with_null_plan, Blocking::unpacked);
        if (!task.is_rank_update())
            check_all_letters(task, with_null_plan, Blocking::a_is_packed);
    }
}

TEST_P(Blocked, APrepackedAIsUsedIfTheBPanelIsDeepEnough) {
    for (const Params::Op op : RANK_UPDATES)
        for (const i64 too_many : {0, 1})
            for (const double beta : {0, 3}) {
                const auto prepacked = [&](Driven& call) {
                    SmallPlan small = call.small_plan();
                    small.plan.allocate(small.plan);
                    const Guarded<double> packed(call.a.rows * call.a.cols);
                    small.plan.a_panel.data = packed.data();
                    call.desc.slot2(call.a, small.plan.a_panel, &call.params.alpha, nullptr);
                    const bool done = call.run(&small.plan);
                    EXPECT_EQ(done, !too_many);
                    return done;
                };
                Task task = several_blocks(op);
                task.k = 3 * n_r + too_many, task.beta = beta;
                check_all_letters(task, prepacked, Blocking::a_is_packed);
            }
}

TEST_P(Blocked, WithoutABufferAlphaAndBetaAreAppliedOnce) {
    for (const Params::Op op : STRUCTURED_OPS)
        for (const double beta : {0, 3})
            check_all_letters({.op = op, .m = 19, .n = 11, .k = 7, .alpha = -2, .beta = beta},
                              [](Driven& call) {
                                  Plan plan = call.own_plan();
                                  plan.allocate = [](Plan&) { return 0; };
                                  return call.run(&plan);
                              });
}

TEST_P(Blocked, TheFallbackAddsTheSecondProductOfADsyr2kAlone) {
    for (const Task& task : with_all_letters(several_blocks(Params::dsyr2k))) {
        const Operation operation(task);
        Driven first(path, operation.records()),
            second(path, operation.records_of_second_product());
        ASSERT_TRUE(with_null_plan(first));
        const MemoryWatch watch(refuse_all());
        ASSERT_EQ(second.desc.aux4(second.params, second.a, second.b, second.c, &second.offset,
                                   nullptr, second.desc),
                  NO_BUFFER);

        Records rest = operation.records();
        rest.params.op = Params::dsyr2k_second;
        rest.params.beta = 1;
        second.desc.fallback(rest.params, rest.a, rest.b, &rest.c);
        ASSERT_TRUE(operation.is_exact());
    }
}

TEST_P(Blocked, ACallersPlanWithTheLibrarysBufferLeaksNothing) {
    const MemoryWatch watch;
    for (const Params::Op op : STRUCTURED_OPS)
        for (const double alpha : {-2, 0}) {
            Task task = several_blocks(op);
            task.alpha = alpha;
            EXPECT_TRUE(is_exact(Operation(task), [](Driven& call) {
                Plan plan = SmallPlan::resized(call.own_plan(), call.desc.blocking, true);
                return call.without_fallback().run(&plan);
            }));
            EXPECT_EQ(watch.outstanding(), 0) << task;
        }
}

TEST_P(Blocked, EmptyOperandsLeaveOnlyBetaToApply) {
    for (const Params::Op op : STRUCTURED_OPS)
        for (const auto& [m, n] : {std::pair{0, 5}, {5, 0}})
            for (const double beta : {0, 3})
                check_all_letters({.op = op, .m = m, .n = n, .k = n, .alpha = -2, .beta = beta},
                                  with_null_plan);
}

TEST_P(Blocked, DtrmmCutsItsTriangleIntoWholeStripsAndFinerForANarrowB) {
    struct Case {
        int path;
        char side;
        i64 other, k_block;
    };
    const Case cases[] = {{7, 'L', 1, 24},    {7, 'L', 191, 192}, {7, 'L', 192, 216},
                          {7, 'R', 1, 208},   {6, 'L', 1, 8},     {6, 'L', 111, 112},
                          {6, 'L', 112, 208}, {6, 'R', 1, 224},   {5, 'L', 1, 12},
                          {5, 'L', 180, 180}, {5, 'L', 200, 192}, {5, 'R', 1, 192}};
    for (const auto& [number, side, other, k_block] : cases) {
        if (number != path.setup.path)
            continue;
        const Operation operation({.op = Params::dtrmm,
                                   .side = side,
                                   .m = side == 'L' ? 401 : other,
                                   .n = side == 'L' ? other : 401});
        Driven call(path, operation.records());
        static i64 deepest;
        deepest = 0;
        call.desc.aux1 = [](const Matrix& panel, i64) { deepest = std::max(deepest, panel.rows); };
        call.run(nullptr);
        EXPECT_EQ(deepest, k_block) << operation.task;
    }
}

TEST_P(Blocked, ASubnormalDiagonalEntryIsDividedBy) {
    for (Task task : with_all_letters({.op = Params::dtrsm, .m = 303, .n = 15, .alpha = -2})) {
        if (task.is_unit())
            continue;
        if (!task.is_left())
            std::swap(task.m, task.n);
        Operation operation(task);
        operation.scale_equation(200, 0x1p-1060);
        EXPECT_TRUE(is_exact(operation, with_null_plan));
    }
}

TEST_P(Blocked, AHugeDiagonalIsNotFlushedToZero) {
    constexpr double huge = 1.7e308;
    for (const Task& task : with_all_letters({.op = Params::dtrsm, .m = 8, .n = 8})) {
        if (task.is_unit())
            continue;
        Operation operation(task);
        operation.a.fill([] { return 0.0; });
        for (i64 i = 0; i < task.m; ++i)
            operation.a.set(i, i, huge);
        operation.b.fill([] { return huge; });

        _MM_SET_FLUSH_ZERO_MODE(_MM_FLUSH_ZERO_ON);
        Driven(path, operation.records()).without_fallback().run(nullptr);
        _MM_SET_FLUSH_ZERO_MODE(_MM_FLUSH_ZERO_OFF);
        EXPECT_TRUE(equal(operation.b, Stored('N', 8, 8).fill([] { return 1.0; }))) << task;
    }
}

// Small integers can't tell a strict kernel from its twin. Here the right-hand sides, or the rows
// of C, go through together and one by one.
TEST(BlockedUnderStrict, BitsOnPath5DontDependOnTheShapeOfTheCall) {
    VORN_FORCE(setup::AVX2, {{"VORN_REPRO", "AVX2,STRICT"}});
    // DTRMM's own plan would choose its k block by the width of B.
    const auto run = [](const Records& records) {
        Driven call(wide_path(5), records);
        with_small_plan(call);
    };
    for (const Params::Op op : {Params::dtrmm, Params::dtrsm, Params::dgemmt})
        for (const Task& task : with_all_letters({.op = op, .m = 31, .n = 31, .k = 31})) {
            Operation operation(task);
            operation.a.fill(random_reals);
            operation.b.fill(random_reals);
            const Stored together = operation.result();
            Records whole = operation.records();
            (task.is_triangular() ? whole.b : whole.c).data = together.data();
            run(whole);

            const Range all{0, task.m};
            for (i64 i = 0; i < task.m; ++i) {
                Records one = operation.records();
                if (task.is_triangular()) {
                    one.b = task.is_left() ? part(one.b, all, {i, 1}) : part(one.b, {i, 1}, all);
                } else {
                    one.a = part(one.a, {i, 1}, all);
                    one.c = part(one.c, {i, 1}, all);
                    one.offset = i;
                }
                run(one);
            }
            ASSERT_TRUE(same_bits(operation.result(), together)) << task;
        }
}

INSTANTIATE_TEST_SUITE_P(Path, Blocked, testing::ValuesIn(VARIATIONS), SetupName());

} // namespace
} // namespace vorn::test
