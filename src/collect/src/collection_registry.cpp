#include "collect/collection_registry.h"

#include "collect/run_collect.h"
#include "trindle/files.h"
#include "trindle/log.h"
#include "trindle/paths.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <system_error>

using namespace gorv;

std::weak_ptr<CollectCollection> CollectCollection::get_instance() {
    // Never destroyed: a clean-up may look for runs while the process ends.
    static const auto& registry = *new std::shared_ptr<CollectCollection>(new CollectCollection);
    return registry;
}

void CollectCollection::configure_shared_directory() {
    const char* path = std::getenv("GORV_SHARED_TEMP_DIR");
    if (!path && geteuid() == 0)
        throw std::runtime_error("Set GORV_SHARED_TEMP_DIR to a shared path in order to run this "
                                 "module as a privileged user.");
    if (path)
        set_value(SHARED_DIR_OVERRIDE, SHARED_DIR_OVERRIDE_STATE);
    // On the nodes commands begin in another directory.
    std::error_code error;
    set_value(SHARED_DIR_KEY,
              std::filesystem::absolute(str::expand_path(path ? path : "$HOME/.gorv"), error));
}

bool CollectCollection::create_shared_directory() const {
    const std::string path = get_value(SHARED_DIR_KEY);
    if (fs::try_makedirs(path))
        return true;
    log::ErrorLog(log::ERROR) << "Error creating shared directory " << path << "!";
    return false;
}

bool CollectCollection::set_value(const std::string& key, const std::string& value) {
    if (key.empty())
        return false;
    settings_[key] = value;
    return true;
}

std::string CollectCollection::get_value(const std::string& key) const {
    return settings_[key];
}

void CollectCollection::insert(const std::shared_ptr<GorvCollect>& run) {
    const std::lock_guard guard(lock_);
    run->collection_key = ++insertion_key_;
    runs_[run->collection_key] = run;
}

bool CollectCollection::deleteEntry(const std::shared_ptr<GorvCollect>& run) {
    const std::lock_guard guard(lock_);
    return runs_.erase(run->collection_key) > 0;
}

bool CollectCollection::clearData() {
    const std::lock_guard guard(lock_);
    return !std::exchange(runs_, {}).empty();
}

std::vector<std::shared_ptr<GorvCollect>> CollectCollection::runs() {
    const std::lock_guard guard(lock_);
    std::vector<std::shared_ptr<GorvCollect>> all;
    for (const auto& [key, run] : runs_)
        all.push_back(run);
    return all;
}
