#include "KESTA_2/config/config_tree.h"

#include <memory>
#include <sstream>

#include <gmock/gmock.h>

using namespace KESTA_2_18::config;
using KESTA_2_18::types::variant;
using testing::ElementsAre;

namespace {

std::vector<std::string> names(const named_values& values) {
    std::vector<std::string> result;
    for (const auto& [name, value] : values)
        result.push_back(name);
    return result;
}

TEST(config_tree, keys_are_paths_without_letter_case) {
    config_tree tree;
    tree.set_node("A.B\\c", 5, 0);
    for (const char* key : {"a.b.c", "a/B/C", "a.b.c."})
        ASSERT_TRUE(tree.get_node(key)) << key;
    EXPECT_EQ(tree.get_node("a.b.c")->first, value_flag);
    EXPECT_EQ(tree.get_node("a.b.c")->second.as_int(), 5);

    EXPECT_EQ(tree.get_node("a.b")->first, 0u);
    EXPECT_TRUE(tree.get_node("a.b")->second.as_bool());
    for (const char* key : {"", "b", "a..b", "a.b.c.d"})
        EXPECT_FALSE(tree.get_node(key)) << key;
}

TEST(config_tree, endless_keys_are_left_out) {
    const auto key = [](int steps) {
        std::string text = "a";
        while (--steps > 0)
            text += ".a";
        return text;
    };
    config_tree tree;
    tree.set_node(key(1000), 1, 0);
    tree.set_node("b." + key(200'000), 1, 0);
    const config_tree copy(tree);
    EXPECT_TRUE(copy.get_node(key(1000)));
    EXPECT_FALSE(copy.get_node("b"));
}

TEST(config_tree, an_array_ends_at_its_first_gap) {
    config_tree tree;
    tree.set_node("list", "", array_flag);
    for (const char* index : {"0", "1", "3"})
        tree.set_node(std::string("list.") + index, index, 0);
    named_values elements;
    tree.get_array("list", elements);
    EXPECT_THAT(names(elements), ElementsAre("0", "1"));

    tree.set_node("list", "no longer an array", 0);
    tree.get_array("list", elements);
    EXPECT_EQ(elements.size(), 2u);
}

TEST(config_tree, lists_the_nodes_below_a_key) {
    config_tree tree;
    for (const char* key : {"s.b.y", "s.b.x", "s.a"})
        tree.set_node(key, key, 0);
    named_values all, children;
    tree.get_value_pair_array("", all, true);
    tree.get_value_pair_array("S", children, false);
    EXPECT_THAT(names(all), ElementsAre("s", "s.a", "s.b", "s.b.x", "s.b.y"));
    EXPECT_THAT(names(children), ElementsAre("a", "b"));
}

TEST(config_tree, copies_have_nodes_of_their_own) {
    config_tree tree;
    tree.set_node("a.b", 1, 0);
    const std::unique_ptr<config_tree> clone(tree.clone());
    config_tree copy(tree);
    tree.set_node("a.b", 2, 0);
    EXPECT_EQ(clone->get_node("a.b")->second.as_int(), 1);
    EXPECT_EQ(copy.get_node("a.b")->second.as_int(), 1);
    copy = copy;
    EXPECT_TRUE(copy.get_node("a.b"));
}

TEST(config_tree, dumps_itself_as_a_drawing) {
    config_tree tree;
    tree.set_node("x", "1", 0);
    tree.set_node("y.z", "2", 0);
    std::ostringstream out;
    out << tree;
    EXPECT_EQ(out.str(), "x : 1 1\n|\n"
                         "y : true\n|---------------\\\n"
                         "|\t\tz : 1 2\n|\t\t|\n|\t\tend\n"
                         "end\n");
}

} // namespace
