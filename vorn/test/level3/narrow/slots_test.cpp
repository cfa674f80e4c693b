#include "fixture.h"
#include "level3/narrow/slots.h"

namespace vorn::test {
namespace {

using namespace narrow;
using Desc = vorn_dgemm_block_desc;

Shape blocks_of(const Desc& desc) {
    return {desc.m_block, desc.n_block, desc.k_block};
}

Desc with_blocks(const Path& path, Shape blocks) {
    Desc desc = fresh_desc(path);
    desc.m_block = blocks.m, desc.n_block = blocks.n, desc.k_block = blocks.k;
    return desc;
}

Shape choose_blocks(const Path& path, BlockSizes* routine, Shape product, Shape given = {}) {
    Desc desc = with_blocks(path, given);
    routine(&product.m, &product.n, &product.k, &desc);
    return blocks_of(desc);
}

TEST(NarrowBlockSizes, FollowTheShape) {
    start_afresh();
    processor().caches = {};
    const auto avx = vorn_blas_avx_dgemm_block_sizes, sse42 = vorn_blas_sse42_dgemm_block_sizes,
               ssse3 = vorn_blas_ssse3_dgemm_block_sizes,
               sse41 = vorn_blas_ssse3_dgemm_block_sizes_sse41;
    const struct {
        const Path& path;
        BlockSizes* routine;
        Shape product, blocks, given = {};
    } cases[] = {{PATH_4, avx, {3, 100, 31}, {8, 16, 128}},
                 {PATH_4, avx, {13, 100, 32}, {16, 100, 128}},
                 {PATH_4, avx, {7000, 1000, 257}, {5000, 256, 128}},
                 {PATH_4, avx, {8, 2, 300}, {8, 4, 150}},
                 {PATH_4, avx, {8, 5, 511}, {8, 8, 255}},
                 {PATH_4, avx, {13, 9, 9}, {16, 20, 30}, {80, 20, 30}},
                 {PATH_3, sse42, {1, 1, 129}, {640, 8, 132}},
                 {PATH_3, sse42, {1, 100, 300}, {640, 104, 152}},
                 {PATH_3, sse42, {1, 100000, 512}, {640, 5000, 256}},
                 {PATH_3, sse42, {9, 9, 256}, {10, 16, 256}, {10, 0, 0}},
                 {PATH_2, ssse3, {1, 5, 257}, {512, 5, 128}},
                 {PATH_2, ssse3, {1, 20000, 300}, {512, 10000, 152}},
                 {PATH_2, sse41, {1, 5, 255}, {1000, 8, 256}},
                 {PATH_2, sse41, {1, 20000, 511}, {1000, 10000, 256}}};
    for (const auto& [path, routine, product, blocks, given] : cases)
        EXPECT_EQ(choose_blocks(path, routine, product, given), blocks) << product;
}

struct CacheCase {
    Caches caches;
    i64 rows_on_path_3, rows_on_path_2;

