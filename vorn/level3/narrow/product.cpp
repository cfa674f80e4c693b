#include "level3/narrow/product.h"

#include <algorithm>

namespace vorn::narrow {

Product Product::rows(i64 first, i64 most) const {
    Product part = *this;
    part.m = std::min(most, m - first);
    part.a += a_is_plain() ? first : first * lda;
    part.c += first;
    return part;
}

Product Product::columns(i64 first, i64 most) const {
    Product part = *this;
    part.n = std::min(most, n - first);
    part.b += b_is_plain() ? first * ldb : first;
    part.c += first * ldc;
    return part;
}

Product Product::steps(i64 first, i64 most) const {
    Product part = *this;
    part.k = std::min(most, k - first);
    part.a += a_is_plain() ? first * lda : first;
    part.b += b_is_plain() ? first : first * ldb;
    if (first > 0)
        part.beta = 1;
    return part;
}

void Product::apply_beta(DgemmScale* scale_c, bool kernels_overwrite) {
    if (beta == 1 || (beta == 0 && kernels_overwrite && alpha != 0))
        return;
    scale_c(&m, &n, &beta, c, &ldc);
    beta = 1;
}

} // namespace vorn::narrow
