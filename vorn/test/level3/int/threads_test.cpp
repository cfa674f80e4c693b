#include "level3/int/forms.h"
#include "level3/int/threaded.h"
#include "service/blocks.h"

#include <omp.h>

using namespace vorn;
using namespace vorn::test;

namespace {

template <class Types>
Plan expect_the_plain_product(Integers<Types>& x, int threads) {
    const auto expected = x.plain_product();
    const Plan plan = run_on_threads(describe(x.product, Params::threaded), threads);
    EXPECT_TRUE(x.c_is(expected)) << summary(plan);
    return plan;
}

using ThreadedProduct = OnForm;

TEST_P(ThreadedProduct, EqualsThePlainLoopForAllArguments) {
    with_types([]<class Types>(Types) {
        // Each team takes every third, in one go: it is slow to change a team's size.
        const std::vector<IntArguments> all = all_int_arguments();
        std::size_t first = 0;
        for (const int threads : {2, 3, 8})
            for (std::size_t i = first++; i < all.size(); i += 3) {
                Integers<Types> x({101, 115, 19}, all[i]);
                expect_the_plain_product(x, threads);
            }
    });
}

// Among them shares that are empty, and a last k block that is shorter.
TEST_P(ThreadedProduct, EqualsThePlainLoopForAnyShapeAndTeam) {
    with_types([]<class Types>(Types) {
        for (const int threads : {2, 3, 8})
            for (const IntShape shape :
                 {IntShape{701, 9, 33}, {9, 701, 33}, {5, 3, 1801}, {1, 1, 1}, {300, 200, 0}})
                for (const IntArguments& arguments : some_int_arguments()) {
                    Integers<Types> x(shape, arguments);
                    expect_the_plain_product(x, threads);
                }
    });
}

TEST_P(ThreadedProduct, IsRightWithATeamOfOne) {
    omp_set_max_active_levels(0);
    with_types([]<class Types>(Types) {
        for (const IntArguments& arguments : some_int_arguments()) {
            Integers<Types> x({101, 231, 67}, arguments);
            const MemoryWatch watch;
            EXPECT_EQ(summary(expect_the_plain_product(x, 8)), "rows 1");
        }
    });
}

INSTANTIATE_TEST_SUITE_P(All, ThreadedProduct, testing::ValuesIn(native_forms()), SetupName());

// One product for each way to share the work, and for each of its corners.
struct Road {
    const char* name;
    std::vector<const char*> forms;
    IntShape shape;
    int threads, cores;
    const char* plan;
    int requests = 0; // for memory; if given, each is refused once
    int ao = 0;
    i64 mb = 0;

