#include "KESTA_2/system/files.h"

#include <gmock/gmock.h>

#include <sys/eventfd.h>
#include <sys/stat.h>
#include <unistd.h>

#include "KESTA_2/system/io.h"
#include "scratch_directory.h"

using namespace KESTA_2_18;
using namespace KESTA_2_18::system;
using strings::ustring16;
using strings::ustring32;
using strings::ustring8;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

class files : public scratch_directory {};

TEST_F(files, content_is_stored_and_loaded_byte_for_byte) {
    const std::string bytes("a\0\r\n\xff", 5);
    for (const std::string& content : {bytes, std::string(200'000, 'x'), std::string()}) {
        EXPECT_EQ(store_file("f", content), 0);
        ustring8 loaded = "old";
        EXPECT_EQ(load_file("f", loaded), 0);
        EXPECT_EQ(loaded, content);
    }
}

TEST_F(files, failures_are_told_and_leave_the_content) {
    ustring8 content = "old";
    EXPECT_EQ(load_file("missing", content), 1);
    EXPECT_EQ(load_file(".", content), 1);
    EXPECT_EQ(load_file("/dev/zero", content), 1);
    EXPECT_EQ(content, "old");

    EXPECT_EQ(store_file("missing/f", "x"), 1);
    EXPECT_FALSE(io::exists("missing"));
    EXPECT_EQ(store_file("/dev/full", "x"), 1);
}

TEST_F(files, a_file_without_a_size_is_read_to_its_end) {
    std::string content;
    EXPECT_EQ(load_file("/proc/self/status", content), 0);
    EXPECT_THAT(content, testing::StartsWith("Name:"));
}

TEST_F(files, directories_are_created_with_the_levels_above_them) {
    const std::string here = std::filesystem::current_path();
    store_file("file", "");
    const struct {
        ustring8 path;
        bool created;
    } cases[] = {
        {"a/b/c", true},  {"a/b/c", true},   {"d/e/", true},
        {"f//g//", true}, {"./h/i", true},   {here + "/j/k", true},
        {".cfg", true},   {".new/x", false}, // the first level of such a path must be there
        {"file", false},  {"file/x", false}, {"", false},
    };
    for (const auto& [path, created] : cases) {
        EXPECT_EQ(create_directory(path), created) << path;
        EXPECT_EQ(io::is_directory(path), created) << path;
    }
    EXPECT_FALSE(io::exists(".new"));
}

TEST_F(files, predicates_tell_kinds_apart_and_follow_links) {
    io::mkdir("directory");
    store_file("file", "");
    ASSERT_EQ(mkfifo("pipe", 0600), 0);
    std::filesystem::create_symlink("directory", "to_directory");
    std::filesystem::create_symlink("file", "to_file");
    std::filesystem::create_symlink("nowhere", "dangling");
    const int event_file = eventfd(0, 0); // whose mode has no type
    const ustring8 event = "/proc/self/fd/" + std::to_string(event_file);
    const struct {
        ustring8 path;
        bool exists, is_file, is_directory;
    } cases[] = {
        {"directory", true, false, true},  {"to_directory", true, false, true},
        {"file", true, true, false},       {"to_file", true, true, false},
        {"pipe", true, false, false},      {"/dev/null", true, false, false},
        {"dangling", false, false, false}, {"", false, false, false},
        {event, true, false, false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(io::exists(c.path), c.exists) << c.path;
        EXPECT_EQ(io::is_file(c.path), c.is_file) << c.path;
        EXPECT_EQ(io::is_directory(c.path), c.is_directory) << c.path;
    }
    close(event_file);
}

TEST_F(files, steps_on_one_path) {
    io::mkdir("missing/d");
    io::mkdir("d");
    store_file("d/old", "x");
    io::move("d/new", "d/old");
    EXPECT_THAT(list_directory(ustring8(".")), ElementsAre("./d"));
    EXPECT_THAT(list_directory(ustring8("d/")), ElementsAre("d//new"));

    io::remove_dir("d"); // not empty
    EXPECT_TRUE(io::exists("d"));
    io::remove_file("d/new");
    io::remove_dir("d");
    EXPECT_THAT(list_directory(ustring8(".")), IsEmpty());
    EXPECT_THAT(list_directory(ustring8("d")), IsEmpty());
}

TEST_F(files, wide_paths_work_like_narrow_ones) {
    const ustring8 name = "\xc3\xa9";
    const ustring16 name16 = strings::utf8_to_utf16(name);
    const ustring32 name32 = L"\u00e9";
    EXPECT_TRUE(create_directory(name16));
    EXPECT_TRUE(io::is_directory(name32) && io::is_directory(name));
    EXPECT_EQ(store_file(name32 + L"/f", "x"), 0);
    EXPECT_THAT(list_directory(name32), ElementsAre(L"\u00e9/f"));
    std::vector<ustring16> found;
    get_directory_files(name16, found);
    EXPECT_THAT(found, ElementsAre(strings::utf8_to_utf16(name + "/f")));
}

TEST_F(files, a_tree_gives_its_readable_files_each_directory_first) {
    create_directory("t/s/u");
    create_directory("t/hidden");
    for (const char* path : {"t/a", "t/s/b", "t/s/u/c", "t/unreadable", "t/hidden/d"})
        store_file(path, "");
    chmod("t/unreadable", 0044);
    chmod("t/hidden", 0300);
    std::vector<ustring8> found = {"before"};
    get_directory_files("t", found);
    EXPECT_THAT(found, ElementsAre("before", "t/a", "t/s/b", "t/s/u/c"));
    EXPECT_THAT(list_directory(ustring8("t")),
                UnorderedElementsAre("t/a", "t/s", "t/hidden", "t/unreadable"));
    chmod("t/hidden", 0700); // so that it can be removed
}

TEST_F(files, links_are_followed_but_not_in_circles) {
    create_directory("t/s");
    create_directory("other");
    store_file("t/s/f", "");
    store_file("other/g", "");
    std::filesystem::create_symlink("..", "t/s/up");
    std::filesystem::create_symlink("../other", "t/one");
    std::filesystem::create_symlink("../other", "t/two");
    std::vector<ustring8> found;
    get_directory_files("t", found);
    EXPECT_THAT(found, UnorderedElementsAre("t/s/f", "t/one/g", "t/two/g"));

    for (int from = 0; from < 20; ++from) { // more ways than anyone could walk
        const std::string directory = "net/" + std::to_string(from);
        create_directory(directory);
        for (int to = 0; to < 20; ++to)
            std::filesystem::create_symlink("../" + std::to_string(to),
                                            directory + "/to" + std::to_string(to));
    }
    store_file("net/7/f", "");
    found.clear();
    get_directory_files("net", found);
    EXPECT_THAT(found, testing::Contains("net/7/f"));
}

} // namespace
