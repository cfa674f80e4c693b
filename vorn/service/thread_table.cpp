#include "service/thread_table.h"

#include "kernels/index.h"
#include "service/blocks.h"
#include "service/exit.h"
#include "service/lock.h"
#include "service/tls_key.h"

#include <xmmintrin.h>

#include <bit>
#include <memory>
#include <mutex>
#include <utility>

namespace vorn {
namespace {

// So many threads have a lock of their own and an entry in level 0. Each further level doubles the
// table, and no entry ever moves.
constexpr int FIRST_LEVEL = 1024, LEVELS = 22;
constexpr std::size_t PAGE = 4096;

// In the word that all other threads share.
constexpr int HELD_ALONE = 1, ONE_HOLDER = 2;

struct alignas(64) EntryLock {
    std::atomic<bool> held;
};

struct Level {
    std::atomic<TableEntry*> entries;
    void* block;
};

constinit struct vorn_mem_thread_table {
    std::atomic<int> counter, generation, holders;
    std::array<Level, LEVELS> levels;
    SpinLock level_creation;
    std::array<EntryLock, FIRST_LEVEL> entry_locks;
} table = {};

constinit vorn_tls_key_record number_key(vorn_serv_exit_handler_push,
                                         vorn_serv_thread_cache_release);
constinit vorn_tls_key_record generation_key(vorn_serv_exit_handler_push);

void take(EntryLock& lock) {
    while (lock.held.exchange(true, std::memory_order_acquire))
        _mm_pause();
}

void release(EntryLock& lock) {
    lock.held.store(false, std::memory_order_release);
}

bool has_own_lock(int holder) {
    return holder >= 1 && holder <= FIRST_LEVEL;
}

struct Place {
    Level& level;
    int size, index;
};

Place place_of(int number) {
    const unsigned before = number - 1;
    if (before < FIRST_LEVEL)
        return {table.levels[0], FIRST_LEVEL, int(before)};
    const int size = std::bit_floor(before);
    return {table.levels[std::bit_width(before / FIRST_LEVEL)], size, int(before) - size};
}

void make_level(const Place& place) {
    const std::lock_guard lock(table.level_creation);
    if (place.level.entries)
        return;
    place.level.block = memory_hooks().allocate(place.size * sizeof(TableEntry) + PAGE);
    if (!place.level.block)
        return;
    auto* entries = reinterpret_cast<TableEntry*>(align_up(place.level.block, PAGE));
    std::uninitialized_value_construct_n(entries, place.size);
    place.level.entries = entries;
}

int register_caller() {
    const int number = ++table.counter;
    // In this order: at a thread's end the keys are cleared in the order in which they were made,
    // and the destructor of the number reads the generation.
    number_key.set(number);
    generation_key.set(table.generation);
    return number;
}

TableEntry* find_entry(int number, int generation, int flags) {
    if (number <= 0 || generation != table.generation) {
        if (!(flags & lookup::REGISTER))
            return nullptr;
        number = register_caller();
    }
    if (number > table.counter)
        return nullptr;
    if (!entry_of(number) && !(flags & lookup::NO_NEW_LEVEL))
        make_level(place_of(number));

    TableEntry* entry = entry_of(number);
    if (entry && !entry->record && (flags & lookup::REGISTER))
        if (void* block = memory_hooks().allocate(sizeof(vorn_mem_thread_cache)))
            entry->record = new (block) vorn_mem_thread_cache();
    return entry;
}

} // namespace

Hold::Hold(int holder) : holder_(holder) {
    if (holder == ALONE) {
        for (int none = 0; !table.holders.compare_exchange_weak(none, HELD_ALONE); none = 0)
            _mm_pause();
        for (EntryLock& lock : table.entry_locks)
            take(lock);
    } else if (has_own_lock(holder)) {
        take(table.entry_locks[holder - 1]);
    } else {
        table.holders += ONE_HOLDER;
        while (table.holders & HELD_ALONE)
            _mm_pause();
    }
}

Hold::~Hold() {
    if (holder_ == ALONE) {
        for (EntryLock& lock : table.entry_locks)
            release(lock);
        table.holders -= HELD_ALONE;
    } else if (has_own_lock(holder_)) {
        release(table.entry_locks[holder_ - 1]);
    } else {
        table.holders -= ONE_HOLDER;
    }
}

HeldEntry own_entry(int flags) {
    return vorn_serv_thread_cache(number_key.get(), own_generation(), flags);
}

int own_generation() {
    return generation_key.get();
}

int registered_threads() {
    return table.counter;
}

TableEntry* entry_of(int number) {
    const Place place = place_of(number);
    TableEntry* entries = place.level.entries;
    return entries ? entries + place.index : nullptr;
}

void start_new_generation() {
    for (Level& level : table.levels)
        if (level.entries.exchange(nullptr))
            memory_hooks().release(std::exchange(level.block, nullptr));
    ++table.generation;
    table.counter = 0;
}

} // namespace vorn

vorn::HeldEntry vorn_serv_thread_cache(int number, int generation, int flags) {
    using namespace vorn;
    return {Hold(flags & lookup::ALONE ? Hold::ALONE : number),
            find_entry(number, generation, flags)};
}
