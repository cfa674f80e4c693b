#include "model/cluster_definition.h"
#include "model/provider.h"

#include <gmock/gmock.h>

using namespace gorv;
using testing::ElementsAre;

namespace {

Node named(const std::string& name, const std::string& role = "") {
    Node node;
    node.name = name;
    node.roles = {role};
    return node;
}

std::shared_ptr<FwdNode> definition(FWDAttributes& all, const std::string& name) {
    auto fwd = std::make_shared<Fwd>();
    fwd->name = name;
    fwd->full_path = "/etc/fwd/" + name + ".xml";
    fwd->fwdNode = std::make_shared<FwdNode>();
    fwd->fwdNode->fwd = fwd;
    all.fwds[fwd->full_path] = fwd;
    return fwd->fwdNode;
}

void include(const std::shared_ptr<FwdNode>& parent, const std::shared_ptr<FwdNode>& child) {
    internal::GroupAttributes<FwdNode> group;
    group.push_back(child);
    parent->group_list.push_back(group);
    child->parent_fwds.push_back(FwdNode::not_owned(parent));
}

} // namespace

TEST(ClusterDefinition, KnowsItsNodesByName) {
    ClusterDefinition group, rest;
    EXPECT_TRUE(group.insert_node_instance(named("b", "first")));
    EXPECT_FALSE(group.insert_node_instance(named("b", "second")));
    group.insert_node_instance(named("a"));
    group.insert_node_instance(named("c"));
    rest.insert_node_instance(named("b"));
    rest.insert_node_instance(named("d"));

    EXPECT_THAT(group.get_node_names(), ElementsAre("a", "b", "c"));
    EXPECT_EQ(group.is_node_present(named("b"))->roles.front(), "first");
    EXPECT_EQ(group.is_node_present(named("d")), nullptr);

    std::vector<std::string> difference;
    for (const auto& node : group.get_nodes_difference(rest))
        difference.push_back(*node);
    EXPECT_THAT(difference, ElementsAre("a", "c"));
}

TEST(ClusterDefinition, IsValidWithNodesAndDefinitions) {
    FWDAttributes all;
    ClusterDefinition group;
    group.insert_node_instance(named("a"));
    EXPECT_FALSE(group.is_valid_data());
    group.mappedFwd.insert(definition(all, "health_base"));
    EXPECT_TRUE(group.is_valid_data());
    EXPECT_THAT(group.get_root_fwd_names(), ElementsAre("health_base"));
    EXPECT_THAT(group.get_root_fwd_path(), ElementsAre("/etc/fwd/health_base.xml"));
    all.resetComputedFields();
}

// The address sanitizer reports what is left when this ends.
TEST(FWDAttributes, FreesDefinitionsThatOwnEachOther) {
    FWDAttributes all;
    all.fwd_file_list = {"root"};
    auto root = definition(all, "root"), left = definition(all, "left"),
         right = definition(all, "right"), bottom = definition(all, "bottom");
    include(root, left);
    include(root, right);
    include(left, bottom);
    include(right, bottom);
    include(bottom, root);
    internal::GroupAttributes<provider_config> providers;
    providers.push_back(std::make_shared<provider_config>());
    providers.members.front()->nb_fwd_list.insert(bottom);
    bottom->fwd->pgroups.push_back(providers);
    all.fwd_roots = {root};
    std::weak_ptr<Fwd> watched = bottom->fwd;

    all.resetComputedFields();
    EXPECT_TRUE(all.fwds.empty() && all.fwd_roots.empty());
    EXPECT_THAT(all.fwd_file_list, ElementsAre("root"));
    EXPECT_EQ(root->fwd->name, "root");
    root = left = right = bottom = nullptr;
    providers.members.clear();
    EXPECT_TRUE(watched.expired());
}
