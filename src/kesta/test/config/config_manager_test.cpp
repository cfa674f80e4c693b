#include "KESTA_2/config/config_manager.h"

#include <sstream>

#include <gmock/gmock.h>

#include "KESTA_2/system/files.h"
#include "scratch_directory.h"

using namespace KESTA_2_18;
using namespace KESTA_2_18::config;
using testing::ElementsAre;

namespace {

const char* const arguments[] = {"tool", "-a=1", "-step.below=1", "-list=x,y"};
const char* const variables[] = {"A=3", "HOME=/root", "STEP=3", nullptr};

class config_manager_test : public scratch_directory {
protected:
    config_manager_test() {
        system::store_file("f.cfg", "a = 2\nb = 2\nstep = 2\n");
        m_config.init(std_config_dispatch(4, arguments, variables, "f.cfg"));
        m_config.load();
    }
    std::string value(const char* key) { return m_config.get_value(key, "default").as_string(); }

    config_manager m_config;
};

TEST_F(config_manager_test, the_first_source_that_knows_a_key_decides) {
    EXPECT_EQ(value("a"), "1");
    EXPECT_EQ(value("b"), "2");
    EXPECT_EQ(value("Home"), "/root");
    EXPECT_EQ(value("c"), "default");
    EXPECT_TRUE(m_config.get_value("step", 0).as_bool());
    EXPECT_TRUE(m_config.value_exist("b"));
    EXPECT_FALSE(m_config.value_exist("c"));
}

TEST_F(config_manager_test, arrays_and_lists_of_keys) {
    EXPECT_TRUE(m_config.is_array("list"));
    EXPECT_FALSE(m_config.is_array("a"));
    EXPECT_EQ(value("list"), "x");

    std::vector<types::variant> elements;
    m_config.get_array("list", elements);
    ASSERT_EQ(elements.size(), 2u);
    EXPECT_EQ(elements[1].as_string(), "y");

    std::vector<std::pair<strings::ustring8, types::variant>> below;
    m_config.get_key_value_array("step", below, true);
    ASSERT_EQ(below.size(), 1u);
    EXPECT_EQ(below[0].first, "below");

    const auto line = m_config.get_config_item("command line");
    line->set("empty", types::nil, array_flag);
    EXPECT_TRUE(m_config.get_value("empty", "default") == types::nil);
}

TEST_F(config_manager_test, references_are_followed_across_sources) {
    const auto line = m_config.get_config_item("command line");
    line->set("r", "b", reference_flag);
    EXPECT_EQ(value("r"), "2");
    line->set("r", "s", reference_flag);
    line->set("s", "r", reference_flag);
    EXPECT_EQ(value("r"), "r");
}

TEST_F(config_manager_test, saving_is_left_to_the_file_item) {
    m_config.get_config_item("standard file")->set("b", "3", 0);
    EXPECT_TRUE(m_config.save());
    EXPECT_TRUE(m_config.unload());
    EXPECT_FALSE(m_config.value_exist("b"));
    m_config.load();
    EXPECT_EQ(value("b"), "2");
}

TEST_F(config_manager_test, modules_have_files_environment_and_their_own_values) {
    system::store_file("g.cfg", "b = 4\nc = 4\n");
    const module_config_dispatch dispatch(generic::varg_list("f.cfg", "g.cfg"), variables);
    m_config.init(dispatch);
    EXPECT_FALSE(m_config.value_exist("b"));
    m_config.load();
    EXPECT_EQ(value("b"), "2");
    EXPECT_EQ(value("c"), "4");
    EXPECT_FALSE(m_config.get_config_item("user item").get());
    m_config.get_config_item("user_item")->set("d", "5", 0);
    EXPECT_EQ(value("d"), "5");
}

TEST(config_manager, without_sources_there_is_nothing_to_load) {
    config_manager config;
    EXPECT_FALSE(config.load());
    EXPECT_FALSE(config.unload());
    EXPECT_FALSE(config.save());
    std::ostringstream out;
    out << config;
    EXPECT_EQ(out.str(), "config_manager:\n\nno more config_items!\n\nending output\n");
}

} // namespace
