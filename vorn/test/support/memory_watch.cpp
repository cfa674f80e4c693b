// The linker sends the calls of vorn_serv_allocate and vorn_serv_deallocate here. The table of
// allocators would show only padded sizes, mixed with what the memory manager takes for itself.

#include "support/memory_watch.h"

#include "service/memory.h"
#include "support/guarded.h"

#include <algorithm>
#include <cassert>
#include <map>
#include <mutex>
#include <optional>

namespace vorn::test {
namespace {

struct State {
    Refusal refuses;
    std::vector<Request> requests = {};
    std::map<void*, Guarded<unsigned char>> blocks = {};
};

std::mutex state_mutex;
std::optional<State> state;

} // namespace

void* real_allocate(std::size_t, int) asm("__real__Z18vorn_serv_allocatemi");
void* wrapped_allocate(std::size_t, int) asm("__wrap__Z18vorn_serv_allocatemi");
void real_deallocate(void*) asm("__real__Z20vorn_serv_deallocatePv");
void wrapped_deallocate(void*) asm("__wrap__Z20vorn_serv_deallocatePv");

void* wrapped_allocate(std::size_t size, int alignment) {
    std::unique_lock lock(state_mutex);
    if (!state || size == 0) {
        lock.unlock();
        return real_allocate(size, alignment);
    }
    Request request{int(state->requests.size()) + 1, size, alignment, nullptr};
    if (!state->refuses(request)) {
        Guarded<unsigned char> block(size, 0xff, {.boundary = usable_alignment(alignment)});
        request.block = block.data();
        state->blocks.emplace(request.block, std::move(block));
    }
    state->requests.push_back(request);
    return request.block;
}

void wrapped_deallocate(void* block) {
    std::unique_lock lock(state_mutex);
    if (state && state->blocks.erase(block))
        return;
    lock.unlock();
    real_deallocate(block);
}

Refusal refuse_none() {
    return [](const Request&) { return false; };
}

Refusal refuse_all() {
    return [](const Request&) { return true; };
}

Refusal refuse_nth(int number) {
    return [number](const Request& request) { return request.number == number; };
}

MemoryWatch::MemoryWatch(Refusal refuses) {
    const std::lock_guard lock(state_mutex);
    assert(!state);
    state = State{std::move(refuses)};
}

MemoryWatch::~MemoryWatch() {
    const std::lock_guard lock(state_mutex);
    state.reset();
}

std::vector<Request> MemoryWatch::requests() const {
    const std::lock_guard lock(state_mutex);
    return state->requests;
}

std::vector<std::size_t> MemoryWatch::sizes() const {
    std::vector<std::size_t> sizes;
    for (const Request& request : requests())
        sizes.push_back(request.size);
    return sizes;
}

int MemoryWatch::refused() const {
    return int(std::ranges::count(requests(), nullptr, &Request::block));
}

int MemoryWatch::outstanding() const {
    const std::lock_guard lock(state_mutex);
    return int(state->blocks.size());
}

} // namespace vorn::test
