#include "stand_in.h"

#include <cerrno>
#include <cstdlib>

MemkindStandIn memkind;

extern "C" int memkind_get_version() {
    return memkind.version;
}

extern "C" int hbw_posix_memalign_psize(void** block, std::size_t alignment, std::size_t size,
                                        int pages) {
    if (pages > memkind.largest_pages)
        return ENOMEM;
    ++memkind.blocks;
    memkind.last_alignment = alignment;
    return posix_memalign(block, alignment, size);
}

extern "C" void hbw_free(void* block) {
    --memkind.blocks;
    std::free(block);
}
