#include "fixture.h"

#include <cstring>

namespace vorn::test {
namespace {

using wide::Plan;

constexpr i64 KIB = 1 << 10, MIB = 1 << 20;

enum Form { gemm = -1, left, right };

Plan plan_for(const WidePath& path, Form form, i64 m, i64 n, i64 k, int scheme = 0) {
    const Matrix a{.rows = m, .cols = k}, b{.rows = k, .cols = n};
    Blocking blocking = path.blocking();
    blocking.buffer_scheme = scheme;
    Plan plan;
    if (form == gemm) {
        path.block_plan(a, b, blocking, plan);
    } else {
        const i64 depth = path.block_plan_trsm(form, a, b, blocking, plan);
        EXPECT_EQ(depth, plan.k_block);
    }
    return plan;
}

TEST(WidePlan, HasEachPathsBlocks) {
    using Sizes = std::array<i64, 3>; // m, n, k
    struct Case {
        int path;
        Form form;
        Sizes product, blocks;
    };
    const Case cases[] = {
        {6, gemm, {3, 1000, 1}, {8, 28, 128}},
        {6, gemm, {10000, 1000, 100}, {4992, 112, 128}},
        {6, gemm, {9, 29, 336}, {16, 56, 336}},
        {6, gemm, {8, 1, 337}, {8, 28, 169}},
        {6, gemm, {8, 1, 401}, {8, 28, 201}},
        {6, gemm, {8, 1, 671}, {8, 28, 336}},
        {6, gemm, {8, 1, 1000}, {8, 28, 336}},
        {6, left, {8, 1, 337}, {8, 28, 168}},
        {6, right, {8, 1, 337}, {8, 28, 168}},
        {6, left, {8, 1, 401}, {8, 28, 200}},
        {6, right, {8, 1, 401}, {8, 28, 224}},
        {6, right, {8, 1, 100}, {8, 28, 140}},
        {6, left, {8, 1000, 40}, {8, 140, 128}},
        {7, gemm, {3, 1000, 47}, {24, 24, 128}},
        {7, gemm, {10000, 1000, 48}, {4992, 192, 128}},
        {7, gemm, {24, 8, 337}, {24, 8, 337}},
        {7, gemm, {24, 8, 401}, {24, 8, 201}},
        {7, gemm, {24, 8, 1000}, {24, 8, 384}},
        {7, left, {24, 8, 100}, {24, 8, 144}},
        {7, left, {24, 8, 500}, {24, 8, 264}},
        {7, right, {24, 8, 500}, {24, 8, 256}},
        {5, gemm, {7, 50, 20}, {12, 24, 128}},
        {5, gemm, {6000, 1000, 256}, {5004, 192, 256}},
        {5, gemm, {12, 4, 300}, {12, 4, 150}},
        {5, gemm, {12, 4, 1000}, {12, 4, 192}},
        {5, right, {12, 300, 300}, {12, 192, 152}},
        {5, left, {100, 4, 100}, {108, 4, 132}},
    };
    for (const Case& row : cases) {
        const auto [m, n, k] = row.product;
        const Plan plan = plan_for(wide_path(row.path), row.form, m, n, k);
        EXPECT_EQ((Sizes{plan.m_block, plan.n_block, plan.k_block}), row.blocks)
            << "row " << &row - cases;
    }
}

TEST(WidePlan, TheLargestBuffersHaveTheirSizes) {
    const MemoryWatch watch(refuse_all());
    for (const int path : {6, 7}) {
        Plan plan = plan_for(wide_path(path), gemm, 10000, 10000, 10000);
        plan.allocate(plan);
    }
    EXPECT_EQ(watch.sizes(), (std::vector<std::size_t>{17'922'304, 20'130'176}));
}

i64 number(const void* address) {
    return reinterpret_cast<std::intptr_t>(address);
}

// A plan with blocks of 168 x 56 x 128 on every path, and three copies.
class WideBuffer : public testing::TestWithParam<WidePath> {
protected:
    static constexpr i64 a_bytes = 168 * 128 * 8, b_bytes = 56 * 128 * 8;
    const int path = GetParam().setup.path;
    const i64 a_offset = path == 6 ? 128 : 1664, b_offset = path == 6 ? 128 : 768;

    Plan plan_with(int scheme, int layout) const {
        Plan plan = plan_for(GetParam(), gemm, 168, 56, 100, scheme);
        plan.layout = layout;
        plan.copies = 3;
        return plan;
    }

