#include "level3/int/double_road.h"

#include "level3/int/double_panels.h"
#include "service/threads.h"
#include "service/xerbla.h"

#include <algorithm>

namespace vorn {
namespace {

// A team that is smaller than the grid takes its blocks in turn.
template <class Stage>
void on_grid(Grid grid, i64 rows, i64 cols, const Stage& stage) {
    const int blocks = grid.rows * grid.cols;
#pragma omp parallel for num_threads(team_size(blocks)) schedule(static, 1)
    for (int block = 0; block < blocks; ++block)
        stage(even_share(rows, grid.rows, block % grid.rows),
              even_share(cols, grid.cols, block / grid.rows));
}

template <class Types>
void element_by_element(const Product<Types>& p) {
    const auto a = widened(p.transa, p.a, p.lda, *p.ao);
    const auto b = widened(p.transb, p.b, p.ldb, *p.bo);
    round_back<false>(p, {0, p.m}, {0, p.n}, [&](i64 i, i64 j) {
        double sum = 0;
        for (i64 l = 0; l < p.k; ++l)
            sum += a(i, l) * b(l, j);
        return sum;
    });
}

// False, with C as it was, if a panel can't be had.
template <class Types>
bool ran_with_panels(const Product<Types>& p) {
    DoublePanels<Types> panels(p);
    if (!panels.allocate(vorn_serv_alloc_failed, Types::name))
        return false;
    const int offered = vorn_serv_domain_get_max_threads(domain::BLAS);
    on_grid(conversion_grid(offered, p.m, p.k), p.m, p.k,
            [&](Share rows, Share cols) { panels.widen_a(rows, cols); });
    on_grid(conversion_grid(offered, p.k, p.n), p.k, p.n,
            [&](Share rows, Share cols) { panels.widen_b(rows, cols); });
    on_grid(product_grid(offered, vorn_serv_get_num_stripes(), p.m, p.n), p.m, p.n,
            [&](Share rows, Share cols) { panels.multiply(vorn_blas_xdgemm, rows, cols); });
    on_grid(conversion_grid(offered, p.m, p.n), p.m, p.n,
            [&](Share rows, Share cols) { panels.template narrow<false>(rows, cols); });
    return true;
}

} // namespace

Grid conversion_grid(int offered, i64 rows, i64 cols) {
    constexpr i64 least_side = 50;
    const int across = int(std::clamp<i64>(cols / least_side, 1, offered));
    return {int(std::clamp<i64>(rows / least_side, 1, offered / across)), across};
}

Grid product_grid(int offered, int stripes, i64 m, i64 n) {
    const i64 columns_for_each = m < 144 ? 4 : m < 288 ? 2 : 1;
    const int threads = int(std::clamp<i64>(n / columns_for_each, 1, offered));
    if (stripes >= 1) {
        const int rows = std::min(threads, stripes);
        return {rows, threads / rows};
    }
    Grid grid{1, threads};
    const bool many_columns = n / threads > 192;
    while (grid.cols % 2 == 0 && grid.rows < 4 && m / grid.rows / 2 >= 72 &&
           (many_columns || n / grid.cols <= 96))
        grid = {grid.rows * 2, grid.cols / 2};
    return grid;
}

} // namespace vorn

using namespace vorn;

void vorn_blas_gemm_s8u8s32_v1(VORN_PRODUCT_PARAMETERS(S8U8), int, int, int) {
    if (!ran_with_panels(VORN_PRODUCT(S8U8)))
        vorn_blas_gemm_s8u8s32_direct(VORN_PRODUCT_ARGUMENTS);
}

void vorn_blas_gemm_s16s16s32_v1(VORN_PRODUCT_PARAMETERS(S16S16), int, int, int) {
    if (!ran_with_panels(VORN_PRODUCT(S16S16)))
        vorn_blas_gemm_s16s16s32_direct(VORN_PRODUCT_ARGUMENTS);
}

void vorn_blas_gemm_s8u8s32_direct(VORN_PRODUCT_PARAMETERS(S8U8)) {
    element_by_element(VORN_PRODUCT(S8U8));
}

void vorn_blas_gemm_s16s16s32_direct(VORN_PRODUCT_PARAMETERS(S16S16)) {
    element_by_element(VORN_PRODUCT(S16S16));
}
