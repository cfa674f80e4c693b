#include "model/config.h"

#include <gmock/gmock.h>

using namespace gorv;
using testing::ElementsAre;

namespace {

std::shared_ptr<FwdNode> tree(const std::string& path,
                              std::vector<std::vector<std::shared_ptr<FwdNode>>> groups = {}) {
    auto node = std::make_shared<FwdNode>();
    node->fwd = std::make_shared<Fwd>();
    node->fwd->full_path = path;
    for (auto& members : groups)
        node->group_list.push_back({{{"dependency_type", "non-blocking"}}, members});
    return node;
}

} // namespace

TEST(FwdNode, CloneMergesGroupsAndLeavesTheOriginalAlone) {
    auto root = tree("/r", {{tree("/a"), tree("/b", {{tree("/deep")}})}, {tree("/c"), tree("/d")}});
    auto copy = root->clone();

    ASSERT_EQ(copy->group_list.size(), 1u);
    EXPECT_TRUE(copy->group_list[0].attributes.empty());
    std::vector<std::string> children;
    for (auto& child : copy->group_list[0]) {
        children.push_back(child->fwd->full_path);
        EXPECT_THAT(child->parent_fwds, ElementsAre(copy));
    }
    EXPECT_THAT(children, ElementsAre("/a", "/b", "/c", "/d"));
    EXPECT_TRUE(copy->node_available);
    EXPECT_EQ(copy->fwd, root->fwd);
    EXPECT_EQ(root->group_list.size(), 2u);
    EXPECT_EQ(copy.use_count(), 1) << "a child owns its parent";
}

TEST(FwdNode, FindGoesDepthFirstByFullPath) {
    auto deep = tree("/x", {{tree("/below")}});
    auto root = tree("/r", {{tree("/a", {{deep}}), tree("/x")}});
    auto found = root->find("/x");
    ASSERT_TRUE(found);
    EXPECT_EQ(found->fwd, deep->fwd);
    EXPECT_NE(found, deep);
    EXPECT_EQ(found->group_list[0].members, deep->group_list[0].members);
    EXPECT_FALSE(root->find("x"));
}

TEST(Config, PathsThatAreTooLongAreCut) {
    Config config;
    set_path(config.collect_config.provider_path, std::string(5000, 'x'));
    EXPECT_EQ(std::string(config.collect_config.provider_path), std::string(4095, 'x'));
    set_path(config.collect_config.provider_path, "/etc");
    EXPECT_STREQ(config.collect_config.provider_path, "/etc");
}
