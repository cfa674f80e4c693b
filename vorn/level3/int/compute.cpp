#include "level3/int/compute.h"

#include "service/buffer_cache.h"
#include "service/xerbla.h"

#include <algorithm>

namespace vorn {
namespace {

constexpr float ONE = 1;

// True if there is no product to form; C is finished then.
bool finish_without_product(const Params& params, const Matrix& a, const Matrix& c,
                            const IntDesc& desc) {
    if (c.rows <= 0 || c.cols <= 0)
        return true;
    if (a.cols != 0 && params.alpha != 0)
        return false;
    desc.slot3(c, &params.beta, params.offsetc_code);
    return true;
}

// The columns of the staging matrix lie a quarter of this beyond a multiple of it.
i64 staging_ld(i64 rows, const Matrix& a) {
    const i64 unit = a.elem_size == 1 ? 2048 : 1024;
    return round_up(rows, unit) + unit / 4;
}

// Rows `first` to `first + target.rows` of the product, with alpha 1 and beta 0 or 1.
struct RowBlock {
    const DriverPath& path;
    const Params& params;
    const Matrix &a, &b;
    const Work& work;
    const IntDesc& desc;
    i64 first;
    Matrix target;

    void multiply(float beta, std::int32_t offset_kind) const {
        for (i64 p = 0, k = a.cols; p < k; p += work.kb) {
            const i64 depth = std::min(work.kb, k - p);
            multiply_k_block(p, depth, p == 0 ? beta : 1,
                             p + depth == k ? offset_kind : Params::no_offset);
        }
    }

    void multiply_k_block(i64 p, i64 depth, float beta, std::int32_t offset_kind) const {
        const i64 m = target.rows, n = target.cols;
        for (i64 j = 0; j < n; j += work.nb) {
            const i64 cols = std::min(work.nb, n - j);
            const Matrix b_panel = lines_of(work.b_panel, depth, 0, cols);
            pack_b(desc, params, block_of(b, p, depth, j, cols, path.submatrix), b_panel, p - j);

            // The first block of columns packs A as it goes, so that each strip is used while it is
            // in the cache. If no other block follows, all strips take the same place.
            const i64 step = j == 0 ? desc.blocking.m_r : m;
            for (i64 i = 0; i < m; i += step) {
                const i64 rows = std::min(step, m - i);
                const Matrix a_panel = lines_of(work.a_panel, depth, cols < n ? i : 0, rows);
                if (j == 0)
                    pack_a(desc, params, block_of(a, first + i, rows, p, depth, path.submatrix),
                           a_panel, p - (first + i));
                multiply_panels(desc, a_panel, b_panel, beta,
                                block_of(target, i, rows, j, cols, path.submatrix), offset_kind);
            }
        }
    }
};

// False if it needs a staging matrix and gets none; C is untouched then.
bool multiply_in_blocks(const DriverPath& path, const Params& params, const Matrix& a,
                        const Matrix& b, const Matrix& c, const Work& work, const IntDesc& desc) {
    const i64 ld = staging_ld(work.mb, a), size = sizeof(std::int32_t);
    const Buffer staging = params.is_unscaled() ? Buffer() : Buffer(c.cols * ld * size, 4096);
    if (!params.is_unscaled() && vorn_serv_alloc_failed(staging.get(), path.name))
        return false;

    for (i64 i = 0; i < c.rows; i += work.mb) {
        const i64 rows = std::min(work.mb, c.rows - i);
        const Matrix c_rows = block_of(c, i, rows, 0, c.cols, path.submatrix);
        if (staging) {
            const Matrix staged = describe(nullptr, rows, c.cols, staging.get(), size, ld);
            RowBlock{path, params, a, b, work, desc, i, staged}.multiply(0, Params::no_offset);
            merge_staged(params, staged, c_rows, path.rounding);
        } else {
            RowBlock{path, params, a, b, work, desc, i, c_rows}.multiply(params.beta,
                                                                         params.offsetc_code);
        }
    }
    return true;
}

} // namespace

void pack_a(const IntDesc& desc, const Params& params, const Matrix& block, Matrix panel,
            i64 diagonal) {
    desc.slot1(block, panel, &params.alpha, &diagonal, params.bo);
}

void pack_b(const IntDesc& desc, const Params& params, const Matrix& block, Matrix panel,
            i64 diagonal) {
    desc.slot2(block, panel, &ONE, &diagonal, params.ao);
}

void multiply_panels(const IntDesc& desc, const Matrix& a_panel, const Matrix& b_panel, float beta,
                     const Matrix& c, std::int32_t offset_kind) {
    desc.kernel(&ONE, a_panel, b_panel, &beta, c, c.offset, &offset_kind);
}

std::int32_t compute(const DriverPath& path, const Params& params, const Matrix& a, const Matrix& b,
                     const Matrix& c, const Work* given, const IntDesc& desc) {
    if (finish_without_product(params, a, c, desc))
        return 0;
    Work work;
    if (given)
        work = *given;
    else
        path.init_copy(a, b, desc.blocking, work);
    work.buffer = nullptr; // the caller's own is not ours to release
    work.alloc(work);
    const bool done = !vorn_serv_alloc_failed(work.buffer, path.name) &&
                      multiply_in_blocks(path, params, a, b, c, work, desc);
    work.release(work);
    if (!done)
        desc.fallback(params, a, b, c);
    return 0;
}

std::int32_t compute_packed_a(const DriverPath& path, const Params& params, const Matrix& a,
                              const Matrix& b, const Matrix& c, const Work* work,
                              const IntDesc& desc) {
    if (finish_without_product(params, a, c, desc))
        return 0;
    if (!work || !work->buffer) {
        desc.fallback(params, a, b, c);
        return 0;
    }
    const i64 k = a.cols;
    const Matrix a_panel = lines_of(work->a_panel, k, 0, c.rows);
    for (i64 j = 0; j < c.cols; j += work->nb) {
        const i64 cols = std::min(work->nb, c.cols - j);
        const Matrix b_panel = lines_of(work->b_panel, k, 0, cols);
        pack_b(desc, params, block_of(b, 0, k, j, cols, path.submatrix), b_panel, -j);
        multiply_panels(desc, a_panel, b_panel, params.beta,
                        block_of(c, 0, c.rows, j, cols, path.submatrix), params.offsetc_code);
    }
    return 0;
}

} // namespace vorn
