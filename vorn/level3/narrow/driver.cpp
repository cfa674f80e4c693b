#include "level3/narrow/driver.h"

namespace vorn::narrow {
namespace {

// The shapes whose blocks of C are best kept in registers without packing.
bool suits_direct(const Product& p) {
    if (p.alpha == 0) // the direct kernels would read A and B
        return false;
    if (p.m == p.k && (p.m == 9 || p.m == 12) && p.beta == 0)
        return true;
    if (p.k > 128)
        return false;
    // How often a packed element would be used, roughly.
    if (p.m * p.n / (p.m + p.n) <= 9)
        return p.m <= 70 || (p.n <= 3 && p.k <= 3);
    return p.k <= 6 && p.m <= 40 && p.n <= 40 && (p.a_is_plain() || !p.b_is_plain());
}

} // namespace

Road road_of(const Path& path, const Product& p) {
    if (p.is_empty())
        return Road::none;
    if (path.direct && suits_direct(p))
        return Road::direct;
    if (p.m <= TINY && p.n <= TINY && p.k >= 1 && p.k <= TINY && p.beta == 1)
        return Road::tiny;
    if (p.alpha == 0)
        return Road::scaling;
    if (p.m < path.row.m_r || p.n < path.row.n_r || p.k < path.row.k_r)
        return Road::small;
    return Road::blocked;
}

void multiply(const Path& path, Product product) {
    const Road road = road_of(path, product);
    if (road == Road::none)
        return;
    if (road == Road::direct || road == Road::tiny)
        return product.give_to(road == Road::direct ? path.direct : path.tiny);

    product.apply_beta(path.scale_c, path.keeps_beta_zero);
    if (road == Road::small)
        product.give_to(path.small);
    if (road == Road::blocked) {
        vorn_dgemm_block_desc desc;
        path.desc_clear(&desc);
        path.desc_init(&desc);
        desc.block_sizes(&product.m, &product.n, &product.k, &desc);
        product.give_to(path.blocked, product.give_to(path.strategy, &desc), &desc);
    }
}

} // namespace vorn::narrow
