#include "model/fwd.h"
#include "model/provider.h"

namespace gorv {

namespace {

void cut_links(const std::shared_ptr<FwdNode>& node) {
    if (!node)
        return;
    // Taken out first, so that a node which is reached again has nothing below it.
    const auto groups = std::exchange(node->group_list, {});
    for (const auto& group : groups)
        for (const auto& member : group)
            cut_links(member);
}

} // namespace

void FWDAttributes::resetComputedFields() {
    for (const auto& [path, fwd] : fwds) {
        cut_links(std::exchange(fwd->fwdNode, nullptr));
        for (const auto& group : fwd->pgroups)
            for (const auto& provider : group) {
                provider->nb_fwd_list.clear();
                provider->blocking_fwd_list.clear();
            }
    }
    fwds.clear();
    fwd_roots.clear();
    fwd_leaves.clear();
    current_entry_points.clear();
}

} // namespace gorv
