#include "level3/wide/dtrsm_recursive.h"

#include "kernels/dgemm/wide/routines.h"
#include "kernels/triangular/solver_routines.h"
#include "level3/wide/extreme_diagonal.h"
#include "level3/wide/plan.h"
#include "level3/xdgemm.h"
#include "service/buffer_cache.h"
#include "service/xerbla.h"

#include <algorithm>
#include <array>

using namespace vorn;
using namespace vorn::wide;

namespace {

using Level = vorn_dtrsm_block_table;

constexpr double ONE = 1, MINUS_ONE = -1;

// Of the unknowns, which run along the triangle, or of the right-hand sides, which run across it.
struct Range {
    i64 first, count;

    i64 end() const { return first + count; }
};

// The unknowns are B's rows on the left side, and its columns on the right.
template <bool Left>
struct System {
    bool upper, notrans;
    const char* diag;
    i64 m, n;
    const double* a;
    i64 lda;
    double* b;
    i64 ldb;

    static constexpr const char* side = Left ? "L" : "R";
    const char* uplo() const { return upper ? "U" : "L"; }
    const char* trans() const { return notrans ? "N" : "T"; }

    i64 order() const { return Left ? m : n; }
    i64 sides() const { return Left ? n : m; }
    // Whether the factors of a solved unknown lie in its column of the stored A.
    bool by_columns() const { return Left == notrans; }
    bool forward() const { return by_columns() != upper; }

    // The unknowns that are solved before a block, and after it.
    Range before(Range block) const { return beside(block, forward()); }
    Range after(Range block) const { return beside(block, !forward()); }
    Range beside(Range block, bool lower_indices) const {
        return lower_indices ? Range{0, block.first} : Range{block.end(), order() - block.end()};
    }
    // So many unknowns, once `done` are solved.
    Range next(i64 done, i64 count) const {
        return {forward() ? done : order() - done - count, count};
    }

    double* b_at(i64 unknown, i64 rhs) const {
        return b + (Left ? unknown + rhs * ldb : rhs + unknown * ldb);
    }

    // A diagonal block with some of the right-hand sides.
    System part(Range unknowns, Range chunk) const {
        System part = *this;
        part.m = (Left ? unknowns : chunk).count;
        part.n = (Left ? chunk : unknowns).count;
        part.a = a + unknowns.first * (lda + 1);
        part.b = b_at(unknowns.first, chunk.first);
        return part;
    }

    // Takes the solved unknowns out of the targets' equations, with `dgemm`.
    void subtract(Range solved, Range targets, Range chunk, const char* letter, auto dgemm) const {
        if (solved.count < 1 || targets.count < 1)
            return;
        const double* factors = a + (by_columns() ? targets.first + solved.first * lda
                                                  : solved.first + targets.first * lda);
        const double* x = b_at(solved.first, chunk.first);
        double* rest = b_at(targets.first, chunk.first);
        if (Left)
            dgemm(letter, "N", &targets.count, &chunk.count, &solved.count, &MINUS_ONE, factors,
                  &lda, x, &ldb, &ONE, rest, &ldb);
        else
            dgemm("N", letter, &chunk.count, &targets.count, &solved.count, &MINUS_ONE, x, &ldb,
                  factors, &lda, &ONE, rest, &ldb);
    }

