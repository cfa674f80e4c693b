// All collection runs of this process, and the directory that they share with the nodes.
#pragma once

#include "trindle/non_deep_copyable.h"
#include "trindle/parameter_pack.h"

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

class GorvCollect;

class CollectCollection : public gorv::util::NonDeepCopyable<CollectCollection> {
public:
    // The process's one registry; it never expires. The first call chooses the shared
    // directory: GORV_SHARED_TEMP_DIR, else $HOME/.gorv. Throws std::runtime_error for root
    // without that variable, whose home directory the nodes don't share.
    static std::weak_ptr<CollectCollection> get_instance();

    // Keeps the run alive until it is deleted, and gives it its key.
    void insert(const std::shared_ptr<GorvCollect>& run);
    // False when the run isn't here. Without it a later Ctrl-C would clean up after this run
    // too, though it is over.
    bool deleteEntry(const std::shared_ptr<GorvCollect>& run);
    bool clearData();
    std::vector<std::shared_ptr<GorvCollect>> runs();

    // Settings: texts by name. An empty name keeps nothing.
    bool set_value(const std::string& key, const std::string& value);
    std::string get_value(const std::string& key) const;

    inline static const std::string SHARED_DIR_KEY = "m_shared_directory";
    // Set to the second text when the directory came from the environment variable.
    inline static const std::string SHARED_DIR_OVERRIDE = "shared-directory-override";
    inline static const std::string SHARED_DIR_OVERRIDE_STATE = "1";

    // Makes sure that the shared directory exists and can be written to.
    bool create_shared_directory() const;

    // Cleans up after every run and ends the process with the signal's number.
    [[noreturn]] static void terminate_collection(int signal);
    // The same without the end.
    static void terminate_collection_entities();

private:
    CollectCollection() { configure_shared_directory(); }
    void configure_shared_directory();

    gorv::trindle::ParameterPack settings_;
    std::mutex lock_; // for the runs: the clean-up has a thread of its own
    std::unordered_map<std::int64_t, std::shared_ptr<GorvCollect>> runs_;
    std::int64_t insertion_key_ = -1; // the last one given
};
