// What all nodes tell side by side: each node lists every name that any of them has, so that
// the rules see what differs.
#pragma once

#include "common/plugin.h"

#include <cstddef>
#include <map>
#include <string>
#include <unordered_map>

namespace gorv::analyzer {

class SideBySide {
public:
    // Names that differ between healthy nodes are left out. Each is asked for once.
    explicit SideBySide(bool (*is_ignored)(const std::string& name)) : is_ignored_(is_ignored) {}

    // The values of one node, which counts from then on.
    class Values {
    public:
        explicit Values(SideBySide& all) : all_(all) { ++all.nodes_; }

        // False when there is a value of that name: the first one stays.
        bool add(const std::string& name, const std::string& value);

        // Three lists: the names, in the slot that is called so, "values" and "status-list".
        // A status is uniform, non-uniform, extra when another node lacks the name, or
        // `missing` when this one does.
        Record lists(const std::string& names_slot, const std::string& missing) const;

        // The names that only other nodes have; one with an empty value isn't among them.
        DpMulti lacking() const;

    private:
        SideBySide& all_;
        std::unordered_map<const void*, const std::string*> values_; // by name
    };

private:
    struct Name {
        bool is_ignored = false;
        std::size_t nodes = 0;
        std::unordered_map<std::string, std::size_t> nodes_by_value;
    };

    bool (*is_ignored_)(const std::string& name);
    std::size_t nodes_ = 0;
    std::map<std::string, Name> names_;
};

} // namespace gorv::analyzer
