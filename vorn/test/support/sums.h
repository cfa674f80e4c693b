// The ways in which the narrow paths add up rounded products, each written out on its own. The
// first `lead` terms go to the first partial sum; those behind the last whole step come last.
#pragma once

#include "support/doubles.h"

#include <vector>

namespace vorn::test {

using Terms = std::vector<double>;

// The products of row i of `a` and column j of `b`.
Terms terms_of(const Stored& a, i64 i, const Stored& b, i64 j);

// 1 for an element that lies 8 bytes past a 16-byte boundary.
int phase(const double* element);

double in_sequence(const Terms& terms, double start = 0);
// Even and odd terms, in steps of `step`.
double in_two_chains(const Terms& terms, i64 lead = 0, double start = 0, int step = 2);
double in_eight_chains(const Terms& terms, i64 lead = 0, double start = 0);
// Two vectors of two lanes take turns, in steps of 8.
double in_two_pairs(const Terms& terms, i64 lead = 0, double start = 0);
// One vector of four lanes, or two that take turns, in steps of 16.
double in_four_lanes(const Terms& terms, int vectors);

} // namespace vorn::test
