// Framework definitions (what a check collects, judges and reports) and the tree
// that their includes make. Fields "without effect" are read by no stage: all definitions of a
// run are collected and judged together, and none waits for another.
#pragma once

#include <algorithm>
#include <bitset>
#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

namespace gorv {

struct FwdNode;
struct provider_config;

namespace internal {

// Members that a definition names together, with the attributes of their group.
template <class T>
struct GroupAttributes {
    using ptr_type = std::shared_ptr<T>;

    std::unordered_map<std::string, std::string> attributes;
    std::vector<ptr_type> members;

    auto begin() { return members.begin(); }
    auto end() { return members.end(); }
    auto begin() const { return members.begin(); }
    auto end() const { return members.end(); }
    std::size_t size() const { return members.size(); }

    void push_back(const ptr_type& member) { members.push_back(member); }
    void erase(ptr_type member) { std::erase(members, member); } // also one of its own elements

    void insert_attribute(const std::string& name, const std::string& value) {
        attributes[name] = value;
    }
    // Empty when the group has no such attribute.
    std::string attribute(const std::string& name) const {
        auto found = attributes.find(name);
        return found == attributes.end() ? "" : found->second;
    }
};

} // namespace internal

// A rule of the knowledge base. Its name identifies it within a definition.
struct Rule {
    std::string name;
    std::string name_with_path;
    std::string description;

    bool operator<(const Rule& other) const { return name < other.name; }
};

struct AnalyzerExtensionType {
    std::string analyzer_extension;
    std::string analyzer_extension_path;

    bool operator<(const AnalyzerExtensionType& other) const {
        return std::tie(analyzer_extension, analyzer_extension_path) <
               std::tie(other.analyzer_extension, other.analyzer_extension_path);
    }
};

struct MessageCatalog {
    std::vector<std::string> catalogs;
    std::string msg_path;
};

// Report extensions that a definition or the main configuration asks for.
struct PostprocessorExtension {
    std::vector<std::string> extensions;
    std::map<std::string, std::pair<std::string, std::string>> entries;
    std::string postproc_path;
};

enum class AcceptableSeverity : std::int32_t { INFORMATIONAL = 0, CRITICAL = 90 };
enum ExecutionStatus : std::int32_t { EXEC_INIT = 64, EXEC_FAILED, EXEC_SKIPPED, EXEC_COMPLETE };
enum DataState : std::int32_t { LOAD_COMPLETE = 1, LOAD_SCHEDULED = 2 };
enum FwdExecutionTrait : std::int32_t { SCHED_CASCADE_EXEC = 1, SCHED_SA_EXEC = 2 };

struct ExecutionAttributes {
    AcceptableSeverity dependency_severity = AcceptableSeverity::INFORMATIONAL;
    ExecutionStatus status = EXEC_INIT;
    DataState data_state = LOAD_SCHEDULED;
    std::set<std::string> exec_nodes;
    std::map<std::int32_t, std::map<std::string, std::set<std::string>>> failed_nodes;
};

struct FwdExecutionAttributes : ExecutionAttributes {
    FwdExecutionTrait sched_trait = SCHED_SA_EXEC;
};

using BITMASK_TYPE = std::bitset<5>;

struct CompareBitset {
    bool operator()(const BITMASK_TYPE& a, const BITMASK_TYPE& b) const {
        return a.to_ulong() < b.to_ulong();
    }
};

// Issue counts by the kinds of issue that the mask stands for.
using NUM_MAP_TYPE = std::map<BITMASK_TYPE, std::int32_t, CompareBitset>;

// One framework definition as its file says it.
struct Fwd {
    using provider_group = internal::GroupAttributes<provider_config>;
    using provider_list_type = std::vector<provider_group>;

    std::vector<std::string> kb_mods;
    std::set<Rule> rule_list;
    std::string provider_path;
    std::string provider_aux_path;
    std::string kb_path;
    std::string fwd_desc;
    std::string name; // the file's name without folder and ".xml"
    std::vector<PostprocessorExtension> postproc_extensions;
    std::set<AnalyzerExtensionType> AnalyzerExtension;
    std::vector<MessageCatalog> message_catalogs;
    std::string custom_result; // what the report says passed or failed
    bool pass = true;          // as far as its findings tell; has_passed() is the verdict
    NUM_MAP_TYPE issue_map;
    std::string full_path; // identifies the definition
    provider_list_type pgroups;
    std::shared_ptr<FwdNode> fwdNode;
    bool skipped = false;

    bool has_passed() const { return pass && !skipped; } // what was never judged hasn't

    // Without effect.
    std::string providers_parameter_cfg_file;
    std::int32_t blocking_count = 0;
    FwdExecutionAttributes exec_attributes;
};

// A place in the include tree. Parents own their children through group_list; the
// way back is not_owned, so that a dropped tree is freed.
struct FwdNode : std::enable_shared_from_this<FwdNode> {
    using ptr_type = std::shared_ptr<FwdNode>;
    using group_list_type = std::vector<internal::GroupAttributes<FwdNode>>;

    bool node_available = false;
    std::shared_ptr<Fwd> fwd;
    group_list_type group_list;

    // Without effect.
    std::int32_t blocking_count = 0;
    std::vector<ptr_type> parent_fwds;

    // A pointer for parent_fwds: it does not keep the node alive.
    static ptr_type not_owned(const ptr_type& node) { return {ptr_type(), node.get()}; }

    // A copy of the first node, depth first, whose definition has this full path;
    // empty when there is none. The copy shares the children of the original.
    ptr_type find(std::string name) {
        if (fwd->full_path == name)
            return std::make_shared<FwdNode>(*this);
        for (auto& group : group_list)
            for (auto& member : group)
                if (auto found = member->find(name))
                    return found;
        return {};
    }

    // A copy of the tree below this node that shares the definitions only. All
    // children of a node come to stand in one group without attributes.
    ptr_type clone() { return clone_impl({}); }

    ptr_type clone_impl(ptr_type parent) {
        auto copy = std::make_shared<FwdNode>();
        copy->node_available = true;
        copy->fwd = fwd;
        if (parent)
            copy->parent_fwds.push_back(not_owned(parent));
        internal::GroupAttributes<FwdNode> children;
        for (auto& group : group_list)
            for (auto& member : group)
                children.push_back(member->clone_impl(copy));
        if (children.size() > 0)
            copy->group_list.push_back(std::move(children));
        return copy;
    }

    void insert(group_list_type& groups) {
        group_list.reserve(group_list.size() + groups.size());
        std::copy_n(groups.begin(), groups.size(), std::back_inserter(group_list));
    }
};

// All definitions of a run.
struct FWDAttributes {
    std::map<std::string, std::shared_ptr<Fwd>> fwds; // by full path
    std::vector<std::string> fwd_file_list;           // as the user named them
    std::vector<std::shared_ptr<FwdNode>> fwd_roots;

    // Without effect.
    std::vector<std::shared_ptr<FwdNode>> fwd_leaves;
    std::vector<std::shared_ptr<FwdNode>> current_entry_points;

    // Forgets what was loaded and cuts the links in which definitions and their
    // nodes own each other; fwd_file_list stays. Part of galder.
    void resetComputedFields();
};

} // namespace gorv
