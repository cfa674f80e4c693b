// Memory that outlives a call: aligned blocks and whole pages. Work buffers come from
// buffer_cache.h; a pointer goes back to the family that it came from. All sizes of 0, and all that
// can't be had, give null. Any thread may call.
#pragma once

#include "service/blocks.h"
#include "service/statistics.h"

#include <cstddef>

// An alignment that isn't a power of two of at least 64 counts as 64.
void* vorn_serv_malloc(std::size_t size, int alignment);
void* vorn_serv_calloc(std::size_t count, std::size_t size, int alignment);
// Keeps contents and alignment, and never shrinks. After null the old block is still valid.
void* vorn_serv_realloc(void* block, std::size_t size);
void vorn_serv_free(void* block);

void* vorn_serv_map_pages(std::size_t size);
// Makes them executable or else writable; 1 if that worked.
int vorn_serv_protect_pages(void* address, std::size_t length, int executable);
void vorn_serv_unmap_pages(void* address, std::size_t size);

namespace vorn {

// The alignment that a request for this one gets.
std::size_t usable_alignment(int alignment);

} // namespace vorn
