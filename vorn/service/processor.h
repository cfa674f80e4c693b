// What the library reads from the processor. Who made it plays no part.
#pragma once

#include <array>
#include <cstdint>

namespace vorn {

using Features = std::uint64_t;

// AVX and all that is wider count only if the system saves their registers.
namespace feature {

constexpr Features bit(int number) {
    return Features(1) << number;
}

constexpr Features INITIALISED = bit(0), X87 = bit(1), MMX = bit(3), SSE2 = bit(6), SSE3 = bit(7),
                   SSSE3 = bit(8), SSE4_1 = bit(9), SSE4_2 = bit(10), MOVBE = bit(11),
                   POPCNT = bit(12), PCLMULQDQ = bit(13), AES = bit(14), AVX = bit(16),
                   FMA = bit(18), BMI = bit(19), LZCNT = bit(20), AVX2 = bit(23),
                   AVX512DQ = bit(24), AVX512F = bit(27), AVX512ER = bit(32), AVX512PF = bit(33),
                   AVX512CD = bit(34), MPX = bit(36), AVX512BW = bit(37), AVX512VL = bit(38),
                   AVX512_4FMAPS = bit(40), AVX512_4VNNIW = bit(41), VAES = bit(46),
                   VPCLMULQDQ = bit(47), AVX512_VNNI = bit(48), AVX512_BF16 = bit(56),
                   AVX_VNNI = bit(57), AMX_TILE = bit(58), AMX_INT8 = bit(59), AMX_BF16 = bit(60),
                   SSE4A = bit(61), FMA4 = bit(62);

constexpr Features AVX2_SET = PCLMULQDQ | FMA | BMI | LZCNT | AVX2,
                   ZEP_SET = AVX512F | AVX512ER | AVX512PF | AVX512CD,
                   ZEP_E1_SET = AVX512_4FMAPS | AVX512_4VNNIW,
                   AVX512_SET = AVX512DQ | AVX512F | AVX512BW | AVX512VL,
                   E2_SET = AVX512F | VAES | VPCLMULQDQ;

} // namespace feature

// The data and unified caches, the nearest first.
struct Caches {
    std::int64_t levels = 0;
    std::array<std::int64_t, 4> bytes = {};
};

struct TileLimits {
    std::int32_t highest_palette, total_bytes, bytes_per_tile, bytes_per_row, registers, max_rows,
        max_k, max_n;
};

struct Processor {
    Features features = 0;
    Caches caches;
    TileLimits tiles = {};
    // Asks the system to let this process use the tiles.
    bool (*request_tiles)() = nullptr;
    // The last third of the brand string, where a frequency may stand.
    std::array<char, 16> brand_end = {};

    bool has(Features all) const { return (features & all) == all; }
};

// Read at the first call. A test may change it; what was derived from it before stays as it is.
Processor& processor();

} // namespace vorn
