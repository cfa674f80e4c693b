#include "pimmet/shared_file.h"

#include "temporary_directory.h"

#include <gtest/gtest.h>

#include <sys/stat.h>

#include <filesystem>
#include <functional>

using namespace gorv;

TEST(SharedFile, NeverTakesWhatAnotherHostHasPutInItsPlace) {
    const TemporaryDirectory directory;
    const std::string own = directory / "own", path = directory / "shared";
    ASSERT_TRUE(shared_file::write(own, "mine"));
    EXPECT_EQ(shared_file::read(own), "mine");

    const auto links_to = [&](const std::string& target) {
        return [&path, target] { std::filesystem::create_symlink(target, path); };
    };
    const std::function<void()> traps[] = {links_to(own), links_to("/dev/zero"),
                                           [&] { mkfifo(path.c_str(), 0666); }};
    for (const auto& plant : traps) {
        plant();
        EXPECT_FALSE(shared_file::read(path));
        EXPECT_TRUE(shared_file::write(path, "new"));
        EXPECT_EQ(shared_file::read(path), "new");
        std::filesystem::remove(path);
    }
    EXPECT_EQ(shared_file::read(own), "mine");
    EXPECT_FALSE(shared_file::write(directory / "missing/file", ""));
}
