// The memory manager's record of each thread, found by a number that the thread gets on first use.
//
// Whoever touches a record holds the table. Threads hold it side by side, each by a lock of its
// own; a record goes away only while one of them holds it alone.
#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <span>

// Its atomics are what other threads look at when they return a buffer.
struct vorn_mem_thread_cache {
    struct Slot {
        void* block;
        std::size_t allocated; // 0 without a block
        std::atomic<void*> aligned;
        std::atomic<bool> in_use;
    };

    std::array<Slot, 5> all_slots;
    std::atomic<int> slot_count;
    // What this thread took through memory.h, less what it gave back.
    int direct_count;
    std::int64_t direct_bytes;
    // The thread has ended, but one of its buffers is still in use.
    bool orphan;

    std::span<Slot> slots() { return std::span(all_slots).first(slot_count); }
};

namespace vorn {

struct alignas(64) TableEntry {
    std::atomic<vorn_mem_thread_cache*> record;
};

class Hold {
public:
    static constexpr int ALONE = -1;

    // For a thread of this number, 0 if it has none yet, or ALONE.
    explicit Hold(int holder);
    Hold(const Hold&) = delete;
    ~Hold();

private:
    int holder_;
};

struct HeldEntry {
    Hold hold;
    TableEntry* entry; // null if there is none

    vorn_mem_thread_cache* record() const { return entry ? entry->record.load() : nullptr; }
};

namespace lookup {
constexpr int REGISTER = 1; // also makes the record, if there is memory for it
constexpr int ALONE = 2, NO_NEW_LEVEL = 4;
} // namespace lookup

// vorn_serv_thread_cache for the calling thread.
HeldEntry own_entry(int flags);

// Both under a hold. Numbers run from 1 to the count; null if a number has no entry.
int registered_threads();
TableEntry* entry_of(int number);

// Under the only hold, when no record is left: gives the table's memory back, and has every thread
// register anew.
void start_new_generation();

int own_generation();

// Adds to the direct counters of the calling thread; negative for what is given back.
void count_direct(std::int64_t bytes, int blocks);

} // namespace vorn

vorn::HeldEntry vorn_serv_thread_cache(int number, int generation, int flags);

// Runs at the end of a thread that has a number: releases its record, or leaves an orphan.
void vorn_serv_thread_cache_release(void* number);
