#include "models/int.h"

#include "kernels/int/kernel_4vnniw.h"
#include "kernels/int/kernel_amx.h"

#include <array>
#include <cassert>
#include <cstring>
#include <optional>
#include <span>

namespace vorn::test {
namespace {

struct FourPairs {
    using V = std::array<std::uint32_t, 16>;

    static V all(std::int32_t x) {
        V v;
        v.fill(x);
        return v;
    }
    static V add(V v, const V& w) {
        for (int lane = 0; lane < 16; ++lane)
            v[lane] += w[lane];
        return v;
    }
    static V load(const void* p, int n) {
        V v{};
        std::memcpy(&v, p, 4 * n);
        return v;
    }
    static void store(void* p, const V& v, int n) { std::memcpy(p, &v, 4 * n); }

    [[gnu::noinline]] static void products(std::span<V> sums, const std::int16_t* a,
                                           const std::int16_t* b) {
        for (V& column : sums)
            for (int pair = 0; pair < 4; ++pair, b += 2)
                for (int lane = 0; lane < 16; ++lane) {
                    const std::int16_t* row = a + 32 * pair + 2 * lane;
                    const i64 exact =
                        std::int32_t(column[lane]) + i64(row[0]) * b[0] + row[1] * b[1];
                    column[lane] = std::uint32_t(std::clamp<i64>(exact, INT32_MIN, INT32_MAX));
                }
    }
};

struct TileState {
    std::optional<TileShapes> shapes;
    std::uint32_t data[8][16][16];
    int configurations = 0;
};
thread_local TileState state;

// The assertions are the conditions under which the processor faults.
struct Tiles {
    static void configure(const TileShapes& shapes) {
        assert(shapes.palette == 1);
        for (int t = 0; t < 16; ++t) {
            assert(shapes.rows[t] <= (t < 8 ? 16 : 0) && shapes.row_bytes[t] <= 64);
            assert((shapes.rows[t] == 0) == (shapes.row_bytes[t] == 0));
        }
        state = {shapes, {}, state.configurations + 1};
    }
    static void release() { state.shapes.reset(); }

    static int rows(int tile) {
        assert(state.shapes && state.shapes->rows[tile] > 0);
        return state.shapes->rows[tile];
    }
    static int row_bytes(int tile) { return state.shapes->row_bytes[tile]; }

    template <int T>
    static void zero() {
        std::memset(state.data[T], 0, rows(T) * sizeof state.data[T][0]);
    }
    template <int T>
    static void load(const void* p, i64 stride) {
        for (int r = 0; r < rows(T); ++r)
            std::memcpy(state.data[T][r], static_cast<const char*>(p) + r * stride, row_bytes(T));
    }
    template <int T>
    static void store(void* p, i64 stride) {
        for (int r = 0; r < rows(T); ++r)
            std::memcpy(static_cast<char*>(p) + r * stride, state.data[T][r], row_bytes(T));
    }
    template <int C, int B, int A>
    static void dot() {
        const int height = rows(C), groups = rows(A), width = row_bytes(C) / 4;
        assert(rows(B) == height && row_bytes(B) == 4 * groups && row_bytes(A) == 4 * width);
        auto& data = state.data;
        for (int r = 0; r < height; ++r)
            for (int g = 0; g < groups; ++g)
                for (int i = 0; i < width; ++i)
                    data[C][r][i] += four_products(data[B][r][g], data[A][g][i]);
    }

    static int four_products(std::uint32_t b, std::uint32_t a) {
        int sum = 0;
#pragma GCC unroll 4
        for (int shift = 0; shift < 32; shift += 8)
            sum += std::uint8_t(b >> shift) * std::int8_t(a >> shift);
        return sum;
    }
};

using Words = FourPairsForm<FourPairs>;
using Bytes = TileForm<Tiles>;

} // namespace

const KernelSet<WordKernel> model_4vnniw_16x28{member<Words, 0>, member<Words, 1>, member<Words, 2>,
                                               member<Words, 3>, member<Words, 4>, member<Words, 5>,
                                               member<Words, 6>, member<Words, 7>};

VORN_INT_KERNEL(Bytes, 0, model_amx_32x32_b0)
VORN_INT_KERNEL(Bytes, adds_to_c, model_amx_32x32_b1)

int tile_configurations_loaded() {
    return state.configurations;
}

bool tiles_are_released() {
    return !state.shapes;
}

} // namespace vorn::test