    void solve_unpacked(Range unknowns, Range chunk) const {
        if (unknowns.count < 1 || chunk.count < 1)
            return;
        const System p = part(unknowns, chunk);
        vorn_blas_avx2_dtrsm_small(side, uplo(), trans(), diag, &p.m, &p.n, &ONE, p.a, &lda, p.b,
                                   &ldb);
    }
};

enum Diagonal { unit, ordinary, extreme };

struct Strips {
    SolveStrips *of_8, *of_4;
};

// By whether the side is the left, by whether the walk is forward, and by the diagonal.
constexpr Strips STRIPS[2][2][3] = {
    {{{vorn_blas_avx2_dtrsm_solve_right_bwd_unit_8, vorn_blas_avx2_dtrsm_solve_right_bwd_unit_4},
      {vorn_blas_avx2_dtrsm_solve_right_bwd_recip_8, vorn_blas_avx2_dtrsm_solve_right_bwd_recip_4},
      {vorn_blas_avx2_dtrsm_solve_right_bwd_div_8, vorn_blas_avx2_dtrsm_solve_right_bwd_div_4}},
     {{vorn_blas_avx2_dtrsm_solve_right_fwd_unit_8, vorn_blas_avx2_dtrsm_solve_right_fwd_unit_4},
      {vorn_blas_avx2_dtrsm_solve_right_fwd_recip_8, vorn_blas_avx2_dtrsm_solve_right_fwd_recip_4},
      {vorn_blas_avx2_dtrsm_solve_right_fwd_div_8, vorn_blas_avx2_dtrsm_solve_right_fwd_div_4}}},
    {{{vorn_blas_avx2_dtrsm_solve_left_bwd_unit_8, vorn_blas_avx2_dtrsm_solve_left_bwd_unit_4},
      {vorn_blas_avx2_dtrsm_solve_left_bwd_recip_8, vorn_blas_avx2_dtrsm_solve_left_bwd_recip_4},
      {vorn_blas_avx2_dtrsm_solve_left_bwd_div_8, vorn_blas_avx2_dtrsm_solve_left_bwd_div_4}},
     {{vorn_blas_avx2_dtrsm_solve_left_fwd_unit_8, vorn_blas_avx2_dtrsm_solve_left_fwd_unit_4},
      {vorn_blas_avx2_dtrsm_solve_left_fwd_recip_8, vorn_blas_avx2_dtrsm_solve_left_fwd_recip_4},
      {vorn_blas_avx2_dtrsm_solve_left_fwd_div_8, vorn_blas_avx2_dtrsm_solve_left_fwd_div_4}}}};

template <bool Left>
void solve_base(const System<Left>& system, const Level& level) {
    const i64 order = system.order(), sides = system.sides();
    const Range all{0, order};
    const Range eights{0, sides / 8 * 8}, four{eights.end(), sides % 8 / 4 * 4};
    const Range in_strips{0, four.end()};
    // The left side's strips solve whole groups only.
    const Range packed = system.next(0, Left ? order - order % SOLVER_GROUP : order);

    if (in_strips.count > 0 && packed.count > 0) {
        const Diagonal diagonal = !is_letter(*system.diag, 'N')                       ? unit
                                  : has_extreme_diagonal(system.a, order, system.lda) ? extreme
                                                                                      : ordinary;
        (diagonal == extreme ? vorn_blas_avx2_dtrsm_pack_diag : vorn_blas_avx2_dtrsm_pack_recip)(
            system.side, system.uplo(), system.trans(), system.diag, &packed.count,
            system.part(packed, in_strips).a, &system.lda, level.base_work1);
        const auto solve = [&](SolveStrips* strips, Range chunk) {
            if (chunk.count > 0)
                strips(&packed.count, &chunk.count, level.base_work1, level.base_work2,
                       system.b_at(packed.first, chunk.first), &system.ldb);
        };
        const Strips strips = STRIPS[Left][system.forward()][diagonal];
        solve(strips.of_8, eights);
        solve(strips.of_4, four);
        system.subtract(packed, system.after(packed), in_strips, system.trans(),
                        vorn_blas_avx2_dgemm_small);
    }
    system.solve_unpacked(system.after(packed), in_strips);
    system.solve_unpacked(all, {in_strips.end(), sides % 4});
}

// visit(range) for the pieces of `size` in which a count is cut, the short one last.
void for_pieces(i64 count, i64 size, auto visit) {
    for (i64 first = 0; first < count; first += size)
        visit(Range{first, std::min(size, count - first)});
}

template <bool Left>
void solve_recursive(const System<Left>& system, bool trans_t, i64 level, i64 last,
                     const Level* table, vorn_dtrsm_context* context) {
    const Level& own = table[level];
    const bool at_base =
        level == last || system.order() <= (Left ? table[last].m_block : table[last].n_block);
    SolveBlocks* const solve =
        at_base
            ? (Left ? vorn_blas_avx2_dtrsm_base_left : vorn_blas_avx2_dtrsm_base_right)
            : (Left ? vorn_blas_avx2_dtrsm_recursive_left : vorn_blas_avx2_dtrsm_recursive_right);
    const auto update = [&](auto... arguments) {
        if (!context)
            return vorn_blas_avx2_xdgemm(arguments...);
        vorn_blas_avx2_dtrsm_sync_hook(0, 0, 0, context);
        vorn_blas_avx2_dtrsm_update_hook(arguments..., context->tag, context);
    };
    const char* const letter = system.notrans ? "N" : trans_t ? "T" : "C";
    // A block either hands its solutions to all that follow, or fetches those of all before it.
    const bool hands_on = system.by_columns() == (own.row_panel == 0);

    const auto step = [&](Range positions, Range chunk) {
        const Range block = system.next(positions.first, positions.count);
        if (!hands_on)
            system.subtract(system.before(block), block, chunk, letter, update);
        const System<Left> p = system.part(block, chunk);
        solve(&p.upper, &p.notrans, &trans_t, p.diag, &p.m, &p.n, &ONE, p.a, &p.lda, p.b, &p.ldb,
              at_base ? last : level + 1, &last, table, context);
        if (hands_on)
            system.subtract(block, system.after(block), chunk, letter, update);
    };
    // On either side, the pieces of B's columns are the outer loop.
    for_pieces(system.n, own.n_block, [&](Range columns) {
        for_pieces(system.m, own.m_block == -1 ? system.m : own.m_block,
                   [&](Range rows) { Left ? step(rows, columns) : step(columns, rows); });
    });
}

// The diagonal blocks of the two levels.
std::array<i64, 2> diagonal_blocks(bool left, i64 m, i64 n) {
    const i64 order = left ? m : n;
    if (order < 256)
        return {256, 256};
    if (order < (left ? 4096 : 512))
        return {128, 128};
    if (order < 2048 || (order < 4096 && m < 200))
        return {128, 32};
    return {512, 128};
}

} // namespace

