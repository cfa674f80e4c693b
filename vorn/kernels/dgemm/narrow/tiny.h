// C += alpha * op(A) * op(B) for a depth that is known when compiling: one pass over each pair of
// columns of C. The lanes are rows, so `S` doesn't show in the result.
#pragma once

#include "kernels/dgemm/narrow/call.h"

namespace vorn {
namespace {

template <class S, int K, class A>
void tiny_product(const DgemmCall& call, A a, Strided<const double> b) {
    cut<2>(call.n, [&](i64 j, auto columns) {
        constexpr Alpha other_alpha = K > 1 ? Alpha::on_sum : Alpha::on_factors;
        const auto c = Dense{call.c, call.ldc}.from(0, j);
        if (call.alpha == 1)
            update_pass<S, K, columns()>(call.m, a, 1.0, b.from(0, j), c);
        else
            update_pass<S, K, columns(), other_alpha>(call.m, a, call.alpha, b.from(0, j), c);
    });
}

template <class S, int K>
void tiny(const DgemmCall& call) {
    if (call.alpha == 0 || call.k == 0)
        return scale<S>(call.m, call.n, call.beta, Dense{call.c, call.ldc});
    if (call.m < 1 || call.beta != 1)
        return;
    const auto letter = [](const char* trans) { return trans ? *trans : 'T'; };
    const auto b = columns_of(letter(call.transb), call.b, call.ldb);
    if (is_letter(letter(call.transa), 'N'))
        tiny_product<S, K>(call, Dense{call.a, call.lda}, b);
    else
        tiny_product<S, K>(call, Strided{call.a, call.lda, 1}, b);
}

} // namespace
} // namespace vorn