    friend void PrintTo(const Road& road, std::ostream* out) { *out << road.name; }
};

// The model of the tiles stands for path 7 on any processor.
const std::vector PATH_7{"avx512_tiles_8", "avx512_bw_16"}, PATH_6{"zep_8", "zep_16"},
    PATH_3{"sse42_8", "sse42_16"};

const Road ROADS[] = {
    {"rows", PATH_7, {3000, 8, 20}, 3, 8, "rows 3", 3},
    {"columns", PATH_3, {8, 300, 20}, 3, 8, "columns 3", 3},
    {"grid", PATH_7, {1536, 512, 100}, 8, 8, "grid 4 x 2"},
    {"grid_with_idle_threads", PATH_7, {97, 13, 20}, 7, 8, "grid 2 x 3", 6},
    {"grid_of_path_3", PATH_3, {801, 83, 20}, 4, 8, "grid 2 x 2", 4},
    {"shared_a", PATH_7, {1000, 600, 400}, 8, 8, "shared A 8"},
    {"shared_a_with_sums", PATH_7, {150, 30, 3100}, 3, 8, "shared A 3", 4, 5},
    {"shared_a_in_two_passes", PATH_3, {8300, 5, 301}, 2, 8, "shared A 2", 3, 5},
    {"shared_a_on_path_6", PATH_6, {200, 300, 900}, 2, 8, "shared A 2", 3},
    {"row_blocks", PATH_6, {100, 50, 60}, 3, 8, "row blocks 3", 3},
    {"split", PATH_6, {64, 64, 4000}, 8, 8, "split 1 x 1 x 8", 9},
    {"split_with_cells", PATH_6, {61, 3, 700}, 6, 8, "split 3 x 1 x 2", 7},
    {"split_into_one_group", PATH_6, {20, 20, 300}, 4, 8, "split 4 x 1 x 1", 4},
    {"teams", PATH_6, {300, 300, 300}, 8, 8, "teams 4 x 2", 6},
    {"teams_with_a_short_k_block", PATH_6, {300, 250, 1001}, 4, 8, "teams 2 x 2"},
    {"teams_with_two_panels_of_b", PATH_6, {40, 300, 20}, 8, 8, "teams 3 x 2", 5},
    {"teams_with_unequal_passes", PATH_6, {39568, 112, 8}, 4, 8, "teams 2 x 2"},
    {"ahead", PATH_6, {512, 1100, 1400}, 8, 8, "ahead 8 depth 1"},
    {"ahead_in_one_group", {"zep_8"}, {513, 673, 673}, 5, 4, "ahead 4 depth 1", 5},
    {"ahead_with_half_blocks", {"zep_8"}, {1009, 451, 1401}, 8, 8, "ahead 8 depth 2"},
    {"ahead_over_several_blocks_of_rows",
     {"zep_16"},
     {600, 1500, 900},
     12,
     8,
     "ahead 12 depth 1",
     0,
     0,
     16},
};

class SharedWork : public testing::TestWithParam<Road> {};

TEST_P(SharedWork, FollowsItsPlanToTheRightProduct) {
    const Road& road = GetParam();
    for (const char* form : road.forms) {
        SCOPED_TRACE(form);
        use_form(native_form(form));
        if (IsSkipped())
            return;
        machine.cores = road.cores;
        machine.mb = road.mb;
        with_types([&]<class Types>(Types) {
            Integers<Types> x(road.shape, {'T', 'N', 'R', road.ao, -road.ao, 1, 1});
            EXPECT_EQ(summary(expect_the_plain_product(x, road.threads)), road.plan);

            Integers<Types> y(road.shape, {'N', 'T', 'C', road.ao, -road.ao, 1, 0});
            const auto run = [&] {
                run_on_threads(describe(y.product, Params::threaded), road.threads);
            };
            if (road.requests)
                EXPECT_EQ(refuse_each_request(y, run), road.requests);
            else
                expect_the_plain_product(y, road.threads);
        });
    }
}

INSTANTIATE_TEST_SUITE_P(All, SharedWork, testing::ValuesIn(ROADS), SetupName());

// In fast memory a buffer of A has one block of rows for each thread, elsewhere up to 20000 rows.
TEST(LookAhead, SizesItsBuffersByTheFastMemoryThatIsLeft) {
    start_afresh({{"VORN_FAST_MEMORY_LIMIT", "2"}}); // MiB: enough for a product of 556 rows
    vorn_serv_fast_mem_disabled();                   // reads the limit
    machine = {.form = &native_form("zep_8"), .mb = 16};
    for (const auto& [m, rows] : {std::pair{556, 4 * 16}, {557, 557}}) {
        const MemoryWatch watch;
        Integers<S8U8> x({m, 673, 673}, {.offsetc = 'C', .beta = 1});
        const Plan plan = expect_the_plain_product(x, 4);
        EXPECT_EQ(summary(plan), "ahead 4 depth 1");
        EXPECT_EQ(plan.lookahead_rows, 20000);
        EXPECT_EQ(watch.sizes().at(0), (2 * 344 + 4) * rows + 4202624u);
    }
}

// The library's own layer.

using DispatchedProduct = OnPath;

TEST_P(DispatchedProduct, EqualsThePlainLoop) {
    const auto check = []<class Types>(Types) {
        for (const IntArguments& arguments : some_int_arguments()) {
            Integers<Types> x({101, 115, 67}, arguments);
            const auto expected = x.plain_product();
            const auto [params, a, b, c] = describe(x.product, Params::threaded);
            gemm_omp_driver_v2<Dispatched<Types>>(params, a, b, c,
                                                  initial_plan(GetParam().path, 3, 3));
            EXPECT_TRUE(x.c_is(expected));
        }
    };
    check(S8U8());
    check(S16S16());
}

INSTANTIATE_TEST_SUITE_P(All, DispatchedProduct,
                         testing::Values(setup::AVX512_VNNI, setup::AVX512, setup::AVX2_VNNI,
                                         setup::AVX2, setup::AVX, setup::SSE42),
                         SetupName());

// Without memory no kernel runs. The grid asks for one panel for each of its rows and columns.
TEST(Path6, PlansForTheCoresOfTheNode) {
    VORN_FORCE(setup::ZEP_4VNNIW);
    set_cores(4, 2);
    const auto check = []<class Types>(Types) {
        const MemoryWatch watch(refuse_all());
        Integers<Types> x({300, 300, 9}, {.offsetc = 'R'});
        const auto expected = x.plain_product();
        const auto [params, a, b, c] = describe(x.product, Params::threaded);
        gemm_omp_driver_v2<Dispatched<Types>>(params, a, b, c, initial_plan(6, 8, 8));
        EXPECT_TRUE(x.c_is(expected));
        EXPECT_EQ(watch.refused(), 4 + 2);
    };
    check(S8U8());
    check(S16S16());
}

} // namespace
