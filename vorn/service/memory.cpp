#include "service/memory.h"

#include "service/bounded.h"
#include "service/thread_table.h"

#include <sys/mman.h>

#include <bit>
#include <cstring>

// Just below every pointer of vorn_serv_malloc.
struct vorn_mem_align_prefix {
    char* data;          // as the hook gave it
    std::uint64_t total; // as the hook was asked
    int alignment;
};

namespace vorn {
namespace {

using Prefix = vorn_mem_align_prefix;

constexpr int LEAST_ALIGNMENT = 64;
constexpr std::size_t PAGE = 4096;

// 0 if it doesn't fit 64 bits.
std::size_t total_for(std::size_t size, std::size_t alignment) {
    return __builtin_add_overflow(size, alignment + sizeof(Prefix), &size) ? 0 : size;
}

char* aligned_in(char* data, std::size_t alignment) {
    char* last = data + alignment + sizeof(Prefix);
    return last - reinterpret_cast<std::uintptr_t>(last) % alignment;
}

Prefix& prefix_of(void* block) {
    return static_cast<Prefix*>(block)[-1];
}

// A size so large that this wraps becomes 0, which mmap refuses.
std::size_t in_whole_pages(std::size_t size) {
    return (size + PAGE - 1) / PAGE * PAGE;
}

void count(std::int64_t bytes, int blocks) {
    count_direct(bytes, blocks);
    count_for_peak(bytes);
}

} // namespace

std::size_t usable_alignment(int alignment) {
    const bool usable = alignment >= LEAST_ALIGNMENT && std::has_single_bit(unsigned(alignment));
    return usable ? alignment : LEAST_ALIGNMENT;
}

} // namespace vorn

using namespace vorn;

void* vorn_serv_malloc(std::size_t size, int alignment) {
    const std::size_t boundary = usable_alignment(alignment), total = total_for(size, boundary);
    if (size == 0 || total == 0)
        return nullptr;
    char* data = static_cast<char*>(memory_hooks().allocate(total));
    if (!data)
        return nullptr;
    char* block = aligned_in(data, boundary);
    prefix_of(block) = {data, total, int(boundary)};
    count(total, 1);
    return block;
}

void* vorn_serv_calloc(std::size_t count, std::size_t size, int alignment) {
    if (__builtin_mul_overflow(count, size, &size))
        return nullptr;
    void* block = vorn_serv_malloc(size, alignment);
    return block ? std::memset(block, 0, size) : nullptr;
}

void* vorn_serv_realloc(void* block, std::size_t size) {
    if (!block)
        return vorn_serv_malloc(size, LEAST_ALIGNMENT);
    const Prefix old = prefix_of(block);
    if (!old.data)
        return nullptr;
    const std::size_t offset = static_cast<char*>(block) - old.data, capacity = old.total - offset;
    if (size <= capacity)
        return block;

    const std::size_t total = total_for(size, old.alignment);
    char* data = total ? static_cast<char*>(memory_hooks().reallocate(old.data, total)) : nullptr;
    if (!data)
        return nullptr;
    // The hook knows nothing of the alignment.
    char* moved = aligned_in(data, old.alignment);
    if (moved != data + offset)
        memmove_s(moved, size, data + offset, capacity);
    prefix_of(moved) = {data, total, old.alignment};
    count(total - old.total, 0);
    return moved;
}

void vorn_serv_free(void* block) {
    if (!block)
        return;
    const Prefix prefix = prefix_of(block);
    count(-prefix.total, -1);
    memory_hooks().release(prefix.data);
}

void* vorn_serv_map_pages(std::size_t size) {
    const std::size_t length = in_whole_pages(size);
    void* pages = mmap(nullptr, length, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (pages == MAP_FAILED)
        return nullptr;
    count(length, 1);
    return pages;
}

int vorn_serv_protect_pages(void* address, std::size_t length, int executable) {
    return mprotect(address, length, PROT_READ | (executable ? PROT_EXEC : PROT_WRITE)) == 0;
}

void vorn_serv_unmap_pages(void* address, std::size_t size) {
    if (!address)
        return;
    const std::size_t length = in_whole_pages(size);
    count(-length, -1);
    munmap(address, length);
}
