#include "support/structured.h"

#include <cmath>
#include <string_view>
#include <utility>

namespace vorn::test {
namespace {

char opposite(char letter) {
    return is_letter(letter, 'N') ? 'T' : 'N';
}

Stored make_a(const Task& task) {
    return Stored(task.op == Params::dsymm ? 'N' : task.transa, task.order(),
                  task.is_rank_update() ? task.k : task.order(), {.gap = 1});
}

Stored make_b(const Task& task) {
    if (!task.is_rank_update())
        return Stored('N', task.m, task.n, {.gap = 2});
    return Stored(task.op == Params::dgemmt ? task.transb : opposite(task.transa), task.k,
                  task.op == Params::dsyrk ? 0 : task.m, {.gap = 2});
}

Stored make_c(const Task& task) {
    const i64 cols = task.is_triangular() ? 0 : task.is_rank_update() ? task.m : task.n;
    return Stored('N', task.m, cols, {.gap = 3});
}

template <class Visit>
void for_elements(const Stored& x, Visit visit) {
    for (i64 j = 0; j < x.cols; ++j)
        for (i64 i = 0; i < x.rows; ++i)
            visit(i, j);
}

Stored transposed(const Stored& x) {
    Stored result('N', x.cols, x.rows);
    for_elements(x, [&](i64 i, i64 j) { result.set(j, i, x(i, j)); });
    return result;
}

// The whole matrix that the stored triangle stands for.
Stored completed(const Task& task, const Stored& a, bool upper) {
    Stored whole('N', a.rows, a.cols);
    for_elements(a, [&](i64 i, i64 j) {
        if (i == j)
            whole.set(i, j, task.is_unit() ? 1 : a(i, j));
        else
            whole.set(i, j, (i < j) == upper ? a(i, j) : task.is_triangular() ? 0 : a(j, i));
    });
    return whole;
}

Matrix describe_as_is(const Stored& x) {
    return describe(&x.letter, x.rows, x.cols, x.data(), sizeof(double), x.ld);
}

Matrix describe_transposed(const Stored& x) {
    const char letter = opposite(x.letter);
    return describe(&letter, x.cols, x.rows, x.data(), sizeof(double), x.ld);
}

} // namespace

std::ostream& operator<<(std::ostream& out, const Task& task) {
    return out << "operation " << task.op << ", side " << task.side << ", uplo " << task.uplo
               << ", trans " << task.transa << task.transb << ", diag " << task.diag << ", m "
               << task.m << ", n " << task.n << ", k " << task.k << ", alpha " << task.alpha
               << ", beta " << task.beta << ", first row " << task.first_row;
}

std::vector<Task> with_all_letters(const Task& task) {
    std::vector<Task> tasks{task};
    const auto vary = [&](char Task::*letter, std::string_view values) {
        for (Task each : std::exchange(tasks, {}))
            for (const char value : values) {
                each.*letter = value;
                tasks.push_back(each);
            }
    };
    vary(&Task::uplo, "UL");
    if (!task.is_rank_update())
        vary(&Task::side, "LR");
    if (task.op != Params::dsymm)
        vary(&Task::transa, "NT");
    if (task.op == Params::dgemmt)
        vary(&Task::transb, "NT");
    if (task.is_triangular())
        vary(&Task::diag, "NU");
    return tasks;
}

Operation::Operation(const Task& task)
    : task(task), a(make_a(task)), b(make_b(task)), c(make_c(task)) {
    if (task.alpha != 0) {
        a.fill(small_integers);
        b.fill(small_integers);
    }
    // Also the triangle that a rank update leaves alone: a sum with NaN wouldn't show there.
    if (task.beta != 0)
        c.fill(small_integers);
    expected_.emplace(result());
    task.is_rank_update() ? prepare_rank_update() : prepare_triangle();
    old_a_.emplace(a);
    old_b_.emplace(b);
}

void Operation::prepare_triangle() {
    const bool upper = task.is_upper() == is_letter(a.letter, 'N');
    for_elements(a, [&](i64 i, i64 j) {
        if (i == j ? task.is_unit() : (i < j) != upper)
            a.set(i, j, NOT_A_NUMBER);
        else if (i == j && task.op == Params::dtrsm && task.alpha != 0)
            a.set(i, j, a(i, j) < 0 ? -1 : 2);
    });
    const Stored whole = completed(task, a, upper);
    const auto multiply = [&](double alpha, const Stored& x, double beta, Stored& product) {
        task.is_left() ? plain_product(alpha, whole, x, beta, product)
                       : plain_product(alpha, x, whole, beta, product);
    };
    if (task.op != Params::dtrsm || task.alpha == 0)
        return multiply(task.alpha, b, task.is_triangular() ? 0 : task.beta, *expected_);
    const Stored x = b;
    multiply(1, x, 0, b);
    for_elements(x, [&](i64 i, i64 j) { expected_->set(i, j, task.alpha * x(i, j)); });
}

void Operation::prepare_rank_update() {
    plain_product(task.alpha, a, task.op == Params::dsyrk ? transposed(a) : b, task.beta,
                  *expected_);
    if (task.op == Params::dsyr2k)
        plain_product(task.alpha, transposed(b), transposed(a), 1, *expected_);
    for_elements(c, [&](i64 i, i64 j) {
        if (i < task.first_row || (task.is_upper() ? i > j : i < j))
            expected_->set(i, j, c(i, j));
    });
}

Records Operation::records_with(Matrix first, Matrix second) const {
    Records records{{.uplo = &task.uplo,
                     .transa = &a.letter,
                     .transb = &b.letter,
                     .alpha = task.alpha,
                     .beta = task.beta,
                     .uplo_code = !task.is_upper(),
                     .transa_code = transposition_code(&a.letter),
                     .transb_code = transposition_code(&b.letter),
                     .op = task.op},
                    first,
                    second,
                    describe(nullptr, c.rows, c.cols, c.data(), sizeof(double), c.ld),
                    task.first_row};
    const std::int32_t triangle = task.is_upper() ? Matrix::upper : Matrix::lower;
    if (task.is_rank_update()) {
        records.c.flags |= triangle;
        for (Matrix* matrix : {&records.a, &records.c})
            *matrix = matrix->block(task.first_row, task.m - task.first_row, 0, matrix->cols);
        return records;
    }
    records.params.side = &task.side;
    records.params.side_code = !task.is_left();
    records.a.flags |= triangle | (task.is_unit() ? Matrix::unit_diagonal : 0);
    if (task.is_triangular()) {
        records.params.diag = &task.diag;
        records.params.diag_code = !task.is_unit();
    }
    return records;
}

Records Operation::records() const {
    return records_with(describe_as_is(a),
                        task.op == Params::dsyrk ? describe_transposed(a) : describe_as_is(b));
}

Records Operation::records_of_second_product() const {
    Records records = records_with(describe_transposed(b), describe_transposed(a));
    records.params.beta = 1;
    return records;
}

void Operation::scale_equation(i64 index, double factor) {
    for (Stored* x : {&a, &b})
        for_elements(*x, [&](i64 i, i64 j) {
            if ((task.is_left() ? i : j) == index)
                x->set(i, j, factor * (*x)(i, j));
        });
    old_a_.emplace(a);
}

testing::AssertionResult Operation::is_exact() const {
    if (auto same = equal(result(), *expected_); !same)
        return same << " in the result of " << task;
    if (auto same = same_bits(a, *old_a_); !same)
        return same << " in the A of " << task;
    if (!task.is_triangular())
        if (auto same = same_bits(b, *old_b_); !same)
            return same << " in the B of " << task;
    return testing::AssertionSuccess();
}

void refill(Stored& x, double (*next)()) {
    for_elements(x, [&](i64 i, i64 j) {
        if (!std::isnan(x(i, j)))
            x.set(i, j, next());
    });
}

} // namespace vorn::test
