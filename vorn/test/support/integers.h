// Operands for the tests of the integer products, and the plain loop that they must equal.
//
//     Integers<S8U8> x({.m = 50, .n = 9, .k = 35}, {.transa = 'T', .ao = -3, .beta = 1});
//     const auto expected = x.plain_product();
//     x.call(vorn_blas_xgemm_s8u8s32, 1, 1, 1);
//     EXPECT_TRUE(x.c_is(expected));
#pragma once

#include "level3/int/records.h"
#include "support/guarded.h"

#include <gtest/gtest.h>

#include <ostream>
#include <vector>

namespace vorn::test {

struct IntShape {
    i64 m, n, k;
};

struct IntArguments {
    char transa = 'N', transb = 'N', offsetc = 'F';
    int ao = 0, bo = 0;
    float alpha = 1, beta = 0;
    i64 gap = 3; // between the columns of each matrix
};

std::ostream& operator<<(std::ostream& out, const IntShape& shape);
std::ostream& operator<<(std::ostream& out, const IntArguments& arguments);

// N and T, F, C and R, each offset 0 or not, and five pairs of alpha and beta: 240 in all.
std::vector<IntArguments> all_int_arguments();
// Ten of them for larger shapes: each pair of alpha and beta, with offsets and without.
std::vector<IntArguments> some_int_arguments();

// Each array ends at a protected page. They begin with random values, the same in every run: no sum
// of two products leaves 16 bits in the 8-bit product, no result leaves 32 bits for k up to 10000,
// C is even, and no value of co is 0. For S8U8 and S16S16.
template <class Types>
class Integers {
public:
    using Cells = std::vector<std::int32_t>; // of C as it is stored, with its gaps

    explicit Integers(IntShape shape, IntArguments arguments = {});
    Integers(const Integers&) = delete;

    // Of op(A), op(B) and C.
    typename Types::A& a(i64 i, i64 p) const;
    typename Types::B& b(i64 p, i64 j) const;
    std::int32_t& c(i64 i, i64 j) const { return c_[i + j * product.ldc]; }
    std::span<std::int32_t> co() const { return co_; }

    // The same value in every element.
    void fill(int in_a, int in_b, std::int32_t in_c, std::int32_t in_co);

    // What C is to become: the whole formula in double precision, rounded once.
    Cells plain_product() const;

    Cells cells() const { return {c_.begin(), c_.end()}; }
    void restore(const Cells& cells);
    // Names the first cell that differs.
    testing::AssertionResult c_is(const Cells& expected) const;

    // With the 17 arguments by address, and any that follow them.
    template <class Routine, class... More>
    void call(Routine&& routine, More... more) const {
        const Product<Types>& p = product;
        routine(p.transa, p.transb, p.offsetc, &p.m, &p.n, &p.k, &p.alpha, p.a, &p.lda, p.ao, p.b,
                &p.ldb, p.bo, &p.beta, p.c, &p.ldc, p.co, more...);
    }

private:
    IntArguments arguments_;
    typename Types::Offset ao_, bo_;
    Guarded<typename Types::A> a_;
    Guarded<typename Types::B> b_;
    Guarded<std::int32_t> c_, co_;

public:
    const Product<Types> product; // points into this object
};

} // namespace vorn::test
