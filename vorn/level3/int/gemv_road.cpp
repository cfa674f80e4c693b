#include "level3/int/gemv_road.h"

#include "kernels/round.h"
#include "level3/int/dispatchers.h"
#include "level3/share.h"
#include "service/buffer_cache.h"
#include "service/cpu.h"
#include "service/threads.h"

#include <omp.h>

#include <algorithm>
#include <atomic>
#include <new>
#include <vector>

namespace vorn {
namespace {

constexpr i64 LEAST_INNER_BLOCK = 3072;

// On a cache line of its own.
struct alignas(64) Completion {
    std::atomic<int> flag;
};

// `compute(rows, inner, beta, y, incy)` is the path's routine on a block; y is that of row 0.
template <class Compute>
void run_blocks(const GemvBlocks& blocks, i64 m, i64 k, float beta, std::int32_t* y, i64 incy,
                std::int32_t* partial_sums, const Compute& compute) {
    const int inner_blocks = blocks.inner_blocks;
    std::vector<Completion> completed;
    try {
        completed = std::vector<Completion>(blocks.threads());
    } catch (const std::bad_alloc&) {
        return compute({0, m}, {0, k}, beta, y, incy);
    }
#pragma omp parallel num_threads(team_size(blocks.threads()))
    if (const int thread = omp_get_thread_num(), team = omp_get_num_threads();
        team < blocks.threads()) {
        compute(even_share(m, team, thread), {0, k}, beta, y, incy);
    } else {
        const int own = thread % inner_blocks;
        const Share rows = sized_share(m, blocks.rows, blocks.row_blocks, thread / inner_blocks);
        const Share inner = sized_share(k, blocks.depth, inner_blocks, own);
        const auto sums_of = [&](int block) { return partial_sums + (block - 1) * m; };
        if (own == 0)
            compute(rows, inner, beta, y, incy);
        else
            compute(rows, inner, 0, sums_of(own), 1);
        completed[thread].flag = 1;
        completed[thread].flag.notify_all();

        if (own > 0) {
            const Share slice = even_share(rows.count, inner_blocks - 1, own - 1);
            for (int block = 0; block < inner_blocks; ++block) {
                completed[thread - own + block].flag.wait(0);
                if (block == 0)
                    continue; // that one wrote y itself
                for (i64 i = rows.first + slice.first; i < rows.first + slice.end(); ++i)
                    y[i * incy] = wrapping_add(y[i * incy], sums_of(block)[i]);
            }
        }
    }
}

// For when there is no memory to copy x.
template <class Line, class X>
void strided_product(i64 m, i64 k, const void* a, i64 lda, const void* x, i64 incx, float beta,
                     std::int32_t* y, i64 incy) {
    for (i64 i = 0; i < m; ++i) {
        std::int32_t sum = beta == 0 ? 0 : y[i * incy];
        for (i64 p = 0; p < k; ++p)
            sum = wrapping_add(sum, static_cast<const Line*>(a)[p + i * lda] *
                                        static_cast<const X*>(x)[p * incx]);
        y[i * incy] = sum;
    }
}

} // namespace

GemvBlocks gemv_blocks(int code_path, int offered, i64 m, i64 k, i64 ld) {
    if (offered == 1 || k == 0 || (m <= 256 && k <= 512))
        return {1, m, 1, k};
    const bool tight_lines = k % 64 != 0 && ld < round_up(k, 64);
    const i64 row_granule = tight_lines ? 64 : code_path == path::AVX512 ? 16 : 8;
    const i64 inner_granule = code_path == path::AVX512 ? 64 : code_path == path::AVX2 ? 32 : 16;

    const i64 rows = round_up(m / std::clamp<i64>(m / 64, 1, offered), row_granule);
    const i64 row_blocks = std::min<i64>(ceil_div(m, rows), offered);
    const i64 spare = offered / row_blocks;
    const i64 depth = round_up(k / std::clamp<i64>(k / LEAST_INNER_BLOCK, 1, spare), inner_granule);
    return {int(row_blocks), rows, int(std::min(ceil_div(k, depth), spare)), depth};
}

} // namespace vorn

using namespace vorn;

void vorn_blas_gemv_s8u8s32(const char* trans, const char* offsetc, const i64* m, const i64* k,
                            const float* alpha, const void* a, const i64* lda,
                            const std::int8_t* ao, const void* x, const i64* incx,
                            const std::int8_t* xo, const float* beta, std::int32_t* y,
                            const i64* incy, const std::int32_t* co, i64 shape) {
    const char* vector = static_cast<const char*>(x);
    Buffer copy;
    if (*incx != 1 && *k > 0) {
        copy = Buffer(*k, 64);
        if (!copy) {
            const auto product =
                shape == 0 ? strided_product<S8U8::A, S8U8::B> : strided_product<S8U8::B, S8U8::A>;
            return product(*m, *k, a, *lda, x, *incx, *beta, y, *incy);
        }
        for (i64 p = 0; p < *k; ++p)
            copy.as<char>()[p] = vector[p * *incx];
        vector = copy.as<char>();
    }
    const auto compute = [&](Share rows, Share inner, float scale, std::int32_t* out, i64 step) {
        const i64 one = 1;
        vorn_blas_xgemv_s8u8s32(trans, offsetc, &rows.count, &inner.count, alpha,
                                static_cast<const char*>(a) + rows.first * *lda + inner.first, lda,
                                ao, vector + inner.first, &one, xo, &scale, out + rows.first * step,
                                &step, co, shape);
    };

    GemvBlocks blocks = gemv_blocks(vorn_serv_cpu_detect(),
                                    vorn_serv_domain_get_max_threads(domain::BLAS), *m, *k, *lda);
    const Buffer partial_sums(*m * (blocks.inner_blocks - 1) * sizeof(std::int32_t), 64);
    if (!partial_sums)
        blocks.inner_blocks = 1;
    if (blocks.threads() == 1)
        compute({0, *m}, {0, *k}, *beta, y, *incy);
    else
        run_blocks(blocks, *m, *k, *beta, y, *incy, partial_sums.as<std::int32_t>(), compute);
}
