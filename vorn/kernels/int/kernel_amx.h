// The tile kernel, over its instructions or a model of them. `Tiles` has
//
//     configure(shapes), release()       the first also clears all tiles
//     zero<T>(), load<T>(p, stride), store<T>(p, stride)     strides are bytes
//     dot<C, B, A>()                     tile C gains B * A, of unsigned and signed bytes
#pragma once

#include "kernels/int/layouts.h"
#include "kernels/int/members.h"

namespace vorn {
namespace {

// As the processor reads it. A tile that isn't used has neither rows nor bytes.
struct alignas(64) TileShapes {
    std::uint8_t palette = 1, start_row = 0, reserved[14] = {};
    std::uint16_t row_bytes[16] = {};
    std::uint8_t rows[16] = {};

    void set(int tile, int row_count, int bytes) {
        if (row_count > 0 && bytes > 0)
            rows[tile] = std::uint8_t(row_count), row_bytes[tile] = std::uint16_t(bytes);
    }
};
static_assert(sizeof(TileShapes) == 64);

template <class Tiles>
struct TileForm {
    using A = std::int8_t;
    using B = std::uint8_t;

    [[gnu::noinline]] static void multiply(i64 m, i64 n, i64 k, const A* a, const B* b,
                                           Destination into) {
        if (k > 0) {
            const i64 depth = round_up(k, step_depth);
            Block configured{};
            TilesA::strips(m, [&](i64 i, i64 rows) {
                TilesB::strips(n, [&](i64 j, i64 cols) {
                    const Block block{halves(rows), halves(cols)};
                    if (block != configured)
                        Tiles::configure(shapes(configured = block));
                    multiply_block(block, depth, a + i * depth, b + j * depth, into.from(i, j));
                });
            });
        }
        Tiles::release();
    }

private:
    static constexpr int half = TileStrips::half, step_depth = TileStrips::granule;

    // The tiles of half i of the rows and half j of the columns. A C tile's rows are columns of C.
    static constexpr int a_tile(int i) { return i; }
    static constexpr int b_tile(int j) { return 2 + j; }
    static constexpr int c_tile(int i, int j) { return 4 + 2 * i + j; }

    struct Halves {
        int lines[2];
        int operator[](int which) const { return lines[which]; }
        bool operator==(const Halves&) const = default;
    };
    struct Block {
        Halves rows, cols;
        bool operator==(const Block&) const = default;
    };

    static Halves halves(i64 lines) {
        const int first = int(std::min<i64>(lines, half));
        return {first, int(lines) - first};
    }

    static TileShapes shapes(Block block) {
        TileShapes shapes;
        for (int i = 0; i < 2; ++i) {
            shapes.set(a_tile(i), step_depth / 4, 4 * block.rows[i]);
            shapes.set(b_tile(i), block.cols[i], step_depth);
            for (int j = 0; j < 2; ++j)
                shapes.set(c_tile(i, j), block.cols[j], 4 * block.rows[i]);
        }
        return shapes;
    }

    // With the number of each half that has lines, as a constant.
    [[gnu::always_inline]] static void each(Halves halves, auto visit) {
        visit(Lines<0>{});
        if (halves[1] > 0)
            visit(Lines<1>{});
    }

    static void multiply_block(Block block, i64 depth, const A* a, const B* b, Destination into) {
        const auto each_c_tile = [&](auto visit) {
            each(block.rows, [&](auto i) {
                each(block.cols, [&](auto j) {
                    visit(Lines<c_tile(decltype(i)::value, j)>{}, into.from(half * i, half * j).c);
                });
            });
        };
        each_c_tile([&](auto tile, const std::int32_t* c) {
            if (into.add)
                Tiles::template load<tile>(c, 4 * into.ldc);
            else
                Tiles::template zero<tile>();
        });
        for (i64 p = 0; p < depth; p += step_depth) {
            each(block.cols, [&](auto j) {
                constexpr int J = j;
                Tiles::template load<b_tile(J)>(b, step_depth);
                b += block.cols[J] * step_depth;
                each(block.rows, [&](auto i) {
                    if constexpr (J == 0) {
                        Tiles::template load<a_tile(i)>(a, 4 * block.rows[i]);
                        a += block.rows[i] * step_depth;
                    }
                    Tiles::template dot<c_tile(i, J), b_tile(J), a_tile(i)>();
                });
            });
        }
        each_c_tile(
            [&](auto tile, std::int32_t* c) { Tiles::template store<tile>(c, 4 * into.ldc); });
    }
};

} // namespace
} // namespace vorn