void vorn_blas_avx2_dtrsm_recursive_driver(const char* side, const char* uplo, const char* transa,
                                           const char* diag, const i64* m, const i64* n,
                                           const double* alpha, const double* a, const i64* lda,
                                           double* b, const i64* ldb) {
    if (*m < 1 || *n < 1)
        return;
    if (*alpha == 0)
        return vorn_blas_avx2_dgemm_scale_c(m, n, alpha, b, ldb);
    const bool left = is_letter(*side, 'L'), upper = is_letter(*uplo, 'U');
    const bool notrans = is_letter(*transa, 'N'), trans_t = is_letter(*transa, 'T');

    constexpr i64 last = 1, chunk = 512;
    constexpr i64 copy_offset = 768, triangle_offset = 1664;
    constexpr i64 slack = 2 * PAGE + 2 * HUGE_PAGE + copy_offset + triangle_offset;
    const std::array blocks = diagonal_blocks(left, *m, *n);
    const i64 order = blocks[last];
    const i64 copy_size = 1024 * order, triangle_size = 8 * order * round_up(order / 2 + 2, 12);
    const Buffer buffer(triangle_size + copy_size + slack, BUFFER_ALIGNMENT);
    if (vorn_serv_alloc_failed(buffer.get(), "DTRSM"))
        return vorn_blas_avx2_dtrsm_small(side, uplo, transa, diag, m, n, alpha, a, lda, b, ldb);
    char* const copy = align_up(buffer.get(), PAGE) + copy_offset;
    char* const triangle = align_up(copy + copy_size, HUGE_PAGE) + triangle_offset;

    Level table[last + 1];
    for (i64 i = 0; i <= last; ++i)
        table[i] = {.m_block = left ? blocks[i] : chunk,
                    .n_block = left ? chunk : blocks[i],
                    .row_panel = left != notrans,
                    .base_work1 = reinterpret_cast<double*>(triangle),
                    .base_work2 = reinterpret_cast<double*>(copy)};
    vorn_blas_avx2_dgemm_scale_c(m, n, alpha, b, ldb);
    (left ? vorn_blas_avx2_dtrsm_recursive_left : vorn_blas_avx2_dtrsm_recursive_right)(
        &upper, &notrans, &trans_t, diag, m, n, &ONE, a, lda, b, ldb, 0, &last, table, nullptr);
}

#define VORN_SOLVE_BLOCKS(recursive, base, left)                                                   \
    void recursive(const bool* upper, const bool* notrans, const bool* trans_t, const char* diag,  \
                   const i64* m, const i64* n, const double*, const double* a, const i64* lda,     \
                   double* b, const i64* ldb, i64 level, const i64* last, const Level* table,      \
                   vorn_dtrsm_context* context) {                                                  \
        solve_recursive<left>({*upper, *notrans, diag, *m, *n, a, *lda, b, *ldb}, *trans_t, level, \
                              *last, table, context);                                              \
    }                                                                                              \
    void base(const bool* upper, const bool* notrans, const bool*, const char* diag, const i64* m, \
              const i64* n, const double*, const double* a, const i64* lda, double* b,             \
              const i64* ldb, i64 level, const i64*, const Level* table, vorn_dtrsm_context*) {    \
        solve_base<left>({*upper, *notrans, diag, *m, *n, a, *lda, b, *ldb}, table[level]);        \
    }

VORN_SOLVE_BLOCKS(vorn_blas_avx2_dtrsm_recursive_left, vorn_blas_avx2_dtrsm_base_left, true)
VORN_SOLVE_BLOCKS(vorn_blas_avx2_dtrsm_recursive_right, vorn_blas_avx2_dtrsm_base_right, false)

void vorn_blas_avx2_dtrsm_sync_hook(i64, i64, i64, vorn_dtrsm_context*) {}

void vorn_blas_avx2_dtrsm_update_hook(const char* transa, const char* transb, const i64* m,
                                      const i64* n, const i64* k, const double* alpha,
                                      const double* a, const i64* lda, const double* b,
                                      const i64* ldb, const double* beta, double* c, const i64* ldc,
                                      std::int32_t, vorn_dtrsm_context*) {
    vorn_blas_avx2_xdgemm(transa, transb, m, n, k, alpha, a, lda, b, ldb, beta, c, ldc);
}
