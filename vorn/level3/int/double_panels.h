// The four stages of an integer product through double precision, each for a block of its result:
// widen A, widen B, multiply, round back. The sums are exact, so their order doesn't show.
#pragma once

#include "kernels/round.h"
#include "level3/int/records.h"
#include "level3/share.h"
#include "level3/xdgemm.h"
#include "service/buffer_cache.h"

#include <cmath>

namespace vorn {

// Element (i, j) of op(X), with its offset.
template <class Element, class Offset>
auto widened(const char* letter, const Element* data, i64 ld, Offset offset) {
    const bool plain = is_letter(*letter, 'N');
    return [data, offset, down = plain ? 1 : ld, across = plain ? ld : 1](i64 i, i64 j) {
        return double(data[i * down + j * across] + offset);
    };
}

// Gives a block of C its last values; `sum(i, j)` is an element of the product, without alpha.
template <bool Fused, class Types, class Sum>
void round_back(const Product<Types>& p, Share rows, Share cols, const Sum& sum) {
    const auto scaled_plus = [alpha = double(p.alpha)](double x, double y) {
        return Fused ? std::fma(alpha, x, y) : alpha * x + y;
    };
    const double beta = p.beta;
    const i64 co_down = is_letter(*p.offsetc, 'C'), co_across = is_letter(*p.offsetc, 'R');
    for (i64 j = cols.first; j < cols.end(); ++j)
        for (i64 i = rows.first; i < rows.end(); ++i) {
            std::int32_t& c = p.c[i + j * p.ldc];
            const double co = p.co[i * co_down + j * co_across];
            c = round_to_int32(beta == 0 ? scaled_plus(sum(i, j), co)
                                         : scaled_plus(sum(i, j), beta * c) + co);
        }
}

// The stages of different blocks may run at the same time.
template <class Types>
class DoublePanels {
public:
    explicit DoublePanels(const Product<Types>& product) : p_(product) {}

    // Asks for the three panels, until `failed(panel, name)` says so. An empty one counts as
    // failed.
    bool allocate(int (*failed)(const void*, const char*), const char* name) {
        const auto got = [&](Buffer& panel, i64 elements) {
            panel = Buffer(elements * sizeof(double), 4096);
            return !failed(panel.get(), name);
        };
        return got(a_, p_.k * ld_) && got(b_, p_.n * ldb_) && got(c_, p_.n * ld_);
    }

    void widen_a(Share rows, Share cols) const {
        fill(a_, ld_, rows, cols, widened(p_.transa, p_.a, p_.lda, *p_.ao));
    }
    void widen_b(Share rows, Share cols) const {
        fill(b_, ldb_, rows, cols, widened(p_.transb, p_.b, p_.ldb, *p_.bo));
    }
    void multiply(Dgemm* dgemm, Share rows, Share cols) const {
        const double one = 1, zero = 0;
        dgemm("N", "N", &rows.count, &cols.count, &p_.k, &one, a_.as<double>() + rows.first, &ld_,
              b_.as<double>() + cols.first * ldb_, &ldb_, &zero,
              c_.as<double>() + rows.first + cols.first * ld_, &ld_);
    }
    template <bool Fused>
    void narrow(Share rows, Share cols) const {
        round_back<Fused>(p_, rows, cols,
                          [c = c_.as<double>(), ld = ld_](i64 i, i64 j) { return c[i + j * ld]; });
    }

private:
    // Columns at a multiple of 64 elements would fall into the same sets of the cache.
    static i64 padded(i64 rows) { return round_up(rows, 64) + 8; }

    static void fill(const Buffer& panel, i64 ld, Share rows, Share cols, auto element) {
        for (i64 j = cols.first; j < cols.end(); ++j)
            for (i64 i = rows.first; i < rows.end(); ++i)
                panel.as<double>()[i + j * ld] = element(i, j);
    }

    const Product<Types> p_;
    const i64 ld_ = padded(p_.m), ldb_ = padded(p_.k); // the first is that of A and C
    Buffer a_, b_, c_;
};

} // namespace vorn
