#include "service/blocks.h"

#include "service/bounded.h"
#include "service/environment.h"
#include "service/lock.h"
#include "service/output.h"
#include "service/processor.h"
#include "service/verbose.h"

#include <dlfcn.h>

#include <algorithm>
#include <cstdlib>
#include <mutex>
#include <new>
#include <optional>

vorn_allocators vorn_allocator_table = {std::malloc, std::calloc, std::realloc, std::free};

// Before the data of every block of vorn_serv_alloc_block.
struct vorn_mem_block_header {
    void* self;
    int high_bandwidth;
    std::uint64_t size; // with this header
    std::int64_t page_size;
};

namespace vorn {
namespace {

using Header = vorn_mem_block_header;

constexpr std::int64_t UNLIMITED = -1, SMALL_PAGE = 4096, LARGE_PAGE = 2 << 20;
constexpr int UNREAD = -1, LONGEST_SETTING = 32;

constinit SpinLock settings_lock, budget_lock;
std::atomic<int> cache_disabled = UNREAD;
std::atomic<std::int64_t> budget = UNLIMITED;

std::int64_t bytes_of(std::uint64_t mebibytes) {
    return mebibytes > (INT64_MAX >> 20) ? INT64_MAX : std::int64_t(mebibytes << 20);
}

void read_settings() {
    if (cache_disabled != UNREAD)
        return;
    const std::lock_guard lock(settings_lock);
    if (cache_disabled != UNREAD)
        return;
    if (const auto limit = variable("VORN_FAST_MEMORY_LIMIT", LONGEST_SETTING); !limit.empty()) {
        const long mebibytes = std::strtol(limit.data(), nullptr, 10);
        budget = mebibytes < 0 ? UNLIMITED : bytes_of(mebibytes);
    }
    cache_disabled = !variable("VORN_DISABLE_FAST_MEM", LONGEST_SETTING).empty();
}

// The allocator of high-bandwidth memory.
struct Memkind {
    static constexpr int OLDEST_VERSION = 1'001'000, SMALL_PAGES = 1, LARGE_PAGES = 2;

    int (*allocate)(void** block, std::size_t alignment, std::size_t size, int pages);
    void (*release)(void* block);
};

template <class Function>
bool find(void* library, const char* name, Function*& function) {
    function = reinterpret_cast<Function*>(dlsym(library, name));
    return function;
}

std::optional<Memkind> load_memkind() {
    if (!processor().has(feature::ZEP_SET) || vorn_serv_is_static())
        return std::nullopt;
    void* library = dlopen("libmemkind.so", RTLD_LAZY | RTLD_GLOBAL);
    if (!library)
        return std::nullopt;

    int (*version)();
    Memkind memkind;
    if (!find(library, "memkind_get_version", version) || version() < Memkind::OLDEST_VERSION) {
        if (*vorn_serv_verbose_mode())
            vorn_serv_print_text(0, "%s\n", 1,
                                 "Minimal supported version of the memkind library is 1.1.0");
    } else if (find(library, "hbw_posix_memalign_psize", memkind.allocate) &&
               find(library, "hbw_free", memkind.release)) {
        return memkind;
    }
    dlclose(library);
    return std::nullopt;
}

vorn_mem_hooks choose_hooks() {
    const vorn_allocators& table = vorn_allocator_table;
    if (table.malloc == std::malloc && table.calloc == std::calloc &&
        table.realloc == std::realloc && table.free == std::free)
        return {vorn_serv_alloc_block, vorn_serv_realloc_block, vorn_serv_free_block,
                vorn_serv_alloc_block, vorn_serv_free_block};
    return {table.malloc, table.realloc, table.free, table.malloc, table.free};
}

struct SetUp {
    SetUp() {
        read_settings();
        memkind = load_memkind();
        hooks = choose_hooks();
    }
    std::optional<Memkind> memkind;
    vorn_mem_hooks hooks;
};

const SetUp& set_up() {
    static const SetUp once;
    return once;
}

Header* on_pages(std::size_t size, std::int64_t page_size, int pages) {
    void* block = nullptr;
    if (set_up().memkind->allocate(&block, page_size, size, pages) != 0 || !block)
        return nullptr;
    return new (block) Header{block, 1, size, page_size};
}

Header* high_bandwidth_block(std::size_t size) {
    Header* header = on_pages(size, LARGE_PAGE, Memkind::LARGE_PAGES);
    return header ? header : on_pages(size, SMALL_PAGE, Memkind::SMALL_PAGES);
}

// A block never takes the whole budget: one of 0 stays 0.
Header* block_within_budget(std::size_t size) {
    if (!set_up().memkind)
        return nullptr;
    if (budget == UNLIMITED)
        return high_bandwidth_block(size);
    const std::lock_guard lock(budget_lock);
    Header* header = size < std::uint64_t(budget) ? high_bandwidth_block(size) : nullptr;
    if (header)
        budget -= std::int64_t(size);
    return header;
}

Header* plain_block(std::size_t size) {
    void* block = std::malloc(size);
    return block ? new (block) Header{block, 0, size, SMALL_PAGE} : nullptr;
}

const Header& header_of(void* data) {
    return static_cast<Header*>(data)[-1];
}

} // namespace

const vorn_mem_hooks& memory_hooks() {
    return set_up().hooks;
}

} // namespace vorn

using namespace vorn;

std::int64_t vorn_serv_fast_memory_remaining() {
    return budget;
}

int vorn_serv_set_memory_limit(int kind, std::uint64_t mebibytes) {
    if (!set_up().memkind || kind != 1)
        return 0;
    std::int64_t unlimited = UNLIMITED;
    budget.compare_exchange_strong(unlimited, bytes_of(mebibytes));
    return 1;
}

int vorn_serv_fast_mem_disabled() {
    read_settings();
    return cache_disabled;
}

int vorn_serv_disable_fast_mem() {
    const std::lock_guard lock(settings_lock);
    int unread = UNREAD;
    return cache_disabled.compare_exchange_strong(unread, 1);
}

void* vorn_serv_alloc_block(std::size_t size) {
    if (__builtin_add_overflow(size, sizeof(Header), &size))
        return nullptr;
    Header* header = block_within_budget(size);
    if (!header)
        header = plain_block(size);
    return header ? header + 1 : nullptr;
}

void vorn_serv_free_block(void* data) {
    const Header header = header_of(data);
    if (!header.high_bandwidth)
        return std::free(header.self);
    if (budget > 0) {
        const std::lock_guard lock(budget_lock);
        budget += std::min(std::int64_t(header.size), INT64_MAX - budget);
    }
    set_up().memkind->release(header.self);
}

void* vorn_serv_realloc_block(void* data, std::size_t size) {
    void* moved = size > 0 ? vorn_serv_alloc_block(size) : nullptr;
    if (data && moved)
        memcpy_s_unbounded(moved, size, data,
                           std::min(size, header_of(data).size - sizeof(Header)));
    if (data && (moved || size == 0))
        vorn_serv_free_block(data);
    return moved;
}
