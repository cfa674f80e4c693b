#include "support/doubles.h"

#include <cmath>
#include <cstring>
#include <random>
#include <vector>

namespace vorn::test {
namespace {

std::mt19937_64 generator;

// Of the array as it is stored.
struct Extent {
    i64 rows, cols;
};

Extent stored_extent(char letter, i64 rows, i64 cols) {
    return is_letter(letter, 'N') ? Extent{rows, cols} : Extent{cols, rows};
}

i64 cell_count(Extent extent, i64 ld) {
    return extent.rows > 0 && extent.cols > 0 ? (extent.cols - 1) * ld + extent.rows : 0;
}

// An array may lie at an address that is no multiple of 8.
double read(const double* cell) {
    double value;
    std::memcpy(&value, cell, sizeof value);
    return value;
}

testing::AssertionResult compare(const Stored& actual, const Stored& expected, bool signs_of_zero) {
    for (i64 j = 0; j < actual.cols; ++j)
        for (i64 i = 0; i < actual.rows; ++i) {
            const double x = actual(i, j), y = expected(i, j);
            const bool same = x == y && (!signs_of_zero || std::signbit(x) == std::signbit(y));
            if (!same && !(std::isnan(x) && std::isnan(y)))
                return testing::AssertionFailure()
                       << "element (" << i << ", " << j << ") of " << actual.rows << " x "
                       << actual.cols << " is " << x << ", not " << y;
        }
    if (!actual.gaps_are_untouched())
        return testing::AssertionFailure() << "a gap between two columns was written";
    return testing::AssertionSuccess();
}

} // namespace

double small_integers() {
    return double(generator() % 7) - 3;
}

double random_reals() {
    const double magnitude = std::generate_canonical<double, 53>(generator);
    return generator() % 2 ? magnitude : -magnitude;
}

Stored::Stored(char letter, i64 rows, i64 cols, Storage storage)
    : letter(letter), rows(rows), cols(cols),
      ld(std::max<i64>(1, stored_extent(letter, rows, cols).rows + storage.gap)), storage_(storage),
      cells_(cell_count(stored_extent(letter, rows, cols), ld), NOT_A_NUMBER, storage.placement) {}

Stored::Stored(const Stored& other) : Stored(other.letter, other.rows, other.cols, other.storage_) {
    std::memcpy(data(), other.data(), cells_.size_bytes());
}

double* Stored::cell(i64 i, i64 j) const {
    return data() + (is_letter(letter, 'N') ? i + j * ld : j + i * ld);
}

double Stored::operator()(i64 i, i64 j) const {
    return read(cell(i, j));
}

void Stored::set(i64 i, i64 j, double value) {
    std::memcpy(cell(i, j), &value, sizeof value);
}

Stored& Stored::fill(const std::function<double()>& next) {
    for (i64 j = 0; j < cols; ++j)
        for (i64 i = 0; i < rows; ++i)
            set(i, j, next());
    return *this;
}

bool Stored::gaps_are_untouched() const {
    const i64 used = stored_extent(letter, rows, cols).rows;
    for (i64 column = 0; column + ld < std::ssize(cells_); column += ld)
        for (i64 i = used; i < ld; ++i)
            if (std::memcmp(data() + column + i, &NOT_A_NUMBER, sizeof(double)) != 0)
                return false;
    return true;
}

void plain_product(double alpha, const Stored& a, const Stored& b, double beta, Stored& c) {
    const i64 k = alpha == 0 ? 0 : a.cols;
    for (i64 j = 0; j < c.cols; ++j) {
        std::vector<double> sums(c.rows);
        for (i64 p = 0; p < k; ++p) {
            const double factor = b(p, j);
            for (i64 i = 0; i < c.rows; ++i)
                sums[i] += a(i, p) * factor;
        }
        for (i64 i = 0; i < c.rows; ++i)
            c.set(i, j, (k > 0 ? alpha * sums[i] : 0) + (beta == 0 ? 0 : beta * c(i, j)));
    }
}

testing::AssertionResult equal(const Stored& actual, const Stored& expected) {
    return compare(actual, expected, false);
}

testing::AssertionResult same_bits(const Stored& actual, const Stored& expected) {
    return compare(actual, expected, true);
}

} // namespace vorn::test
