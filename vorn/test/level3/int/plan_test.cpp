#include "level3/int/forms.h"
#include "level3/int/partition.h"
#include "level3/int/schedule.h"

#include <random>

using namespace vorn;
using namespace vorn::test;

namespace {

// A planner reads no element.
Operands operands_of(IntShape s, const std::int16_t& ao, float alpha = 1) {
    static const std::int16_t zero = 0;
    return describe(Product<S16S16>{"N", "N", "F", s.m, s.n, s.k, alpha, nullptr, s.m, &ao, nullptr,
                                    s.k, &zero, 1, nullptr, s.m, nullptr},
                    Params::threaded);
}

TEST(Planner, DecidesByShapeThreadsAndArguments) {
    const struct {
        const char* form;
        IntShape shape;
        int threads;
        const char* plan;
        int cores = 8;
        std::int16_t ao = 0;
        float alpha = 1;
    } cases[] = {
        {"avx512_bw_16", {4096, 8192, 9}, 64, "shared A 64"},
        {"avx512_bw_16", {4096, 4096, 9}, 64, "grid 4 x 16"},
        {"avx512_bw_16", {4096, 8192, 9}, 64, "columns 64", 8, 0, 2},
        {"avx512_bw_16", {999, 2000, 9}, 8, "grid 1 x 8"}, // 250 columns each
        {"avx512_bw_16", {800, 500, 9}, 8, "grid 2 x 4"},
        {"avx512_bw_16", {800, 500, 9}, 8, "shared A 8", 8, 256},
        {"avx512_bw_16", {800, 500, 9}, 8, "rows 8", 8, 256, 2},
        {"avx512_bw_16", {1024, 255, 9}, 8, "rows 8"}, // whole vectors of rows
        {"avx512_bw_16", {127, 20, 9}, 8, "columns 8", 8, 1, 2},
        {"avx512_bw_16", {127, 7, 9}, 8, "rows 8", 8, 1, 2},
        {"avx512_bw_16", {400, 20, 9}, 8, "grid 4 x 2"},
        {"avx_16", {1000, 500, 9}, 64, "shared A 64"},
        {"avx_16", {3072, 499, 9}, 16, "grid 4 x 4"},
        {"avx_16", {3072, 499, 9}, 4, "grid 2 x 2"},
        {"avx_16", {3072, 499, 9}, 7, "grid 1 x 7"},
        {"avx_16", {1280, 100, 9}, 8, "rows 8"},
        {"avx_16", {100, 1280, 9}, 8, "columns 8"},
        {"avx_16", {64, 20, 9}, 8, "rows 8", 8, 1, 2},
        {"avx_16", {63, 20, 9}, 8, "columns 8", 8, 1, 2},
        {"zep_16", {300, 300, 300}, 8, "rows 8", 8, 256},
        {"zep_16", {300, 300, 300}, 8, "rows 8", 8, 0, 2},
        {"zep_16", {6400, 6400, 100}, 2, "row blocks 2", 4},
        {"zep_16", {6400, 6400, 100}, 66, "ahead 64 depth 1", 66},
        {"zep_16", {6400, 6400, 100}, 64, "teams 4 x 16", 68},
        {"zep_16", {500, 336 * 16, 100}, 32, "teams 2 x 16", 64},
        {"zep_16", {3999, 500, 100}, 64, "teams 8 x 8", 64},
        {"zep_16", {4000, 500, 100}, 64, "teams 32 x 2", 64},
        {"zep_16", {1008, 300, 1008}, 8, "teams 4 x 2"},
        {"zep_16", {2048, 1920, 99999}, 512, "split 2 x 2 x 128", 64},
        {"zep_16", {64, 64, 1900}, 12, "split 3 x 1 x 4"},
    };
    for (const auto& x : cases) {
        machine = {&native_form(x.form), x.cores};
        EXPECT_EQ(summary(plan_for(operands_of(x.shape, x.ao, x.alpha), x.threads)), x.plan)
            << x.form << ", " << x.shape;
    }
}

using Counts = std::vector<i64>;

// The sizes of the parts of one side of C, which must follow each other without a gap.
Counts parts(Plan plan, i64 length, int count, bool of_rows) {
    plan.team.size = count;
    plan.grid_rows = of_rows ? count : 1;
    plan.grid_cols = of_rows ? 1 : count;
    IntDesc desc;
    desc.blocking.m_r = desc.blocking.n_r = 16;
    Counts counts;
    i64 next = 0;
    for (int number = 0; number < count; ++number) {
        auto [params, a, b, c] = operands_of({of_rows ? length : 1, of_rows ? 1 : length, 1}, 0);
        Plan own = plan;
        own.team.number = number;
        cut_to_share(a, b, c, own, desc);
        counts.push_back(c.rows * c.cols);
        EXPECT_EQ(a.rows * b.cols, counts.back());
        EXPECT_EQ(reinterpret_cast<std::intptr_t>(c.data), counts.back() ? 4 * next : 0);
        next += counts.back();
    }
    return counts;
}

TEST(Partition, CutsRowsAndColumns) {
    constexpr bool rows = true, columns = false;
    const struct {
        Plan::PartitionMode mode;
        Plan::PartitionKind kind;
        bool of_rows, dynamic;
        i64 length;
        Counts counts;
    } cases[] = {
        {Plan::by_rows, Plan::even, rows, true, 10, {3, 3, 3, 1}},
        {Plan::by_rows, Plan::even, rows, true, 10, {3, 3, 4}},
        {Plan::by_columns, Plan::even, columns, true, 10, {2, 2, 2, 2, 2, 0, 0, 0}},
        {Plan::by_rows, Plan::register_blocks, rows, true, 100, {36, 32, 32}},
        {Plan::by_columns, Plan::register_blocks, columns, true, 117, {32, 32, 37, 16}},
        {Plan::grid_down, Plan::even, rows, true, 13, {3, 3, 3, 4}},
        {Plan::grid_down, Plan::even, rows, false, 14, {4, 4, 3, 3}},
        {Plan::grid_down, Plan::even, rows, true, 14, {5, 5, 4, 0}},
        {Plan::grid_down, Plan::even, rows, true, 10, {3, 3, 3, 1}},
        {Plan::grid_down, Plan::even, columns, true, 14, {4, 4, 4, 2}},
        {Plan::grid_across, Plan::register_blocks, rows, true, 70, {32, 16, 16, 6}},
        {Plan::grid_across, Plan::register_blocks, columns, true, 18, {16, 2, 0, 0}},
        {Plan::grid_across, Plan::register_blocks, columns, false, 18, {5, 5, 4, 4}},
        {Plan::grid_across, Plan::register_blocks, rows, false, 3, {1, 1, 1, 0}},
    };
    for (const auto& x : cases) {
        Plan plan;
        plan.dynamic = x.dynamic;
        plan.partition_mode = x.mode;
        plan.partition_kind = x.kind;
        EXPECT_EQ(parts(plan, x.length, int(x.counts.size()), x.of_rows), x.counts);
    }
}

// Groups take and finish their tasks in an order that a real run would rarely show.
TEST(Schedule, NeverHandsOutATaskBeforeItsTime) {
    using Task = vorn_gemm_lookahead_task;
    std::minstd_rand random;
    for (const int groups : {1, 3, 9})
        for (const i64 n_blocks : {1, 2, 7}) {
            constexpr i64 RUNS = 2 * 3; // of m blocks and k blocks
            Work blocks;
            blocks.mb = blocks.nb = blocks.kb = 1;
            Counts current(groups), pieces_done(RUNS), tiles_done(RUNS), depth_done(2 * n_blocks);
            vorn_gemm_lookahead_sched schedule(2, n_blocks, 3, blocks, current);
            pieces_done[0] = std::max(groups, 8);

            std::vector<Task> running(groups);
            for (int step = 0; step < 5000; ++step) {
                const int group = random() % groups;
                Task& task = running[group];
                const bool was_busy = task.index >= Task::copy_a;
                if (!was_busy)
                    task = schedule.take(group);
                if (task.index < Task::copy_a)
                    continue;
                const i64 run = task.rows.first * 3 + task.depth.first;
                i64& depth = depth_done[task.rows.first * n_blocks + task.cols.first];
                ASSERT_EQ(task.a_buffer, run % 2);
                if (task.index == Task::copy_a)
                    ASSERT_TRUE(run < 2 || tiles_done[run - 2] == n_blocks);
                else
                    ASSERT_TRUE(pieces_done[run] == pieces_done[0] && depth == task.depth.first);
                if (was_busy) {
                    task.index == Task::copy_a ? ++pieces_done[run] : (++depth, ++tiles_done[run]);
                    schedule.finish(group);
                    task = {};
                }
            }
            EXPECT_EQ(tiles_done, Counts(RUNS, n_blocks));
            EXPECT_EQ(schedule.take(0).index, Task::none);
        }
}

} // namespace
