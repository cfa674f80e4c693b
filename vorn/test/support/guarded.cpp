#include "support/guarded.h"

#include <sys/mman.h>

#include <bit>
#include <cstdint>
#include <map>
#include <mutex>
#include <new>

namespace vorn::test {
namespace {

constexpr std::size_t PAGE = 4096, MOST_PAGES_KEPT = 1024;

std::mutex spare_mutex;
std::multimap<std::size_t, char*> spare; // by their usable pages

// The usable pages, with a closed one before and one behind them.
char* obtain(std::size_t pages) {
    const std::lock_guard lock(spare_mutex);
    if (const auto kept = spare.extract(pages))
        return kept.mapped();
    void* all = mmap(nullptr, (pages + 2) * PAGE, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (all == MAP_FAILED ||
        mprotect(static_cast<char*>(all) + PAGE, pages * PAGE, PROT_READ | PROT_WRITE) != 0)
        throw std::bad_alloc();
    return static_cast<char*>(all) + PAGE;
}

} // namespace

GuardedBytes::GuardedBytes(std::size_t size, Placement placement) {
    const std::size_t pages = std::bit_ceil((size + placement.boundary) / PAGE + 1);
    mapping_ = {obtain(pages), Release{pages}};
    char* last_start = mapping_.get() + pages * PAGE - size;
    data_ = last_start -
            (reinterpret_cast<std::uintptr_t>(last_start) - placement.offset) % placement.boundary;
}

void GuardedBytes::Release::operator()(char* mapping) const {
    const std::lock_guard lock(spare_mutex);
    if (pages <= MOST_PAGES_KEPT)
        spare.emplace(pages, mapping);
    else
        munmap(mapping - PAGE, (pages + 2) * PAGE);
}

} // namespace vorn::test
