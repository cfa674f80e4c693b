// By CPUID itself: the compiler's __builtin_cpu_supports reports nothing on a processor whose maker
// it doesn't know, and sysconf gets the caches wrong on some.

#include "service/processor.h"

#include "service/cache_leaves.h"

#include <cpuid.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <bit>

namespace vorn {
namespace {

Registers cpuid(unsigned leaf, unsigned subleaf = 0) {
    Registers r;
    __get_cpuid_count(leaf, subleaf, &r.eax, &r.ebx, &r.ecx, &r.edx);
    return r;
}

constexpr bool is_set(unsigned word, int bit) {
    return word >> bit & 1;
}

constexpr std::int32_t field(unsigned word, int first, int last) {
    return word >> first & ((2u << (last - first)) - 1);
}

// Which registers the system saves when it changes between threads.
unsigned saved_state(const Registers& leaf1) {
    unsigned state = 0;
    if (is_set(leaf1.ecx, 27))
        asm volatile("xgetbv" : "=a"(state) : "c"(0) : "edx");
    return state;
}

Features read_features() {
    using namespace feature;
    const Registers basic = cpuid(1), more = cpuid(7), newer = cpuid(7, 1),
                    extended = cpuid(0x80000001);
    constexpr unsigned YMM = 0x06, ZMM = 0xe6;
    const struct {
        Features feature;
        bool present;
        unsigned state = 0;
    } rows[] = {
        {X87, is_set(basic.edx, 0)},
        {MMX, is_set(basic.edx, 23)},
        {SSE2, is_set(basic.edx, 26)},
        {SSE3, is_set(basic.ecx, 0)},
        {PCLMULQDQ, is_set(basic.ecx, 1)},
        {SSSE3, is_set(basic.ecx, 9)},
        {SSE4_1, is_set(basic.ecx, 19)},
        {SSE4_2, is_set(basic.ecx, 20)},
        {MOVBE, is_set(basic.ecx, 22)},
        {POPCNT, is_set(basic.ecx, 23)},
        {AES, is_set(basic.ecx, 25)},
        {BMI, is_set(more.ebx, 3) && is_set(more.ebx, 8)},
        {MPX, is_set(more.ebx, 14)},
        {LZCNT, is_set(extended.ecx, 5)},
        {SSE4A, is_set(extended.ecx, 6)},
        {FMA, is_set(basic.ecx, 12), YMM},
        {AVX, is_set(basic.ecx, 28), YMM},
        {AVX2, is_set(more.ebx, 5), YMM},
        {VAES, is_set(more.ecx, 9), YMM},
        {VPCLMULQDQ, is_set(more.ecx, 10), YMM},
        {AVX_VNNI, is_set(newer.eax, 4), YMM},
        {FMA4, is_set(extended.ecx, 16), YMM},
        {AVX512F, is_set(more.ebx, 16), ZMM},
        {AVX512DQ, is_set(more.ebx, 17), ZMM},
        {AVX512PF, is_set(more.ebx, 26), ZMM},
        {AVX512ER, is_set(more.ebx, 27), ZMM},
        {AVX512CD, is_set(more.ebx, 28), ZMM},
        {AVX512BW, is_set(more.ebx, 30), ZMM},
        {AVX512VL, is_set(more.ebx, 31), ZMM},
        {AVX512_VNNI, is_set(more.ecx, 11), ZMM},
        {AVX512_4VNNIW, is_set(more.edx, 2), ZMM},
        {AVX512_4FMAPS, is_set(more.edx, 3), ZMM},
        {AVX512_BF16, is_set(newer.eax, 5), ZMM},
        // Their state is asked for: see request_tiles.
        {AMX_BF16, is_set(more.edx, 22)},
        {AMX_TILE, is_set(more.edx, 24)},
        {AMX_INT8, is_set(more.edx, 25)},
    };

    const unsigned saved = saved_state(basic);
    Features features = INITIALISED;
    for (const auto& row : rows)
        if (row.present && (saved & row.state) == row.state)
            features |= row.feature;
    return features;
}

Caches caches_of_leaf(Cpuid* ask, unsigned leaf) {
    constexpr int END = 0, INSTRUCTIONS = 2;
    constexpr unsigned MOST_ENTRIES = 16; // a virtual machine may repeat one for ever
    Caches caches;
    for (unsigned entry = 0; entry < MOST_ENTRIES && caches.levels < std::ssize(caches.bytes);
         ++entry) {
        const Registers r = ask(leaf, entry);
        const int kind = field(r.eax, 0, 4);
        if (kind == END)
            break;
        const std::int64_t ways = field(r.ebx, 22, 31) + 1, partitions = field(r.ebx, 12, 21) + 1,
                           line = field(r.ebx, 0, 11) + 1, sets = std::int64_t(r.ecx) + 1;
        if (kind != INSTRUCTIONS)
            caches.bytes[caches.levels++] = ways * partitions * line * sets;
    }
    return caches;
}

TileLimits read_tile_limits() {
    const Registers palette = cpuid(0x1d, 1), unit = cpuid(0x1e);
    return {std::int32_t(cpuid(0x1d).eax), field(palette.eax, 0, 15),  field(palette.eax, 16, 31),
            field(palette.ebx, 0, 15),     field(palette.ebx, 16, 31), field(palette.ecx, 0, 15),
            field(unit.ebx, 0, 7),         field(unit.ebx, 8, 23)};
}

bool request_tiles() {
    constexpr int REQUEST_PERMISSION = 0x1023, TILE_DATA = 18;
    return syscall(SYS_arch_prctl, REQUEST_PERMISSION, TILE_DATA) == 0;
}

Processor read_processor() {
    Processor processor{.features = read_features(),
                        .caches = read_caches(cpuid),
                        .request_tiles = request_tiles,
                        .brand_end = std::bit_cast<std::array<char, 16>>(cpuid(0x80000004))};
    if (processor.has(feature::AMX_TILE))
        processor.tiles = read_tile_limits();
    return processor;
}

} // namespace

Caches read_caches(Cpuid* ask) {
    const Caches caches = caches_of_leaf(ask, 4);
    return caches.levels > 0 ? caches : caches_of_leaf(ask, 0x8000001d);
}

Processor& processor() {
    static Processor record = read_processor();
    return record;
}

} // namespace vorn
