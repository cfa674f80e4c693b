#include "collect/collection_registry.h"

#include "collect/run_collect.h"
#include "shared_directory.h"
#include "trindle/files.h"
#include "trindle/log.h"
#include "trindle/paths.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <system_error>

using namespace gorv;
using namespace gorv::collect;

std::shared_ptr<CollectCollection>& CollectCollection::ptr =
    *new std::shared_ptr<CollectCollection>;

std::weak_ptr<CollectCollection> CollectCollection::get_instance() {
    static std::mutex making;
    const std::lock_guard guard(making);
    if (!ptr)
        ptr.reset(new CollectCollection);
    return ptr;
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
        return is_safe_to_share(path);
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

auto CollectCollection::insert(const std::shared_ptr<GorvCollect>& run)
    -> std::pair<Runs::iterator, bool> {
    for (;;) // a caller may have taken keys ahead
        if (const auto entry = insert(++insertion_key, run); entry.second)
            return entry;
}

auto CollectCollection::insert(std::int64_t key, const std::shared_ptr<GorvCollect>& run)
    -> std::pair<Runs::iterator, bool> {
    const std::lock_guard guard(lock_);
    const auto entry = runs_.try_emplace(key, run);
    if (entry.second)
        run->collection_key = key;
    return entry;
}

bool CollectCollection::deleteEntry(const std::shared_ptr<GorvCollect>& run) {
    const std::lock_guard guard(lock_);
    return runs_.erase(run->collection_key) > 0;
}

bool CollectCollection::deleteEntry(Runs::const_iterator first, Runs::const_iterator last) {
    const std::lock_guard guard(lock_);
    const bool any = first != last;
    runs_.erase(first, last);
    return any;
}

bool CollectCollection::clearData() {
    return deleteEntry(begin(), end());
}

std::vector<std::shared_ptr<GorvCollect>> CollectCollection::runs() {
    const std::lock_guard guard(lock_);
    std::vector<std::shared_ptr<GorvCollect>> all;
    for (const auto& [key, run] : runs_)
        all.push_back(run);
    return all;
}
