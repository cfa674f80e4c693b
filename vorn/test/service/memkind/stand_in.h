// Steers and watches a stand-in for the allocator of high-bandwidth memory.
#pragma once

#include <cstddef>

struct MemkindStandIn {
    int version = 1'001'000;
    int largest_pages = 2; // the kind: 2 for 2 MiB, 1 for 4 KiB, 0 refuses all

    int blocks = 0; // given and not yet returned
    std::size_t last_alignment = 0;
};

extern MemkindStandIn memkind;
