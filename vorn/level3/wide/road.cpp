#include "level3/wide/road.h"

#include "level3/wide/paths.h"

#include <array>

namespace vorn::wide {
namespace {

bool has_letters(const Call& call, char transa, char transb) {
    return is_letter(call.transa, transa) && is_letter(call.transb, transb);
}

bool a_is_plain(const Call& call) {
    return is_letter(call.transa, 'N');
}

// C has the dot products of the stored columns of A and B.
bool is_made_of_dots(const Call& call) {
    return !a_is_plain(call) && is_letter(call.transb, 'N');
}

// Each path's own choice, where `packed` stands for all that the descriptor's packed mode leads to.

Road tuned_for_7(const Call& call) {
    const auto [m, n, k] = std::array{call.m, call.n, call.k};
    if (call.alpha == 0)
        return Road::packed;
    if (k >= 1 && has_letters(call, 'T', 'N') && (n == 2 || n == 3))
        return Road::tn_dot;
    if (k >= 1 && has_letters(call, 'N', 'N') && n == 2)
        return Road::two_columns;
    if (!a_is_plain(call) && m > n && m >= k)
        return Road::packed;
    return m < 192 || n < 192 ? Road::unpacked : Road::packed;
}

Road tuned_for_6(const Call& call) {
    const auto [m, n, k] = std::array{call.m, call.n, call.k};
    if (call.alpha == 0)
        return Road::packed;
    if (k >= 1 && has_letters(call, 'T', 'N') && n >= 2 && n <= 7)
        return Road::tn_dot;
    if (k >= 1 && has_letters(call, 'N', 'N') && n == 2 && m > 500 && k < 100)
        return Road::two_columns;
    if (a_is_plain(call))
        return (is_letter(call.transb, 'N') && m < 96) || n < 96 ? Road::unpacked : Road::packed;
    return m < 48 && !(n > m && k > m) ? Road::unpacked : Road::packed;
}

Road tuned_for_5(const Call& call) {
    const auto [m, n, k] = std::array{call.m, call.n, call.k};
    const Road tiny =
        m == 6 && k == 6 && has_letters(call, 'N', 'N') ? Road::six_by_six : Road::unpacked;
    if (m == k && (m == 9 || m == 12) && call.beta == 0)
        return tiny;
    if (call.alpha == 0)
        return Road::packed;
    if (k <= 128 && m * n / (m + n) <= 10)
        return m <= 100 ? tiny : n <= 3 && k <= 3 ? Road::unpacked : Road::packed;
    const i64 least = a_is_plain(call) ? 72 : 56;
    return m < least ? tiny : n < least ? Road::unpacked : Road::packed;
}

Road road(const Call& call, Road (*tuned)(const Call&), i64 n_r) {
    if (call.m < 1 || call.n < 1)
        return Road::none;
    if (const Road chosen = call.strict ? Road::packed : tuned(call); chosen != Road::packed)
        return chosen;
    if (call.alpha == 0)
        return call.beta == 1 ? Road::none : Road::scaling;
    const bool is_thin = is_made_of_dots(call) ? call.m < FEWEST_PACKED_ROWS : call.n < n_r;
    return is_thin && !call.strict ? Road::small : Road::packed;
}

} // namespace

Road road_on_path_7(const Call& call) {
    return road(call, tuned_for_7, Path7::n_r);
}

Road road_on_path_6(const Call& call) {
    return road(call, tuned_for_6, Path6::n_r);
}

Road road_on_path_5(const Call& call) {
    return road(call, tuned_for_5, Path5::n_r);
}

} // namespace vorn::wide
