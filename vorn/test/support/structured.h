// One triangular or symmetric operation: its operands, its records and the result of a plain loop.
//
//     for (const Task& task : with_all_letters({.op = Params::dtrsm, .m = 9, .n = 5, .alpha = -2}))
//     {
//         Operation operation(task);
//         Records records = operation.records();
//         desc.driver(records.params, records.a, records.b, records.c_or_null(), nullptr, desc);
//         ASSERT_TRUE(operation.is_exact());
//     }
#pragma once

#include "level3/wide/records.h"
#include "support/doubles.h"

#include <optional>
#include <ostream>
#include <vector>

namespace vorn::test {

using wide::Params;

constexpr Params::Op STRUCTURED_OPS[] = {Params::dsymm, Params::dsyrk, Params::dsyr2k,
                                         Params::dtrmm, Params::dtrsm, Params::dgemmt};

// What an operation doesn't have is ignored.
struct Task {
    Params::Op op;
    char side = 'L', uplo = 'U', transa = 'N', transb = 'N', diag = 'N';
    i64 m = 0, n = 0, k = 0; // the result is m x n, but a rank update's is m x m, over k steps
    double alpha = 1, beta = 0;
    i64 first_row = 0; // a rank update leaves the rows of C before this one out

    bool is_triangular() const { return op == Params::dtrmm || op == Params::dtrsm; }
    bool is_rank_update() const { return !is_triangular() && op != Params::dsymm; }
    bool is_left() const { return is_letter(side, 'L'); }
    bool is_upper() const { return is_letter(uplo, 'U'); }
    bool is_unit() const { return is_triangular() && !is_letter(diag, 'N'); }
    // Of the triangle, be it A's or C's.
    i64 order() const { return is_left() || is_rank_update() ? m : n; }

    friend std::ostream& operator<<(std::ostream& out, const Task& task);
};

// The task with every side, triangle, transposition (N, T) and diagonal that its operation has.
std::vector<Task> with_all_letters(const Task& task);

// The arguments of one call through a descriptor. They point into their Operation.
struct Records {
    Params params;
    Matrix a, b, c;
    i64 offset; // of a rank update: the task's first row

    const Matrix* c_or_null() const {
        return params.op == Params::dtrmm || params.op == Params::dtrsm ? nullptr : &c;
    }
};

// The data are small integers, a solve's diagonal is -1 or 2, and its B is made from a known X.
// NaN stands wherever nothing may be read: in A's other triangle, a unit diagonal and the gaps, in
// C under beta 0, in A and B under alpha 0.
class Operation {
public:
    explicit Operation(const Task& task);
    Operation(const Operation&) = delete;

    // Fresh ones for each call: the drivers write into them.
    Records records() const;
    // DSYR2K's second call: B times the transposed A, with beta 1.
    Records records_of_second_product() const;

    // Multiplies one equation of a non-unit solve by a power of two; X stays what it is.
    void scale_equation(i64 index, double factor);

    // B or C.
    Stored& result() { return task.is_triangular() ? b : c; }
    const Stored& result() const { return task.is_triangular() ? b : c; }
    // Whether the result is that of the plain loop, and all else unchanged. It names the task.
    testing::AssertionResult is_exact() const;

    const Task task;
    // The factors as the (first) product sees them: DSYR2K's `b` is k x m. DSYRK's `b` is empty, as
    // is the `c` of an operation that overwrites B.
    Stored a, b, c;

private:
    void prepare_triangle();
    void prepare_rank_update();
    Records records_with(Matrix first, Matrix second) const;

    std::optional<Stored> expected_, old_a_, old_b_;
};

// Other data for a test of the roundings: every element that isn't NaN becomes the next value.
void refill(Stored& x, double (*next)());

} // namespace vorn::test
