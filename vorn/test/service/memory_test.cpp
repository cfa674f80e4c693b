#include "apart.h"
#include "memkind/stand_in.h"
#include "service/buffer_cache.h"
#include "service/memory.h"
#include "service/thread_table.h"
#include "service/verbose.h"
#include "vorn/vorn.h"

#include <barrier>
#include <cstring>
#include <numeric>
#include <thread>

namespace vorn::test {
namespace {

using Held = std::pair<std::int64_t, int>; // bytes and blocks

Held held() {
    int count;
    const std::int64_t bytes = vorn_serv_mem_stat(&count);
    return {bytes, count};
}

bool is_aligned(const void* block, std::size_t boundary) {
    return block && reinterpret_cast<std::uintptr_t>(block) % boundary == 0;
}

// Stands in the table of allocators.
struct CountingAllocator {
    static inline std::atomic<int> blocks = 0;
    static inline bool refuses = false;

    static void install() {
        vorn_allocator_table.malloc = [](std::size_t size) {
            return refuses ? nullptr : (++blocks, std::malloc(size));
        };
        vorn_allocator_table.free = [](void* block) { --blocks, std::free(block); };
    }
};

class Memory : public testing::Test {
    void SetUp() override { start_afresh(); }
};

TEST_F(Memory, BlocksAreAlignedAndCounted) {
    for (const auto& [asked, got] :
         {std::pair{0, 64}, {-128, 64}, {32, 64}, {100, 64}, {4096, 4096}}) {
        const std::size_t count = 10, size = 100;
        void* block = vorn_calloc_(&count, &size, &asked);
        ASSERT_TRUE(is_aligned(block, got));
        EXPECT_THAT(std::span(static_cast<char*>(block), 1000), testing::Each(0));
        EXPECT_EQ(held(), Held(1000 + got + 24, 1));
        vorn_free_(&block);
    }
    EXPECT_EQ(held(), Held(0, 0));
    EXPECT_EQ(vorn_serv_mem_stat(nullptr), 0);
}

TEST_F(Memory, SizesThatWouldWrapGiveNull) {
    void* block = vorn_serv_malloc(10, 64);
    for (const std::size_t size : {SIZE_MAX, SIZE_MAX - 87, SIZE_MAX - 99}) {
        EXPECT_EQ(vorn_serv_malloc(size, 64), nullptr);
        EXPECT_EQ(vorn_serv_allocate(size, 64), nullptr);
        EXPECT_EQ(vorn_serv_realloc(block, size), nullptr);
        EXPECT_EQ(vorn_serv_map_pages(size), nullptr);
    }
    EXPECT_EQ(vorn_calloc((1ULL << 63) + 1, 2, 64), nullptr);
    EXPECT_EQ(vorn_calloc(0, 2, 64), nullptr);
    EXPECT_EQ(vorn_serv_allocate(0, 64), nullptr);
    EXPECT_EQ(vorn_serv_map_pages(0), nullptr);
    vorn_free(block);
    vorn_free(nullptr);
    EXPECT_EQ(held(), Held(0, 0));
}

TEST_F(Memory, ReallocationKeepsContentsAndAlignment) {
    std::vector<char> contents(1000);
    std::iota(contents.begin(), contents.end(), 0);
    void* block = std::memcpy(vorn_serv_malloc(1000, 512), contents.data(), 1000);
    EXPECT_EQ(vorn_serv_realloc(block, 0), block);
    EXPECT_EQ(vorn_serv_realloc(block, 1000), block);
    for (std::size_t size = 2000; size < 100'000; size = size * 3 / 2) {
        block = vorn_serv_realloc(block, size);
        ASSERT_TRUE(is_aligned(block, 512));
        EXPECT_EQ(std::memcmp(block, contents.data(), 1000), 0);
        static_cast<char*>(block)[size - 1] = 1;
        EXPECT_EQ(held(), Held(size + 512 + 24, 1));
    }
    vorn_serv_free(block);

    block = vorn_serv_realloc(nullptr, 5);
    EXPECT_EQ(held(), Held(5 + 64 + 24, 1));
    vorn_serv_free(block);
    EXPECT_EQ(vorn_serv_realloc_block(vorn_serv_realloc_block(nullptr, 5), 0), nullptr);
}

TEST_F(Memory, PagesCanBeMadeToRun) {
    auto* code = static_cast<unsigned char*>(vorn_serv_map_pages(1));
    EXPECT_EQ(held(), Held(4096, 1));
    code[4095] = 0xc3; // ret
    EXPECT_EQ(vorn_serv_protect_pages(code + 1, 1, 1), 0);
    ASSERT_EQ(vorn_serv_protect_pages(code, 1, 1), 1);
    reinterpret_cast<void (*)()>(code + 4095)();
    ASSERT_EQ(vorn_serv_protect_pages(code, 1, 0), 1);
    code[0] = 0;
    vorn_serv_unmap_pages(code, 1);
    EXPECT_EQ(held(), Held(0, 0));
}

TEST_F(Memory, ThePeakCountsBlocksAndBuffersWhileItIsOn) {
    EXPECT_EQ(vorn_serv_peak_mem_usage(2), -1);
    EXPECT_EQ(vorn_serv_peak_mem_usage(1), 0);
    vorn_serv_deallocate(vorn_serv_allocate(100, 64));
    vorn_serv_free(vorn_serv_malloc(1000, 64));
    EXPECT_EQ(vorn_serv_peak_mem_usage(-1), 164 + 1088);
    EXPECT_EQ(vorn_serv_peak_mem_usage(2), 164);
    vorn_serv_free_buffers();
    vorn_serv_peak_mem_usage(-1);
    EXPECT_EQ(vorn_serv_peak_mem_usage(2), 0);
    EXPECT_EQ(vorn_serv_peak_mem_usage(3), -1);
    EXPECT_EQ(vorn_serv_peak_mem_usage(0), 0);
    EXPECT_EQ(vorn_serv_peak_mem_usage(-1), -1);
}

void on_many_core(const char* limit, const std::function<void()>& checks) {
    apart({{"VORN_FAST_MEMORY_LIMIT", limit}}, [&] {
        processor().features |= feature::ZEP_SET;
        checks();
    });
}

TEST(HighBandwidth, IsTakenWithinItsLimit) {
    constexpr std::int64_t MIB = 1 << 20, BLOCK = 600'000;
    const struct {
        const char* limit;
        std::int64_t budget;
        int of_two_blocks;
    } rows[] = {
        {"", -1, 2}, {"-5", -1, 2}, {"abc", 0, 0}, {"1", MIB, 1}, {"17592186044416", INT64_MAX, 2}};
    for (const auto& row : rows)
        on_many_core(row.limit, [&] {
            void *first = vorn_serv_alloc_block(BLOCK - 32),
                 *second = vorn_serv_alloc_block(BLOCK - 32);
            EXPECT_EQ(memkind.blocks, row.of_two_blocks);
            EXPECT_EQ(vorn_serv_fast_memory_remaining(),
                      row.budget < 0 ? -1 : row.budget - row.of_two_blocks * BLOCK);
            vorn_serv_free_block(first);
            vorn_serv_free_block(second);
            EXPECT_EQ(memkind.blocks, 0);
            EXPECT_EQ(vorn_serv_fast_memory_remaining(), row.budget);
        });
}

TEST(HighBandwidth, TheLimitIsSetOnce) {
    on_many_core("", [] {
        EXPECT_EQ(vorn_serv_set_memory_limit(2, 8), 0);
        EXPECT_EQ(vorn_serv_set_memory_limit(1, 64), 1);
        EXPECT_EQ(vorn_serv_set_memory_limit(1, 8), 1);
        EXPECT_EQ(vorn_serv_fast_memory_remaining(), 64 << 20);
    });
}

TEST(HighBandwidth, FallsBackToSmallPagesAndThenToPlainMemory) {
    on_many_core("", [] {
        for (const auto& [pages, alignment] : {std::pair{2, 2 << 20}, {1, 4096}, {0, 0}}) {
            memkind = {.largest_pages = pages};
            void* data = vorn_serv_alloc_block(100);
            ASSERT_NE(data, nullptr);
            EXPECT_EQ(memkind.last_alignment, alignment);
            vorn_serv_free_block(data);
            EXPECT_EQ(memkind.blocks, 0);
        }
    });
}

TEST(HighBandwidth, NeedsAManyCoreProcessorAndARecentAllocator) {
    apart({}, [] {
        processor().features &= ~feature::AVX512ER;
        EXPECT_EQ(vorn_serv_set_memory_limit(1, 64), 0);
    });
    on_many_core("", [] {
        --memkind.version;
        vorn_serv_set_verbose_mode(1);
        EXPECT_EQ(stdout_of([] { vorn_serv_malloc(1, 64), vorn_serv_malloc(1, 64); }),
                  "Minimal supported version of the memkind library is 1.1.0\n");
        EXPECT_EQ(memkind.blocks, 0);
    });
}

using BufferCache = Memory;

// All are in use at once, and free afterwards.
std::vector<void*> fill_slots(std::initializer_list<std::size_t> sizes) {
    std::vector<void*> buffers;
    for (const std::size_t size : sizes)
        buffers.push_back(vorn_serv_allocate(size - 64, 64));
    std::ranges::for_each(buffers, vorn_serv_deallocate);
    return buffers;
}

TEST_F(BufferCache, ReusesTheSlotThatFitsBest) {
    const auto slots = fill_slots({2000, 1500, 1500, 1000});
    EXPECT_THAT(fill_slots({1200, 1000, 1500, 1200}),
                testing::ElementsAre(slots[1], slots[3], slots[2], slots[0]));
    const Buffer wider(400, 1024);
    EXPECT_TRUE(is_aligned(wider.get(), 1024));
    std::memset(wider.get(), 0, 400);
    EXPECT_EQ(held(), Held(6000, 4));
}

TEST_F(BufferCache, KeepsFiveBuffersAndNoHugeOne) {
    fill_slots({200, 100, 300, 400, 500, 600});
    EXPECT_EQ(held(), Held(1500, 5));
    fill_slots({1000});
    EXPECT_EQ(held(), Held(2300, 5));

    const Buffer in_use(436, 64);
    vorn_serv_thread_free_buffers();
    constexpr std::size_t LARGEST = (128 << 20) + 64;
    fill_slots({LARGEST + 1});
    EXPECT_EQ(held(), Held(500, 1));
    fill_slots({LARGEST});
    EXPECT_EQ(held(), Held(500 + LARGEST, 2));
}

TEST(BufferCacheSetting, SwitchesItOffBeforeTheFirstRequest) {
    const auto keeps_nothing = [] {
        fill_slots({100});
        EXPECT_EQ(held(), Held(0, 0));
    };
    apart({{"VORN_DISABLE_FAST_MEM", "0"}}, keeps_nothing);
    apart({}, [&] {
        EXPECT_EQ(vorn_serv_disable_fast_mem(), 1);
        keeps_nothing();
    });
    apart({}, [] {
        vorn_serv_free(vorn_serv_malloc(1, 64));
        EXPECT_EQ(vorn_serv_disable_fast_mem(), 0);
        EXPECT_EQ(vorn_serv_fast_mem_disabled(), 0);
    });
}

TEST_F(BufferCache, ARefusedRequestSucceedsWhenRepeated) {
    CountingAllocator::install();
    const auto refuse_then_grant = [](std::size_t size) {
        CountingAllocator::refuses = true;
        EXPECT_FALSE(Buffer(size, 64));
        CountingAllocator::refuses = false;
        EXPECT_TRUE(Buffer(size, 64));
    };
    // At first the table itself is refused, then new slots, then a replacement.
    for (std::size_t size = 100; size <= 600; size += 100)
        refuse_then_grant(size);
    EXPECT_EQ(held(), Held(2000 + 5 * 64, 5));
    vorn_serv_free_buffers();
    EXPECT_EQ(CountingAllocator::blocks, 0);
}

TEST_F(BufferCache, ThreadsReturnEachOthersBuffersAndLeaveNothing) {
    constexpr int THREADS = 8;
    CountingAllocator::install();
    for (int round = 0; round < 5; ++round) {
        vorn_serv_free_buffers();
        ASSERT_EQ(CountingAllocator::blocks, 0);

        // Of a thread that has ended: all race to return its last buffers.
        std::array<void*, THREADS> orphans, taken;
        std::jthread([&] {
            for (void*& buffer : orphans)
                buffer = vorn_serv_allocate(100, 64);
        }).join();
        std::barrier all_have_taken(THREADS);
        std::vector<std::jthread> threads;
        for (int t = 0; t < THREADS; ++t)
            threads.emplace_back([&, t] {
                taken[t] = vorn_serv_allocate(1000 + t, 64);
                all_have_taken.arrive_and_wait();
                vorn_serv_deallocate(orphans[t]);
                vorn_serv_deallocate(taken[(t + 1) % THREADS]);
            });
        threads.clear();
        EXPECT_EQ(held(), Held(0, 0));
        EXPECT_EQ(CountingAllocator::blocks, 1) << "only the table's first level";
    }
}

TEST_F(BufferCache, TheTableGrowsAndIsGivenBackOnceNothingIsInUse) {
    CountingAllocator::install();
    while (registered_threads() < 2048)
        vorn_serv_thread_cache(0, 0, lookup::REGISTER);
    void* buffer = nullptr;
    std::jthread([&] { buffer = vorn_serv_allocate(100, 64); }).join();
    vorn_serv_free_buffers();
    EXPECT_EQ(registered_threads(), 2049);
    EXPECT_EQ(held(), Held(164, 1));

    vorn_serv_deallocate(buffer);
    vorn_serv_free_buffers();
    EXPECT_EQ(CountingAllocator::blocks, 0);
    EXPECT_TRUE(Buffer(1, 64));
    EXPECT_EQ(registered_threads(), 1);
}

} // namespace
} // namespace vorn::test
