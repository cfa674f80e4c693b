#include "KESTA_2/config/config_items.h"

#include <gmock/gmock.h>

#include "KESTA_2/system/files.h"
#include "scratch_directory.h"

using namespace KESTA_2_18;
using namespace KESTA_2_18::config;
using strings::ustring8;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// "key=value", "key[]=a|b" for arrays; steps of longer keys are left out.
std::vector<std::string> contents(const base_config_item& item) {
    std::vector<std::string> result;
    named_values nodes;
    item.get_value_pair_array("", nodes, true);
    std::string array = "none";
    for (const auto& [name, node] : nodes) {
        const auto& [flags, value] = node;
        if (name.starts_with(array + ".") || !flags)
            continue;
        if (!(flags & array_flag)) {
            result.push_back(name + "=" + value.as_string());
            continue;
        }
        array = name;
        named_values elements;
        item.get_array(name, elements);
        std::string text;
        for (const auto& [index, element] : elements)
            text += (index == "0" ? "" : "|") + element.second.as_string();
        result.push_back(name + "[]=" + text);
    }
    return result;
}

std::vector<std::string> read_arguments(std::vector<const char*> arguments) {
    arguments.insert(arguments.begin(), "/opt/x/tool.sh");
    commandline_item item(arguments.size(), arguments.data());
    item.load();
    std::vector<std::string> result = contents(item);
    std::erase_if(result, [](const auto& line) { return line.starts_with("application."); });
    return result;
}

TEST(commandline_item, reads_values_arrays_and_switches) {
    EXPECT_THAT(read_arguments({"-a=1", "-b", "2", "-c", "-d=x,y,z", "-e", "3", "4", "5"}),
                ElementsAre("a=1", "b=2", "c=", "d[]=x|y|z", "e[]=3|4|5"));
    EXPECT_THAT(read_arguments({"-f", "/tmp/file", "--name=v", "-a+=1", "-m$x,y", "-g:", "-l=1,"}),
                ElementsAre("-name=v", "a+=1", "f=", "g=", "l[]=1|", "m=x,y", "tmp.file="));
}

TEST(commandline_item, blanks_stay_in_values_only) {
    EXPECT_THAT(read_arguments({"-m=hello  world", "-a b", "x y", "-l=a b,c"}),
                ElementsAre("ab=x y", "l[]=a b|c", "m=hello  world"));
}

TEST(commandline_item, tells_of_arguments_that_belong_to_no_key) {
    testing::internal::CaptureStdout();
    EXPECT_THAT(read_arguments({"plain", "-a"}), ElementsAre("a="));
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "Warning! unknown key:plain\nIgnoring key and continuing\n");
}

TEST(commandline_item, knows_the_name_of_the_program) {
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"/opt/x/tool.sh",
         {"application.name=tool.sh", "application.name.extention=sh",
          "application.name.raw=tool"}},
        {"tool", {"application.name=tool", "application.name.raw="}},
        {"a.b.c",
         {"application.name=a.b.c", "application.name.extention=c", "application.name.raw=ab"}},
    };
    for (const auto& [path, expected] : cases) {
        commandline_item item(1, &path);
        item.load();
        EXPECT_EQ(contents(item), expected);
        item.unload();
        EXPECT_THAT(contents(item), IsEmpty());
    }
    EXPECT_TRUE(commandline_item(0, nullptr).load());
}

TEST(enviroment_item, reads_every_variable) {
    const char* const variables[] = {"PATH=/usr/bin:/bin", "T=a b \"c d\"", nullptr};
    enviroment_item item(variables);
    item.load();
    EXPECT_THAT(contents(item), ElementsAre("path=/usr/bin:/bin", "t=abc d"));
}

class file_item_test : public scratch_directory {
protected:
    static std::vector<std::string> read(const ustring8& text) {
        system::store_file("f.cfg", text);
        file_item item("f.cfg");
        EXPECT_TRUE(item.load());
        return contents(item);
    }
};

TEST_F(file_item_test, reads_sections_comments_and_arrays) {
    EXPECT_THAT(read("# don't \"trip\n"
                     "verbose = yes\n"
                     "[net]\n"
                     "host = a b // blanks go\n"
                     "Port = 80 # comment\n"
                     "url = \"http://x # y\"\n"
                     "empty =\n"
                     "list[] = 1, 2, # more to come\n\n  3\n"
                     "holes[] = ,x\n"
                     "none[] = 1,\n[]\n"),
                ElementsAre("net.holes[]=|x", "net.host=ab", "net.list[]=1|2|3", "net.none[]=1|[]",
                            "net.port=80", "net.url=http://x # y", "verbose=yes"));
    EXPECT_THAT(read("[a]\r\nx=1\r\n[]\r\ny=2"), ElementsAre("a.x=1", "y=2"));
    EXPECT_THAT(read("two\nlines = 1\n= 2\nlast"), ElementsAre("twolines=1"));
}