    // `places` gives the addresses of A and B for that of the block; 0 for no panel.
    void expect(Plan plan, i64 size, const std::function<std::pair<i64, i64>(i64)>& places) const {
        SCOPED_TRACE(plan.layout);
        const MemoryWatch watch;
        EXPECT_EQ(plan.allocate(plan), 0);
        ASSERT_EQ(watch.sizes(), std::vector<std::size_t>{std::size_t(size)});
        EXPECT_EQ(watch.requests()[0].alignment, 128);
        EXPECT_EQ(plan.buffer, watch.requests()[0].block);
        const i64 block = number(plan.buffer), a = number(plan.a_panel.data),
                  b = number(plan.b_panel.data);
        EXPECT_EQ(std::pair(a, b), places(block));
        const i64 copies = plan.layout > Plan::both ? plan.copies : 1;
        EXPECT_LE(std::max(a + copies * a_bytes, b + copies * b_bytes), block + size);
        if (plan.attach && plan.layout < Plan::both) {
            ASSERT_EQ(plan.pack_header, plan.buffer);
            i64 w[21];
            std::memcpy(w, plan.buffer, sizeof w);
            EXPECT_EQ((std::array{w[0], w[1], w[2], w[3], w[10], w[11], w[20]}),
                      (std::array<i64, 7>{(a + b - block) / 8, 168, 56, 128, 0, -1,
                                          path == 5 ? 1 : 9 - path}));
        }
        plan.release(plan);
        EXPECT_EQ(plan.buffer, nullptr);
        EXPECT_EQ(watch.outstanding(), 0);
    }

    static void expect_no_request(Plan plan, int status) {
        const MemoryWatch watch;
        EXPECT_EQ(plan.allocate(plan), status) << plan.layout;
        EXPECT_TRUE(watch.requests().empty() && !plan.buffer) << plan.layout;
    }
};

TEST_P(WideBuffer, ThePlainSchemePlacesItsPanels) {
    expect(plan_with(0, 1), a_bytes + 4 * MIB + a_offset, [&](i64 p) {
        return std::pair{round_up(p, 2 * MIB) + a_offset, 0};
    });
    expect(plan_with(0, 2), b_bytes + 8 * KIB + b_offset, [&](i64 p) {
        return std::pair{0, round_up(p, 4 * KIB) + b_offset};
    });
    expect(plan_with(0, 3), a_bytes + b_bytes + 4 * MIB + 8 * KIB + a_offset + b_offset,
           [&](i64 p) {
               const i64 b = round_up(p, path == 6 ? 2 * MIB : 4 * KIB) + b_offset;
               return std::pair{round_up(b + b_bytes, path == 6 ? 4 * KIB : 2 * MIB) + a_offset, b};
           });
    expect(plan_with(0, 4), 3 * (b_bytes + 8 * KIB + b_offset) + 4 * MIB, [&](i64 p) {
        return std::pair{0, round_up(p, 2 * MIB)};
    });
    expect_no_request(plan_with(0, 5), 1);
    expect_no_request(plan_with(0, 0), 1);
}

TEST_P(WideBuffer, TheSizedSchemePlacesItsPanels) {
    expect(plan_with(2, 1), a_bytes + 6 * MIB + a_offset + 128, [&](i64 p) {
        return std::pair{round_up(p + 8 * KIB, 2 * MIB) + a_offset, 0};
    });
    expect(plan_with(2, 2), b_bytes + 6 * MIB + b_offset + 128, [&](i64 p) {
        return std::pair{0, round_up(p + 8 * KIB, 2 * MIB) + b_offset};
    });
    expect(plan_with(2, 4), 3 * (b_bytes + 8 * KIB + b_offset) + 4 * MIB + 128, [&](i64 p) {
        return std::pair{0, round_up(p, 2 * MIB)};
    });
    expect(plan_with(2, 5), 3 * (a_bytes + 8 * KIB + a_offset) + 4 * MIB + 128, [&](i64 p) {
        return std::pair{round_up(p, 2 * MIB), 0};
    });
    expect_no_request(plan_with(2, 3), 0);
    expect_no_request(plan_with(2, 6), 1);
}

TEST_P(WideBuffer, AttachRoundsACallersBlockUp) {
    Plan plan = plan_with(2, 1);
    const Guarded<char> block(plan.size(plan), 0, {128, 64});
    EXPECT_EQ(plan.attach(block.data(), plan), 0);
    EXPECT_EQ(plan.buffer, block.data() + 64);
    EXPECT_EQ(plan.a_panel.data,
              static_cast<double*>(plan.buffer) + plan.pack_header->panel_distance);
}

TEST_P(WideBuffer, ARefusedRequestAttachesNothing) {
    const MemoryWatch watch(refuse_all());
    for (const int scheme : {0, 2})
        for (const int layout : {1, 2, 3, 4}) {
            Plan plan = plan_with(scheme, layout);
            EXPECT_EQ(plan.allocate(plan), 0);
            EXPECT_FALSE(plan.buffer || plan.pack_header || plan.a_panel.data || plan.b_panel.data);
        }
}

INSTANTIATE_TEST_SUITE_P(Path, WideBuffer, testing::ValuesIn(WIDE_PATHS), SetupName());

} // namespace
} // namespace vorn::test
