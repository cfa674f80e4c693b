#include "KESTA_2/i18n/message.h"

#include <gmock/gmock.h>

using namespace KESTA_2_18;
using namespace KESTA_2_18::i18n;
using generic::argument;
using generic::varg_list;

namespace {

TEST(message, slots_are_filled_by_name) {
    const message_t message("holds", {{"Disk "},
                                      {"0", message_item::string},
                                      {" holds "},
                                      {"1", message_item::integer},
                                      {" files"}});
    const varg_list both(argument("0", "sda"), argument("1", 12));
    EXPECT_EQ(message.as_string(both), "Disk sda holds 12 files");
    EXPECT_TRUE(message.has_valid_args(both));
    EXPECT_EQ(message.size(), 5u);
    EXPECT_EQ(message.argument_count(), 2u);

    const varg_list one(argument("0", "sda"));
    EXPECT_EQ(message.as_string(one), "Disk sda holds ?invalid? files");
    EXPECT_FALSE(message.has_valid_args(one));
    EXPECT_FALSE(message_t().has_valid_args(one));
}

TEST(message, each_type_writes_in_its_own_way) {
    const varg_list arguments(argument("v", 1536));
    const std::pair<message_item, const char*> cases[] = {
        {{"v\1precision\1"
          "2"},
         "v\1precision\1"
         "2"},
        {{"v", message_item::string}, "1536"},
        {{"v", message_item::number}, "?invalid?"},
        {{"v\1base\1hex", message_item::integer}, "0x0600"},
        {{"v\1precision\1"
          "1",
          message_item::real},
         "1536.0"},
        {{"v", message_item::time}, "?invalid?"},
        {{"v", message_item::date}, "?invalid?"},
        {{"v\1precision\1"
          "2",
          message_item::memory},
         "1.54"},
        {{"v", message_item::memory_unit}, "KB"},
        {{"v", message_item::metric}, "1.536"},
        {{"v", message_item::metric_unit}, "k"},
        {{"v\1target_unit\1", message_item::metric_unit}, "?invalid?"},
        {{"v\1target_unit\1"
          "b",
          message_item::metric_unit},
         ""},
        {{"v", message_item::duration}, "25 min 36.00 sec"},
        {{"v", message_item::type_t(12)}, "?invalid?"},
        {{"w", message_item::string}, "?invalid?"},
    };
    for (const auto& [item, expected] : cases)
        EXPECT_EQ(item.as_string(arguments), expected) << item.type();
}

TEST(message, names_each_argument_once) {
    const message_t message("m", {{"a\1base\1hex", message_item::integer},
                                  {" or "},
                                  {"a", message_item::string},
                                  {"b", message_item::string}});
    const varg_list arguments = message.arguments();
    ASSERT_EQ(arguments.count(), 2u);
    EXPECT_EQ(arguments[0].name(), "a");
    EXPECT_EQ(arguments[1].name(), "b");
    EXPECT_FALSE(message.has_valid_args(arguments)); // fewer than slots
}

TEST(message, comes_in_all_widths) {
    const message_t message("m", {{"\xf0\x9f\x98\x80"}});
    EXPECT_EQ(message.as_utf8({}), "\xf0\x9f\x98\x80");
    EXPECT_EQ(message.as_utf16({}).size(), 2u);
    EXPECT_EQ(message.as_wstring({}), L"\U0001F600");
}

TEST(message, nil_doesnt_look_at_the_origin) {
    message_t message("m", {{"text"}}, "meta");
    message._orginal_locale("en");
    EXPECT_TRUE(message != types::nil);
    message = types::nil;
    EXPECT_TRUE(message == types::nil);
    EXPECT_EQ(message._orginal_locale(), "en");
}

} // namespace