    friend void PrintTo(const CacheCase& c, std::ostream* out) { *out << c.caches.bytes[2]; }
};

using NarrowRowBlock = testing::TestWithParam<CacheCase>;

TEST_P(NarrowRowBlock, FollowsTheCaches) {
    start_afresh();
    processor().caches = GetParam().caches;
    EXPECT_EQ(choose_blocks(PATH_3, vorn_blas_sse42_dgemm_block_sizes, {}).m,
              GetParam().rows_on_path_3);
    EXPECT_EQ(choose_blocks(PATH_2, vorn_blas_ssse3_dgemm_block_sizes_sse41, {}).m,
              GetParam().rows_on_path_2);
}

INSTANTIATE_TEST_SUITE_P(ThirdLevel, NarrowRowBlock,
                         testing::Values(CacheCase{{3, {1 << 15, 3 << 20, 4 << 20}}, 384, 448},
                                         CacheCase{{3, {1 << 15, 3 << 20, 4194305}}, 640, 448},
                                         CacheCase{{2, {1 << 15, 3145729}}, 384, 1000}),
                         testing::PrintToStringParamName());

// Where a buffer begins, in bytes from the block's first page boundary.
struct Places {
    i64 a = -1, b = -1, work = -1;
};

TEST(NarrowBuffers, HaveTheirSizesAndPlaces) {
    VORN_FORCE(setup::SSSE3);
    using namespace command;
    using namespace size_mode;
    const Shape few{3, 5, 2}, few_blocks{16, 256, 128}, more{10, 20, 300},
        more_blocks{384, 24, 152};
    const struct {
        const Path& path;
        Shape product, blocks;
        std::int32_t command, mode;
        std::size_t request;
        Places places;
    } cases[] = {// A and B have 640 bytes, the work panel 768.
                 {PATH_4, few, few_blocks, ALL, CLIPPED, 21120, {4096 + 1664, 768, 6400}},
                 {PATH_4, few, few_blocks, A, CLIPPED, 640 + 8192 + 1664, {.a = 1664}},
                 {PATH_4, few, few_blocks, B, CLIPPED, 640 + 8192 + 768, {.b = 768}},
                 {PATH_4, few, few_blocks, A_AND_WORK, CLIPPED, 11520, {.a = 1664, .work = 2304}},
                 {PATH_4, few, few_blocks, A, WHOLE, 16 * 128 * 8 + 512 + 8192 + 1664, {.a = 1664}},
                 // 12672, 29696 and 10240 bytes.
                 {PATH_3, more, more_blocks, ALL, CLIPPED, 69248, {0, 24576, 12672}},
                 {PATH_3, more, more_blocks, A_AND_WORK, CLIPPED, 31360, {.a = 0, .work = 12672}},
                 // 18688, 28416 and 13824 bytes.
                 {PATH_2, more, more_blocks, ALL, CLIPPED, 77568, {0, 32768, 18688}}};
    for (const auto& [path, product, blocks, command, mode, request, places] : cases) {
        SCOPED_TRACE(request);
        const MemoryWatch watch;
        Desc desc = with_blocks(path, blocks);
        void* block;
        ASSERT_EQ(desc.plan_buffers(command, mode, &product.m, &product.n, &product.k, &desc), 0);
        ASSERT_EQ(desc.alloc_buffers(command, &block, &desc), 0);
        EXPECT_EQ(watch.sizes(), std::vector{request});
        const auto place = [&](double* panel) {
            return panel ? reinterpret_cast<char*>(panel) - align_up(block, 4096) : -1;
        };
        EXPECT_EQ(place(desc.a_panel), places.a);
        EXPECT_EQ(place(desc.b_panel), places.b);
        EXPECT_EQ(place(desc.work_panel), places.work);
        path.release(block);
    }
}

// Here the work panel comes first, on a boundary of 128 bytes.
TEST(NarrowBuffers, KeepBBehindTheWorkPanel) {
    start_afresh();
    const i64 size = 40;
    for (const Path* path : {&PATH_4, &PATH_3, &PATH_2})
        for (const std::int32_t wanted : {command::WORK, command::B_AND_WORK}) {
            const MemoryWatch watch;
            Desc desc = with_blocks(*path, {size, size, size});
            void* block;
            desc.plan_buffers(wanted, size_mode::WHOLE, &size, &size, &size, &desc);
            desc.alloc_buffers(wanted, &block, &desc);
            EXPECT_EQ(desc.work_panel, block);
            char* end = static_cast<char*>(block) + desc.work_layout.bytes;
            if (wanted == command::B_AND_WORK) {
                char* b = path == &PATH_4 ? align_up(end + 256, 4096) + 768 : align_up(end, 4096);
                EXPECT_EQ(static_cast<void*>(desc.b_panel), b);
                end = b + desc.b_layout.bytes;
            }
            EXPECT_LE(std::size_t(end - static_cast<char*>(block)), watch.sizes().at(0));
            path->release(block);
        }
}

TEST(NarrowBuffers, RefuseOtherCommands) {
    start_afresh();
    const i64 size = 8;
    for (const Path* path : {&PATH_4, &PATH_3, &PATH_2}) {
        Desc desc = with_blocks(*path, {size, size, size});
        const auto plan = [&](std::int32_t wanted, std::int32_t mode) {
            return desc.plan_buffers(wanted, mode, &size, &size, &size, &desc);
        };
        EXPECT_EQ(plan(99, size_mode::WHOLE), 1);
        EXPECT_EQ(plan(107, size_mode::WHOLE), 1);
        EXPECT_EQ(plan(command::ALL, 109), 1);
        EXPECT_EQ(desc.a_layout.bytes, 0);
        EXPECT_EQ(plan(command::A_AND_B, size_mode::WHOLE), 0);
        EXPECT_EQ(desc.b_layout.sliver_len, desc.n_r * size);
        for (const std::int32_t wanted : {99, command::A_AND_B, 107}) {
            void* block = &desc;
            EXPECT_EQ(desc.alloc_buffers(wanted, &block, &desc), 1);
            EXPECT_EQ(block, nullptr);
        }
    }
}

} // namespace
} // namespace vorn::test
