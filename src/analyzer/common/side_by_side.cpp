#include "common/side_by_side.h"

namespace gorv::analyzer {

bool SideBySide::Values::add(const std::string& name, const std::string& value) {
    const auto [entry, is_new] = all_.names_.try_emplace(name);
    Name& known = entry->second;
    if (is_new)
        known.is_ignored = all_.is_ignored_(name);
    if (known.is_ignored)
        return true;
    const auto [own, is_first] = values_.try_emplace(&known);
    if (is_first) {
        const auto shared = known.nodes_by_value.try_emplace(value).first;
        ++shared->second;
        ++known.nodes;
        own->second = &shared->first;
    }
    return is_first;
}

Record SideBySide::Values::lists(const std::string& names_slot, const std::string& missing) const {
    DpMulti names, values, statuses;
    for (const auto& [name, known] : all_.names_) {
        if (known.is_ignored)
            continue;
        const auto own = values_.find(&known);
        const std::string value = own == values_.end() ? "" : *own->second;
        names.append(name);
        values.append(quoted(value));
        if (known.nodes < all_.nodes_)
            statuses.append(value.empty() ? missing : "extra");
        else
            statuses.append(known.nodes_by_value.size() == 1 ? "uniform" : "non-uniform");
    }
    return {{names_slot, names}, {"values", values}, {"status-list", statuses}};
}

DpMulti SideBySide::Values::lacking() const {
    DpMulti names;
    for (const auto& [name, known] : all_.names_)
        if (!known.is_ignored && !values_.contains(&known))
            names.append(name);
    return names;
}

} // namespace gorv::analyzer
