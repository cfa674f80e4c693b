// In which order a sum of products is rounded. The order shows in the last bits of a result, and
// each routine keeps its own: so orders are data, and one loop (dots.h) follows them all.
#pragma once

namespace vorn {
namespace {

// What becomes of the products behind the last whole turn.
enum class Tail {
    after,       // one by one, after the chains were joined
    wrap,        // on round the chains
    wrap_plain,  // the same, but a first whole round is not fused
    halves,      // in pieces of 8, 4, 2 and 1, each from chain 0
    eights,      // in pieces of 8 and a last shorter one, each from chain 0
    late_eights, // the same, but after the joins with a d of 8 or more
};

// Whole turns of `turn` products go round `chains` partial sums: product r of a turn to chain
// r mod `chains`. Then, for each d of `join` that isn't 0 and for all i at once, chain i gains
// chain (i xor d); the sum is chain 0. If only chain 0 was fed, nothing is joined.
struct Order {
    int chains = 1;
    int turn = 1;
    bool fused = false;
    int join[5] = {};
    Tail tail = Tail::after;
    bool grouped = false; // a chain's products of one turn are summed first, last to first
    int plain_rounds = 0; // so many rounds of the chains at the end of each turn are not fused
};

constexpr Order one_chain{};
constexpr Order one_fused_chain{.fused = true};

// What the narrow paths share: for several sums side by side, for one alone, and for a pair.
constexpr Order two_chains{.chains = 2, .turn = 2, .join = {1}};
constexpr Order eight_chains{.chains = 8, .turn = 8, .join = {2, 4, 1}};
constexpr Order first_of_pair{.chains = 4, .turn = 8, .join = {2, 1}};
constexpr Order second_of_pair{.chains = 2, .turn = 8, .join = {1}};

} // namespace
} // namespace vorn
