#include "collect/collection_registry.h"

#include "collect/run_collect.h"
#include "temporary_directory.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <cstdlib>
#include <iostream>

// Chooses the shared directory in a process of its own, as that is done once in a process.
void print_directory(const char* variable) {
    setenv("HOME", "/home/me", 1);
    if (variable)
        setenv("GORV_SHARED_TEMP_DIR", variable, 1);
    else
        unsetenv("GORV_SHARED_TEMP_DIR");
    try {
        const auto registry = CollectCollection::get_instance().lock();
        std::cerr << registry->get_value(registry->SHARED_DIR_KEY) << "|"
                  << registry->get_value(registry->SHARED_DIR_OVERRIDE) << "|";
    } catch (const std::runtime_error& error) {
        std::cerr << error.what();
    }
    _exit(0);
}

TEST(CollectionRegistryDeathTest, ChoosesTheSharedDirectory) {
    const auto ended = testing::ExitedWithCode(0);
    EXPECT_EXIT(print_directory("~/it's shared"), ended, "^/home/me/it's shared\\|1\\|$");
    EXPECT_EXIT(print_directory("shared"), ended, "^/.*/shared\\|1\\|$");
    if (geteuid() == 0)
        EXPECT_EXIT(print_directory(nullptr), ended,
                    "^Set GORV_SHARED_TEMP_DIR to a shared path in order to run this module as a "
                    "privileged user\\.$");
    else
        EXPECT_EXIT(print_directory(nullptr), ended, "^/home/me/\\.gorv\\|\\|$");
}

TEST(CollectionRegistry, KeepsRunsUntilTheyAreDeleted) {
    const TemporaryDirectory directory;
    setenv("GORV_SHARED_TEMP_DIR", directory.path.c_str(), 1);
    const auto first = GorvCollect::createInstance(), second = GorvCollect::createInstance();
    EXPECT_EQ(first.lock()->collection_key + 1, second.lock()->collection_key);
    const auto registry = CollectCollection::get_instance().lock();
    EXPECT_TRUE(registry->deleteEntry(first.lock()));
    EXPECT_TRUE(first.expired());
    EXPECT_TRUE(registry->clearData());
    EXPECT_TRUE(second.expired());
    EXPECT_FALSE(registry->clearData());
}

TEST(CollectionRegistry, TakesKeysOfTheCallersChoice) {
    const TemporaryDirectory directory;
    setenv("GORV_SHARED_TEMP_DIR", directory.path.c_str(), 1);
    const auto registry = CollectCollection::get_instance().lock();
    const auto mine = std::make_shared<GorvCollect>();
    const std::int64_t key = CollectCollection::insertion_key + 1;
    EXPECT_TRUE(registry->insert(key, mine).second);
    const auto [entry, inserted] = registry->insert(key, std::make_shared<GorvCollect>());
    EXPECT_FALSE(inserted);
    EXPECT_EQ(entry->second, mine);
    EXPECT_EQ(GorvCollect::createInstance().lock()->collection_key, key + 1);

    EXPECT_TRUE(registry->deleteEntry(mine));
    EXPECT_FALSE(registry->deleteEntry(registry->begin(), registry->begin()));
    EXPECT_TRUE(registry->deleteEntry(registry->begin(), registry->end()));
    EXPECT_TRUE(registry->runs().empty());
}

TEST(CollectionRegistryDeathTest, OutlivesWhatIsDestroyedAtExit) {
    const auto end_process = [] {
        setenv("GORV_SHARED_TEMP_DIR", "/shared", 1);
        // Of the functions that exit calls, those that were named first come last.
        std::atexit([] { _exit(int(CollectCollection::ptr->runs().size())); });
        GorvCollect::createInstance();
        std::exit(0);
    };
    EXPECT_EXIT(end_process(), testing::ExitedWithCode(1), "");
}
