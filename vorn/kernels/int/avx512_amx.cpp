// The tile kernels of code path 7.
#include "kernels/int/kernel_amx.h"

#include <immintrin.h>

using namespace vorn;

namespace {

// The intrinsics of g++ 12 don't tell the compiler which memory they read. No store crosses this.
void fence(const void* read) {
    asm volatile("" : : "r"(read) : "memory");
}

// They also are macros that take only a literal digit for a tile.
template <int T>
struct Tile;

#define TILE(digit)                                                                                \
    template <>                                                                                    \
    struct Tile<digit> {                                                                           \
        static void zero() { _tile_zero(digit); }                                                  \
        static void load(const void* p, i64 stride) { _tile_loadd(digit, p, stride); }             \
        static void store(void* p, i64 stride) { _tile_stored(digit, p, stride); }                 \
    }

TILE(0);
TILE(1);
TILE(2);
TILE(3);
TILE(4);
TILE(5);
TILE(6);
TILE(7);

struct Instructions {
    static void configure(const TileShapes& shapes) {
        fence(&shapes);
        _tile_loadconfig(&shapes);
        fence(&shapes);
    }
    static void release() { _tile_release(); }

    template <int T>
    static void zero() {
        Tile<T>::zero();
    }
    template <int T>
    static void load(const void* p, i64 stride) {
        fence(p);
        Tile<T>::load(p, stride);
    }
    template <int T>
    static void store(void* p, i64 stride) {
        Tile<T>::store(p, stride);
    }
    template <int C, int B, int A>
    static void dot() {
        if constexpr (C == 4 && B == 2 && A == 0)
            _tile_dpbusd(4, 2, 0);
        else if constexpr (C == 5 && B == 3 && A == 0)
            _tile_dpbusd(5, 3, 0);
        else if constexpr (C == 6 && B == 2 && A == 1)
            _tile_dpbusd(6, 2, 1);
        else {
            static_assert(C == 7 && B == 3 && A == 1);
            _tile_dpbusd(7, 3, 1);
        }
    }
};

using Form = TileForm<Instructions>;

} // namespace

VORN_INT_KERNEL(Form, 0, vorn_blas_avx512_gemm_s8u8s32_kernel_amx_32x32_b0)
VORN_INT_KERNEL(Form, adds_to_c, vorn_blas_avx512_gemm_s8u8s32_kernel_amx_32x32_b1)
