// The panel kernel of paths 3 to 0: one strip of B stays in the cache while all of A passes it.
// Beside its panels (copies.h), a trait `K` has
//
//     order                   of the sums in every tile
//     schedule(cols)          the prefetches for a strip of so many columns
//     doubles(cols)           whether such a strip is first written to `work`, each value twice
//
// and may replace the members of `ByColumns`.
#pragma once

#include "kernels/dgemm/narrow/copies.h"
#include "kernels/dgemm/panel_kernel.h"

namespace vorn {
namespace {

struct ByColumns {
    using S = Sse;
    static constexpr int k_r = 4;
    static constexpr Order order = one_chain;
    static constexpr CopySchedule doubling{};
    static constexpr Stream fronts{}; // of A and of the strip of B, once for each strip

    static constexpr bool doubles(int) { return false; }
};

// For a multiple of 4 values. They may lie in the second half of `to`.
template <CopySchedule P>
[[gnu::noinline]] void write_twice(i64 count, const double* from, double* to) {
    for (i64 i = 0; i < count; i += 4) {
        if (i % 8 == 0)
            ask_for<P.source>(from + i, 1);
        ask_for<P.panel>(to + 2 * i, 1);
#pragma GCC unroll 4
        for (int j = 0; j < 4; ++j)
            Sse::store(to + 2 * (i + j), Sse::all(from[i + j]));
    }
}

// `AStrips` are K's, or only the whole ones among them. `Update` says what becomes of C.
template <class K, class AStrips, class Update>
struct ColumnKernel {
    AStrips a_strips;
    i64 m, k;
    const double* a;
    double* c;
    i64 ldc;
    Update update;
    double* work = nullptr;

    template <class BStrip>
    void multiply(BStrip cols, const double* b) const {
        constexpr bool doubled = K::doubles(BStrip::lines);
        using S = std::conditional_t<doubled, RepeatedB<typename K::S>, typename K::S>;
        if constexpr (doubled) {
            write_twice<K::doubling>(k * BStrip::width, b, work);
            b = work;
        }
        ask_for<K::fronts>(a, 1), ask_for<K::fronts>(b, 1);
        a_strips.each(m, k, [&]<class AStrip>(AStrip rows) {
            panel_tile<S, AStrip, BStrip, K::order, K::schedule(BStrip::lines)>(
                k, a + rows.place, b, c + rows.first + cols.first * ldc, ldc, update, 0);
        });
    }

    void with_panel(i64 n, const double* b, const i64* stride = nullptr) const {
        strips_at<typename K::StripsOfB>(stride).each(
            n, k, [&](auto cols) { multiply(cols, b + cols.place); });
    }

    // Packs op(B), which has `depth` steps, strip by strip into `work`.
    void in_place(i64 n, i64 depth, char transb, const double* b, i64 ldb) const {
        typename K::StripsOfB{}.each(n, k, [&]<class BStrip>(BStrip cols) {
            double* strip = work + (K::doubles(BStrip::lines) ? k * BStrip::width : 0);
            if (is_letter(transb, 'N'))
                fill_strip<Sse, true, BStrip>(depth, k, b + cols.first * ldb, ldb, Copy{}, strip);
            else
                fill_strip<Sse, false, BStrip>(depth, k, b + cols.first, ldb, Copy{}, strip);
            multiply(cols, strip);
        });
    }
};

enum class PlaceOfB { packed, in_place };

} // namespace
} // namespace vorn

// K::KernelStrips are the strips of A that the kernel takes.
#define VORN_SPACED_KERNEL(name, K, place, beta)                                                   \
    void name(const char*, const char* transb, const i64* m, const i64* n, const i64* k,           \
              const double*, const double* a, const i64* lda, const double* b, const i64* ldb,     \
              const double*, double* c, const i64* ldc, double* work) {                            \
        const ColumnKernel<K, K::KernelStrips, Store> kernel{                                      \
            {*lda}, *m, round_up(*k, K::k_r), a, c, *ldc, {.add = beta == Beta::one}, work};       \
        if constexpr (place == PlaceOfB::packed)                                                   \
            kernel.with_panel(*n, b, ldb);                                                         \
        else                                                                                       \
            kernel.in_place(*n, *k, *transb, b, *ldb);                                             \
    }
