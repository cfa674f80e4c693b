#include "support/integers.h"

#include "kernels/round.h"

#include <algorithm>
#include <random>

namespace vorn::test {
namespace {

constexpr std::pair<float, float> SCALES[] = {{1, 0}, {1, 1}, {-1, 0}, {2, 0.5}, {0, 2}};

// op(X) of rows x cols, as it is stored.
struct Layout {
    Layout(char letter, i64 rows, i64 cols, i64 gap) {
        if (!is_letter(letter, 'N'))
            std::swap(rows, cols);
        ld = std::max<i64>(1, rows + gap);
        cells = rows > 0 && cols > 0 ? (cols - 1) * ld + rows : 0;
    }
    i64 ld, cells;
};

i64 position(char letter, i64 i, i64 j, i64 ld) {
    return is_letter(letter, 'N') ? i + j * ld : j + i * ld;
}

// Which value of co belongs to an element.
i64 offset_position(char letter, i64 i, i64 j) {
    return is_letter(letter, 'C') ? i : is_letter(letter, 'R') ? j : 0;
}

// One of the `count` values that begin at `lowest` and lie `step` apart.
template <class T>
void fill_randomly(std::span<T> cells, int lowest, unsigned count, int step = 1) {
    static std::minstd_rand generator;
    for (T& cell : cells)
        cell = T(lowest + int(unsigned(generator()) % count) * step);
}

} // namespace

std::ostream& operator<<(std::ostream& out, const IntShape& shape) {
    return out << shape.m << " x " << shape.n << " x " << shape.k;
}

std::ostream& operator<<(std::ostream& out, const IntArguments& x) {
    return out << x.transa << x.transb << x.offsetc << ", ao " << x.ao << ", bo " << x.bo
               << ", alpha " << x.alpha << ", beta " << x.beta;
}

std::vector<IntArguments> all_int_arguments() {
    std::vector<IntArguments> all;
    for (const char transa : {'N', 'T'})
        for (const char transb : {'N', 'T'})
            for (const char offsetc : {'F', 'C', 'R'})
                for (const auto& [ao, bo] : {std::pair{0, 0}, {-3, 0}, {0, 5}, {7, -2}})
                    for (const auto& [alpha, beta] : SCALES)
                        all.push_back({transa, transb, offsetc, ao, bo, alpha, beta});
    return all;
}

std::vector<IntArguments> some_int_arguments() {
    std::vector<IntArguments> some;
    for (const auto& [alpha, beta] : SCALES)
        for (const auto& [ao, bo] : {std::pair{0, 0}, {7, -2}}) {
            const std::size_t turn = some.size();
            some.push_back(
                {"NTTN"[turn % 4], "NNTT"[turn % 4], "CRRCF"[turn % 5], ao, bo, alpha, beta});
        }
    return some;
}

template <class Types>
Integers<Types>::Integers(IntShape s, IntArguments x)
    : arguments_(x), ao_(x.ao), bo_(x.bo), a_(Layout(x.transa, s.m, s.k, x.gap).cells),
      b_(Layout(x.transb, s.k, s.n, x.gap).cells), c_(Layout('N', s.m, s.n, x.gap).cells),
      co_(std::max<i64>(0, offset_position(x.offsetc, s.m - 1, s.n - 1) + 1)),
      product{.transa = &arguments_.transa,
              .transb = &arguments_.transb,
              .offsetc = &arguments_.offsetc,
              .m = s.m,
              .n = s.n,
              .k = s.k,
              .alpha = x.alpha,
              .a = a_.data(),
              .lda = Layout(x.transa, s.m, s.k, x.gap).ld,
              .ao = &ao_,
              .b = b_.data(),
              .ldb = Layout(x.transb, s.k, s.n, x.gap).ld,
              .bo = &bo_,
              .beta = x.beta,
              .c = c_.data(),
              .ldc = Layout('N', s.m, s.n, x.gap).ld,
              .co = co_.data()} {
    constexpr bool bytes = sizeof(typename Types::A) == 1;
    fill_randomly(a_, bytes ? -64 : -300, bytes ? 128 : 601);
    fill_randomly(b_, bytes ? 0 : -300, bytes ? 256 : 601);
    fill_randomly(c_, -1000, 1001, 2);
    fill_randomly(co_, -999, 1000, 2);
}

template <class Types>
typename Types::A& Integers<Types>::a(i64 i, i64 p) const {
    return a_[position(arguments_.transa, i, p, product.lda)];
}

template <class Types>
typename Types::B& Integers<Types>::b(i64 p, i64 j) const {
    return b_[position(arguments_.transb, p, j, product.ldb)];
}

template <class Types>
void Integers<Types>::fill(int in_a, int in_b, std::int32_t in_c, std::int32_t in_co) {
    std::ranges::fill(a_, in_a);
    std::ranges::fill(b_, in_b);
    std::ranges::fill(c_, in_c);
    std::ranges::fill(co_, in_co);
}

template <class Types>
auto Integers<Types>::plain_product() const -> Cells {
    const i64 m = product.m, k = product.alpha == 0 ? 0 : product.k;
    std::vector<float> left(m * k); // exact: 17 bits
    for (i64 p = 0; p < k; ++p)
        for (i64 i = 0; i < m; ++i)
            left[i + p * m] = a(i, p) + ao_;

    Cells result = cells();
    for (i64 j = 0; j < product.n; ++j) {
        std::vector<double> sums(m);
        for (i64 p = 0; p < k; ++p) {
            const double factor = b(p, j) + bo_;
#pragma omp simd
            for (i64 i = 0; i < m; ++i)
                sums[i] += left[i + p * m] * factor;
        }
        for (i64 i = 0; i < m; ++i)
            result[i + j * product.ldc] =
                round_to_int32(product.alpha * sums[i] + double(product.beta) * c(i, j) +
                               co_[offset_position(arguments_.offsetc, i, j)]);
    }
    return result;
}

template <class Types>
void Integers<Types>::restore(const Cells& cells) {
    std::ranges::copy(cells, c_.begin());
}

template <class Types>
testing::AssertionResult Integers<Types>::c_is(const Cells& expected) const {
    const auto [actual, wanted] = std::ranges::mismatch(c_, expected);
    if (actual == c_.end())
        return testing::AssertionSuccess();
    const i64 cell = actual - c_.begin();
    return testing::AssertionFailure()
           << "cell (" << cell % product.ldc << ", " << cell / product.ldc << ") is " << *actual
           << ", not " << *wanted << ", for " << IntShape{product.m, product.n, product.k} << ", "
           << arguments_;
}

template class Integers<S8U8>;
template class Integers<S16S16>;

} // namespace vorn::test
