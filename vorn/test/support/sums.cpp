#include "support/sums.h"

#include <numeric>

namespace vorn::test {
namespace {

template <class Join>
double in_chains(const Terms& terms, i64 lead, double start, int chains, int step, Join join) {
    const i64 steps = (std::ssize(terms) - lead) / step;
    if (steps < 1)
        return in_sequence(terms, start);
    double sums[8] = {std::accumulate(terms.begin(), terms.begin() + lead, start)};
    for (i64 p = 0; p < steps * step; ++p)
        sums[p % chains] += terms[lead + p];
    return std::accumulate(terms.begin() + lead + steps * step, terms.end(), join(sums));
}

} // namespace

Terms terms_of(const Stored& a, i64 i, const Stored& b, i64 j) {
    Terms terms(a.cols);
    for (i64 p = 0; p < a.cols; ++p)
        terms[p] = a(i, p) * b(p, j);
    return terms;
}

int phase(const double* element) {
    return reinterpret_cast<std::uintptr_t>(element) % 16 == 8;
}

double in_sequence(const Terms& terms, double start) {
    return std::accumulate(terms.begin(), terms.end(), start);
}

double in_two_chains(const Terms& terms, i64 lead, double start, int step) {
    return in_chains(terms, lead, start, 2, step, [](double* s) { return s[0] + s[1]; });
}

double in_eight_chains(const Terms& terms, i64 lead, double start) {
    return in_chains(terms, lead, start, 8, 8, [](double* s) {
        return ((s[0] + s[2]) + (s[4] + s[6])) + ((s[1] + s[3]) + (s[5] + s[7]));
    });
}

double in_two_pairs(const Terms& terms, i64 lead, double start) {
    return in_chains(terms, lead, start, 4, 8,
                     [](double* s) { return (s[0] + s[2]) + (s[1] + s[3]); });
}

double in_four_lanes(const Terms& terms, int vectors) {
    return in_chains(terms, 0, 0, 4 * vectors, 16, [](double* s) {
        return ((s[0] + s[4]) + (s[2] + s[6])) + ((s[1] + s[5]) + (s[3] + s[7]));
    });
}

} // namespace vorn::test
