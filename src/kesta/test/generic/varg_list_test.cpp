#include "KESTA_2/generic/varg_list.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <thread>

using namespace KESTA_2_18;
using generic::argument;
using generic::varg_list;
using types::nil;

namespace {

std::string names(const varg_list& list) {
    std::string all;
    for (const argument& a : list)
        all += a.name() + "=" + a.value().as_string() + " ";
    return all;
}

} // namespace

TEST(VargList, KeepsOneArgumentOfEachName) {
    varg_list list;
    EXPECT_EQ(list, nil);
    EXPECT_TRUE(list.push_back("a", 1));
    EXPECT_FALSE(list.push_back("a", 2));
    EXPECT_FALSE(list.push_back(argument("a", 3)));
    EXPECT_FALSE(list.has_argument(""));
    EXPECT_TRUE(list.push_back("", 4));
    EXPECT_TRUE(list.push_back(std::string("five")));
    EXPECT_EQ(names(list), "a=1 =4 =five ");
    EXPECT_EQ(list.at("").value().as_int(), 4);
    EXPECT_NE(list, nil);
}

TEST(VargList, FindsByNameAndByPosition) {
    varg_list list(argument("a", 1), argument("b", 2));
    EXPECT_EQ(list["b"].value().as_int(), 2);
    EXPECT_EQ(list[0].name(), "a");
    EXPECT_EQ(list["c"], nil);
    EXPECT_EQ(&list["c"], &varg_list::nil_argument);
    EXPECT_EQ(list.find("c"), list.end());
    EXPECT_THROW(list.at(2), std::out_of_range);
}

TEST(VargList, ThreadsWithListsOfTheirOwnShareOnlyNil) {
    const auto look_up = [] {
        varg_list list(argument("a", 1));
        for (int i = 0; i < 100'000; ++i)
            list[0] = list["missing"].value();
    };
    std::thread other(look_up);
    look_up();
    other.join();
    EXPECT_EQ(varg_list::nil_argument, nil);
}

TEST(VargList, IsBuiltUpToTheFirstNil) {
    EXPECT_EQ(names(varg_list(argument("a", 1), argument("a", 2), argument("b", 3), nil,
                              argument("c", 4))),
              "a=1 b=3 ");
    EXPECT_EQ(varg_list(nil, argument("a", 1)), nil);
}

TEST(VargList, ErasesWhatIsThere) {
    const varg_list all(argument("a", 1), argument("b", 2), argument("c", 3));
    varg_list list = all;
    list.erase("b");
    list.erase("x");
    list.erase(2);
    EXPECT_EQ(names(list), "a=1 c=3 ");
    list.erase(list.begin());
    EXPECT_EQ(names(list), "c=3 ");
    list.assign(all).erase(list.begin(), list.begin() + 2);
    EXPECT_EQ(names(list), "c=3 ");
    list.erase();
    EXPECT_EQ(list, nil);
}

TEST(Argument, TakesAValueWithoutLosingItsName) {
    argument a("a", 1);
    a = types::variant("x");
    EXPECT_EQ(a.name(), "a");
    EXPECT_EQ(a.value().as_string(), "x");
    a.value(nil);
    EXPECT_NE(a, nil);
    a.name("");
    EXPECT_EQ(a, nil);
}