TEST_F(file_item_test, writes_sections_after_top_level_keys) {
    file_item item("f.cfg");
    item.set("t.arr", types::nil, array_flag);
    item.set("t.arr.0", 1, 0);
    item.set("t.arr.1", 2, 0);
    item.set("s.k", "v", 0);
    ustring8 text;
    EXPECT_TRUE(item.save());
    system::load_file("f.cfg", text);
    EXPECT_EQ(text, "[s]\nk=v\n\n[t]\narr[]=1,2\n\n");

    item.set("top", "1", 0);
    item.set("s.k.below", "a b", 0);
    EXPECT_TRUE(item.save());
    system::load_file("f.cfg", text);
    EXPECT_EQ(text, "top=1\n\n[s]\nk=v\n\n[s.k]\nbelow=\"a b\"\n\n[t]\narr[]=1,2\n\n");
}

TEST_F(file_item_test, what_it_writes_reads_back_the_same) {
    const std::vector<std::string> before =
        read("a = 1\nurl = \"http://x#y\"\nquoted = \"say \\\"a\\\"\"\n\"c++\" = \"=1\"\n"
             "list[] = \"a,b\", \"//\", c d\n[\"my section\".x]\n\"a b\" = 2\n[a]\nbelow = 3\n");
    EXPECT_EQ(before.size(), 7u);
    file_item item("f.cfg");
    item.load();
    EXPECT_TRUE(item.save());
    item.unload();
    item.load();
    EXPECT_EQ(contents(item), before);
}

TEST_F(file_item_test, keys_with_steps_that_have_no_name_read_back) {
    const char* const keys[] = {"/mnt/data.size", "/tmp", "http://host", "a..", "."};
    file_item item("f.cfg");
    for (const char* key : keys)
        item.set(key, key, 0);
    EXPECT_TRUE(item.save());
    item.unload();
    item.load_file();
    for (const char* key : keys) {
        ASSERT_TRUE(item.get_value(key)) << key;
        EXPECT_EQ(item.get_value(key)->second.as_string(), key);
    }
}

TEST_F(file_item_test, no_key_or_value_runs_on_into_others) {
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"a-", "x", "x"},
        {"b+", "=", "="},
        {"c", "C:\\my files\\", "C:\\my files\\"},
        {"d", "two \\\\", "two \\\\"},
        {"e", "5\"", "5\\\""}, // a quote is read with its backslash
        {"f[]", "x", "x"},
        {"g", "x", "x"},
    };
    file_item item("f.cfg");
    for (const auto& [key, value, read] : cases)
        item.set(key, value, 0);
    EXPECT_TRUE(item.save());
    item.unload();
    item.load();
    for (const auto& [key, value, read] : cases) {
        ASSERT_TRUE(item.get_value(key)) << key;
        EXPECT_EQ(item.get_value(key)->second.as_string(), read);
    }
}

TEST_F(file_item_test, a_failed_write_is_told) {
    EXPECT_FALSE(file_item("missing/f.cfg").save());
    file_item full("/dev/full");
    full.set("a", 1, 0);
    EXPECT_FALSE(full.save());
}

TEST_F(file_item_test, other_items_may_name_the_file) {
    for (const char* name : {"own", "other", "tool"})
        system::store_file(std::string(name) + ".cfg", std::string("from = ") + name);
    const auto chosen = [](const char* own, std::vector<const char*> arguments) {
        commandline_item line(arguments.size(), arguments.data());
        line.load();
        file_item file(own);
        file.load({&line, &file});
        const config_value* from = file.get_value("from");
        return from ? from->second.as_string() : "nothing";
    };
    EXPECT_EQ(chosen("own.cfg", {"tool.sh", "-cfg_file=other.cfg"}), "other");
    EXPECT_EQ(chosen("own.cfg", {"tool.sh", "-cfg_file=missing.cfg"}), "own");
    EXPECT_EQ(chosen("own.cfg", {"tool.sh", "-cfg_file=."}), "own");
    EXPECT_EQ(chosen("", {"tool.sh"}), "tool");
    EXPECT_EQ(chosen("", {"missing.sh"}), "nothing");
}

TEST(user_item, copies_are_known_by_another_name) {
    const user_item item;
    EXPECT_EQ(item.get_id(), "user item");
    EXPECT_EQ(user_item(item).get_id(), "user_item");
}

} // namespace
