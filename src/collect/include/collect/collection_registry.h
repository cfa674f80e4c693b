// All collection runs of this process, and the directory that they share with the nodes.
#pragma once

#include "trindle/non_deep_copyable.h"
#include "trindle/parameter_pack.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

class GorvCollect;

class CollectCollection : public gorv::util::NonDeepCopyable<CollectCollection> {
public:
    using Runs = std::unordered_map<std::int64_t, std::shared_ptr<GorvCollect>>;

    // The process's one registry; it never expires. The first call chooses the shared
    // directory: GORV_SHARED_TEMP_DIR, else $HOME/.gorv. Throws std::runtime_error for root
    // without that variable, whose home directory the nodes don't share.
    static std::weak_ptr<CollectCollection> get_instance();
    // Empty until then. Never destroyed: a clean-up may look for runs while the process ends.
    static std::shared_ptr<CollectCollection>& ptr;
    inline static std::atomic<std::int64_t> insertion_key = -1; // the last one given

    // Keeps the run alive until it is deleted, and gives it the next free key.
    std::pair<Runs::iterator, bool> insert(const std::shared_ptr<GorvCollect>& run);
    // The same with this key. A run that has it already stays, and the answer is that one and
    // false.
    std::pair<Runs::iterator, bool> insert(std::int64_t key,
                                           const std::shared_ptr<GorvCollect>& run);
    // False when nothing was removed. Without it a later Ctrl-C would clean up after a run
    // too that is over.
    bool deleteEntry(const std::shared_ptr<GorvCollect>& run);
    bool deleteEntry(Runs::const_iterator first, Runs::const_iterator last);
    bool clearData();

    // For the thread that inserts and deletes runs. Others take a copy: runs().
    Runs::iterator begin() { return runs_.begin(); }
    Runs::iterator end() { return runs_.end(); }
    Runs::const_iterator begin() const { return runs_.begin(); }
    Runs::const_iterator end() const { return runs_.end(); }
    std::vector<std::shared_ptr<GorvCollect>> runs();

    // Settings: texts by name. An empty name keeps nothing.
    bool set_value(const std::string& key, const std::string& value);
    std::string get_value(const std::string& key) const;

    inline static const std::string SHARED_DIR_KEY = "m_shared_directory";
    // Set to the second text when the directory came from the environment variable.
    inline static const std::string SHARED_DIR_OVERRIDE = "shared-directory-override";
    inline static const std::string SHARED_DIR_OVERRIDE_STATE = "1";
    // The folder in it that the latest run has made: nodes that lack it see another directory.
    inline static const std::string RUN_DIR_KEY = "run-directory";

    // Makes sure that the shared directory exists, can be written to, and gives no stranger
    // a say in the run.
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
    Runs runs_;
};
