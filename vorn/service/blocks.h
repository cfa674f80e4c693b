// Where all memory of the library comes from: high-bandwidth memory on a many-core processor that
// has its allocator installed, else the C library. The first request fixes that, and the settings.
#pragma once

#include <cstddef>
#include <cstdint>

// May be replaced before the first request. Then no high-bandwidth memory is used.
struct vorn_allocators {
    void* (*malloc)(std::size_t size);
    void* (*calloc)(std::size_t count, std::size_t size);
    void* (*realloc)(void* block, std::size_t size);
    void (*free)(void* block);
};
extern vorn_allocators vorn_allocator_table;

// The bytes of high-bandwidth memory that may still be taken; -1 without a limit.
std::int64_t vorn_serv_fast_memory_remaining();
// Limits them, unless VORN_FAST_MEMORY_LIMIT or an earlier call did. Gives 1 if the kind is 1 and
// such memory is in use.
int vorn_serv_set_memory_limit(int kind, std::uint64_t mebibytes);

// Whether work buffers bypass their cache (VORN_DISABLE_FAST_MEM).
int vorn_serv_fast_mem_disabled();
// Makes them do so and gives 1, or 0 if it is too late.
int vorn_serv_disable_fast_mem();

// The routines behind the hooks, unless the table was replaced.
void* vorn_serv_alloc_block(std::size_t size);
void* vorn_serv_realloc_block(void* data, std::size_t size);
void vorn_serv_free_block(void* data);

struct vorn_mem_hooks {
    void* (*allocate)(std::size_t size);
    void* (*reallocate)(void* data, std::size_t size);
    void (*release)(void* data);
    void* (*allocate_cached)(std::size_t size);
    void (*release_cached)(void* data);
};

namespace vorn {

// The first call is the set-up.
const vorn_mem_hooks& memory_hooks();

} // namespace vorn
