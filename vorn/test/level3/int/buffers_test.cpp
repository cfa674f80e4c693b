#include "level3/int/buffers.h"
#include "level3/int/dispatchers.h"
#include "level3/int/forms.h"

#include <cstring>
#include <utility>

using namespace vorn;
using namespace vorn::test;

namespace {

constexpr std::uintptr_t PAGE = 4096, LARGE_PAGE = 2 << 20;

std::uintptr_t number(const void* address) {
    return reinterpret_cast<std::uintptr_t>(address);
}

auto register_block(const Blocking& blocking) {
    return std::array{blocking.m_r, blocking.n_r, blocking.k_granule};
}

TEST(Blocks, FollowTheLimitsOfEachForm) {
    constexpr i64 MANY = 20000;
    const struct {
        const char* form;
        IntShape shape;
        std::array<i64, 3> blocks;
    } cases[] = {
        {"avx512_bw_8", {1000, 1000, 1000}, {1008, 384, 500}},
        {"avx512_bw_8", {MANY, MANY, MANY}, {9984, 384, 768}},
        {"avx512_bw_8", {1, MANY, 47}, {48, 24, 128}},
        {"avx512_bw_8", {49, 9, 384}, {96, 16, 384}},
        {"avx512_bw_8", {1, 1, 385}, {48, 8, 193}},
        {"avx512_vnni_8", {MANY, MANY, MANY}, {9984, 384, 1536}},
        {"avx512_vnni_16", {MANY, MANY, MANY}, {9984, 384, 768}},
        {"avx512_tiles_8", {1000, 1000, 1000}, {1024, 384, 512}},
        {"avx512_tiles_8", {MANY, MANY, MANY}, {9984, 384, 1536}},
        {"zep_8", {1000, 1000, 1000}, {1008, 224, 504}},
        {"zep_8", {MANY, MANY, MANY}, {9888, 224, 672}},
        {"zep_8", {1, 30, 673}, {16, 56, 344}},
        {"zep_8", {1, 30, 5}, {16, 28, 128}},
        {"zep_16", {1, 1, 864}, {16, 28, 864}},
        {"zep_16", {MANY, MANY, MANY}, {9888, 336, 864}},
        {"avx2_8", {MANY, MANY, MANY}, {9984, 384, 384}},
        {"avx2_8", {5, 3, 300}, {16, 4, 150}},
        {"avx2_vnni_8", {MANY, MANY, MANY}, {9984, 192, 768}},
        {"avx2_vnni_16", {5, MANY, 1000}, {24, 192, 384}},
        {"avx_8", {MANY, MANY, MANY}, {4096, 256, 256}},
        {"sse42_8", {17, 3, 300}, {32, 4, 150}},
        {"sse42_16", {MANY, MANY, 511}, {4096, 256, 256}},
    };
    for (const auto& x : cases) {
        const NativeForm& form = native_form(x.form);
        const Work work = form.work_for(x.shape, form.serial_blocking());
        EXPECT_EQ((std::array{work.mb, work.nb, work.kb}), x.blocks) << x.form << ", " << x.shape;
    }
}

TEST(Blocking, HasAnotherRegisterBlockForCopyMode16) {
    const std::pair<const char*, std::array<i64, 3>> cases[] = {
        {"avx512_tiles_8", {16, 6, 1}}, {"avx512_bw_16", {16, 6, 1}}, {"zep_8", {64, 8, 1}},
        {"zep_16", {32, 8, 1}},         {"avx2_vnni_8", {16, 6, 1}},  {"avx_8", {16, 2, 1}},
        {"sse42_16", {16, 2, 1}}};
    for (const auto& [name, block] : cases) {
        SCOPED_TRACE(name);
        const NativeForm& form = native_form(name);
        Plan plan;
        plan.work_mode = 5;
        plan.wide16_flag = 1;
        Blocking blocking;
        EXPECT_EQ(form.set_blocking(plan, blocking), form.path < 5);
        EXPECT_EQ(register_block(blocking), block);
        EXPECT_EQ(blocking.copy_mode, 16);
        EXPECT_EQ(blocking.kernel_variant, form.path < 5 ? 2 : 4);
        EXPECT_EQ(blocking.wide16_flag, 0);
        EXPECT_EQ(blocking.finish(&blocking), 1);
    }
}

TEST(Blocking, TakesTilesOnlyForBytes) {
    VORN_FORCE(setup::TILES);
    Blocking bytes, words;
    vorn_blas_gemm_s8u8s32_set_blocking({}, bytes);
    vorn_blas_gemm_s16s16s32_set_blocking({}, words);
    EXPECT_EQ(register_block(bytes), (std::array<i64, 3>{32, 32, 64}));
    EXPECT_EQ(register_block(words), (std::array<i64, 3>{48, 8, 1}));
    EXPECT_TRUE(bytes.tile_flag && !bytes.vnni_flag);
    EXPECT_TRUE(words.vnni_flag && !words.tile_flag);
}

// Whether the panels and their sums that the record has lie inside the block and apart.
testing::AssertionResult fit(const Work& work, const Request& request) {
    std::map<std::uintptr_t, i64> areas{{number(request.block) + request.size, 0}};
    for (const auto& [panel, lines] : {std::pair{work.a_panel, work.mb}, {work.b_panel, work.nb}}) {
        if (panel.data)
            areas[number(panel.data)] = work.copies * work.kb * lines * panel.elem_size;
        if (panel.sums)
            areas[number(panel.sums)] = work.copies * lines * 4;
    }
    std::uintptr_t free = number(request.block);
    for (const auto& [start, bytes] : areas)
        if (std::exchange(free, start + bytes) > start)
            return testing::AssertionFailure() << "no room in mode " << work.buffer_mode;
    if (free != number(request.block) + request.size)
        return testing::AssertionFailure() << "outside the block in mode " << work.buffer_mode;
    return testing::AssertionSuccess();
}

TEST(Panels, LieAtTheirDistancesFromThePages) {
    // For 1344 x 336 x 128. A boundary of 0 means that there is no such panel.
    constexpr i64 A = 1344 * (128 + 4), B = 336 * (128 + 4), WIDE_A = 1344 * (256 + 4),
                  WIDE_B = 336 * (256 + 4);
    const struct {
        const char* form;
        Work::Mode mode;
        i64 size;
        std::uintptr_t a_boundary, a_pad, b_boundary, b_pad;
    } cases[] = {
        {"avx512_bw_8", Work::both, A + B + 4221312, LARGE_PAGE, 1664, PAGE, 768},
        {"avx512_bw_8", Work::a_only, A + 4204160, LARGE_PAGE, 1664, 0, 0},
        {"avx2_16", Work::b_only, WIDE_B + 17152, 0, 0, PAGE, 768},
        {"avx2_8", Work::b_copies, 3 * (B + 17152) + 4194304, 0, 0, LARGE_PAGE, 0},
        {"zep_16", Work::both, WIDE_A + WIDE_B + 4219136, PAGE, 128, LARGE_PAGE, 128},
        {"zep_8", Work::a_only, WIDE_A + 4202624, LARGE_PAGE, 128, 0, 0},
        {"zep_16", Work::b_only, WIDE_B + 16512, 0, 0, PAGE, 128},
    };
    const auto distance = [](const Matrix& panel, std::uintptr_t boundary) {
        return boundary ? number(panel.data) % boundary : number(panel.data);
    };
    for (const auto& x : cases) {
        SCOPED_TRACE(x.form);
        const MemoryWatch watch;
        const NativeForm& form = native_form(x.form);
        Work work = form.work_for({1344, 336, 128}, form.serial_blocking());
        work.buffer_mode = 0;
        EXPECT_EQ(work.alloc(work), 1);
        work.buffer_mode = x.mode;
        work.copies = x.mode == Work::b_copies ? 3 : 1;
        EXPECT_EQ(work.alloc(work), 0);
        ASSERT_EQ(watch.sizes(), std::vector{std::size_t(x.size)});
        EXPECT_EQ(distance(work.a_panel, x.a_boundary), x.a_pad);
        EXPECT_EQ(distance(work.b_panel, x.b_boundary), x.b_pad);
        EXPECT_TRUE(fit(work, watch.requests()[0]));
        work.release(work);
        EXPECT_EQ(work.buffer, nullptr);
        EXPECT_EQ(watch.outstanding(), 0);
    }
}

TEST(Panels, OfScheme2LieInsideTheQueriedSize) {
    for (const NativeForm& form : native_forms())
        for (std::int32_t mode = 0; mode <= 6; ++mode) {
            SCOPED_TRACE(testing::Message() << form.name << ", mode " << mode);
            const MemoryWatch watch;
            Blocking blocking = form.serial_blocking();
            blocking.buffer_scheme = Blocking::sized_and_placed;
            Work work = form.work_for({5000, 300, 700}, blocking);
            work.buffer_mode = mode;
            work.copies = mode > Work::both ? 3 : 1;
            EXPECT_EQ(work.alloc(work), mode == 0 || mode == 6);
            if (mode % 3 == 0) {
                EXPECT_TRUE(watch.requests().empty() && !work.buffer);
                continue;
            }

            const bool of_a = mode == Work::a_only || mode == Work::a_copies;
            const Matrix& panel = of_a ? work.a_panel : work.b_panel;
            ASSERT_EQ(watch.sizes(), std::vector{std::size_t(work.size_query(work))});
            EXPECT_TRUE(fit(work, watch.requests()[0]));
            if (mode < Work::both) {
                EXPECT_EQ(i64(number(panel.data) % LARGE_PAGE), of_a ? work.a_pad : work.b_pad);
                std::array<i64, 6> header;
                std::memcpy(&header, work.shared, sizeof header);
                const i64 distance = (number(panel.data) - number(work.buffer)) / panel.elem_size;
                EXPECT_EQ(header, (std::array<i64, 6>{distance, work.mb, work.nb, work.kb, 0, -1}));
            } else {
                EXPECT_TRUE(panel.data && panel.sums);
                EXPECT_EQ(of_a ? work.big_align : work.small_align, 4096);
            }
            work.release(work);
            EXPECT_EQ(watch.outstanding(), 0);
        }
}

} // namespace
