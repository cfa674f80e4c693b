#include "service/buffer_cache.h"

#include "kernels/index.h"
#include "service/memory.h"
#include "service/thread_table.h"
#include "service/tls_key.h"

#include <optional>
#include <utility>

namespace vorn {
namespace {

using Record = vorn_mem_thread_cache;
using Slot = Record::Slot;

// A larger buffer isn't kept: its product takes far longer than its allocation.
constexpr std::size_t LARGEST_CACHED = 128 << 20;

// The direct counters of the threads that have no record, or no longer.
std::atomic<std::int64_t> released_bytes = 0;
std::atomic<int> released_count = 0;

void empty(Slot& slot) {
    if (!slot.block)
        return;
    // First: once the block is back, its address may be that of another thread's buffer.
    slot.aligned = nullptr;
    memory_hooks().release_cached(std::exchange(slot.block, nullptr));
    count_for_peak(-std::exchange(slot.allocated, 0));
}

bool fill(Slot& slot, std::size_t need) {
    slot.block = memory_hooks().allocate_cached(need);
    if (!slot.block)
        return false;
    slot.allocated = need;
    count_for_peak(need);
    return true;
}

// The free slot that fits best, else a new one, else the first free one. Null if all are in use.
Slot* choose_slot(Record& record, std::size_t need) {
    Slot *fitting = nullptr, *too_small = nullptr;
    for (Slot& slot : record.slots()) {
        if (slot.in_use)
            continue;
        if (slot.allocated < need)
            too_small = too_small ? too_small : &slot;
        else if (!fitting || slot.allocated < fitting->allocated)
            fitting = &slot;
    }
    if (fitting)
        return fitting;
    if (record.slot_count < std::ssize(record.all_slots))
        return &record.all_slots[record.slot_count];
    return too_small;
}

// Nothing if the caller has no slot to spare; null if there is no memory.
std::optional<void*> cached_buffer(std::size_t size, std::size_t alignment) {
    const HeldEntry held = own_entry(lookup::REGISTER);
    Record* record = held.record();
    const std::size_t need = size + alignment;
    Slot* slot = record ? choose_slot(*record, need) : nullptr;
    if (!slot)
        return std::nullopt;
    if (slot->allocated < need) {
        empty(*slot);
        if (!fill(*slot, need))
            return nullptr;
        if (slot == record->all_slots.data() + record->slot_count)
            ++record->slot_count;
    }
    slot->in_use = true;
    return slot->aligned = align_up(slot->block, alignment);
}

// Empties the free slots; true if these were all.
bool flush(Record& record) {
    bool all = true;
    for (Slot& slot : record.slots()) {
        if (slot.in_use)
            all = false;
        else
            empty(slot);
    }
    return all;
}

// Under the only hold: flushes the record, and releases it unless a buffer is in use.
bool try_release(TableEntry& entry) {
    Record& record = *entry.record;
    if (!flush(record))
        return false;
    released_bytes += record.direct_bytes;
    released_count += record.direct_count;
    memory_hooks().release(entry.record.exchange(nullptr));
    return true;
}

// Under a hold.
Record* record_of(int number) {
    const TableEntry* entry = entry_of(number);
    return entry ? entry->record.load() : nullptr;
}

bool mark_free(Record* record, void* buffer) {
    if (record)
        for (Slot& slot : record->slots())
            if (slot.aligned == buffer) {
                slot.in_use = false;
                return true;
            }
    return false;
}

// Another thread may have done so since the caller saw the orphan.
void flush_orphan(int number) {
    const Hold hold(Hold::ALONE);
    if (const Record* record = record_of(number); record && record->orphan)
        try_release(*entry_of(number));
}

struct Returned {
    bool was_cached;
    int orphan = 0; // the number of its owner, if that has ended
};

Returned return_to_cache(void* buffer) {
    const HeldEntry held = own_entry(lookup::REGISTER);
    if (mark_free(held.record(), buffer))
        return {true};
    for (int number = 1; number <= registered_threads(); ++number)
        if (Record* record = record_of(number); mark_free(record, buffer))
            return {true, record->orphan ? number : 0};
    return {false};
}

} // namespace

void count_direct(std::int64_t bytes, int blocks) {
    const HeldEntry held = own_entry(lookup::REGISTER);
    if (Record* record = held.record()) {
        record->direct_bytes += bytes;
        record->direct_count += blocks;
    } else {
        released_bytes += bytes;
        released_count += blocks;
    }
}

} // namespace vorn

using namespace vorn;

void* vorn_serv_allocate(std::size_t size, int alignment) {
    if (size > 0 && size <= LARGEST_CACHED && !vorn_serv_fast_mem_disabled())
        if (const auto buffer = cached_buffer(size, usable_alignment(alignment)))
            return *buffer;
    return vorn_serv_malloc(size, alignment);
}

void vorn_serv_deallocate(void* buffer) {
    if (!buffer)
        return;
    const auto [was_cached, orphan] =
        vorn_serv_fast_mem_disabled() ? Returned{false} : return_to_cache(buffer);
    if (!was_cached)
        vorn_serv_free(buffer);
    else if (orphan)
        flush_orphan(orphan);
}

void vorn_serv_thread_cache_release(void* number) {
    const HeldEntry held =
        vorn_serv_thread_cache(vorn_tls_key_record::value_of(number), own_generation(),
                               lookup::ALONE | lookup::NO_NEW_LEVEL);
    if (held.record() && !try_release(*held.entry))
        held.record()->orphan = true;
}

int vorn_serv_thread_free_buffers() {
    const HeldEntry held = own_entry(lookup::NO_NEW_LEVEL);
    if (Record* record = held.record(); record && flush(*record))
        record->slot_count = 0;
    return 0;
}

void vorn_serv_free_buffers() {
    const Hold hold(Hold::ALONE);
    bool busy = false;
    for (int number = 1; number <= registered_threads(); ++number)
        if (const Record* record = record_of(number))
            busy |= record->orphan || !try_release(*entry_of(number));
    if (!busy)
        start_new_generation();
}

std::int64_t vorn_serv_mem_stat(int* count) {
    if (!count)
        return 0;
    const Hold hold(Hold::ALONE);
    std::int64_t bytes = released_bytes;
    *count = released_count;
    for (int number = 1; number <= registered_threads(); ++number)
        if (Record* record = record_of(number)) {
            bytes += record->direct_bytes;
            *count += record->direct_count;
            for (const Slot& slot : record->slots()) {
                bytes += slot.allocated;
                *count += slot.block != nullptr;
            }
        }
    return bytes;
}
