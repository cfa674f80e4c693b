// Work buffers. Each thread keeps up to five of them from call to call, so that a repeated product
// doesn't ask the system again. Any thread may return a buffer, also after its owner has ended.
//
//     const Buffer panel(bytes, 128);
//     if (!panel)
//         return product_without_panel();
//     pack(panel.as<double>());
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

// Null for size 0, or if there is no memory. The contents are undefined. An alignment that isn't a
// power of two of at least 64 counts as 64.
void* vorn_serv_allocate(std::size_t size, int alignment);
// Also takes null.
void vorn_serv_deallocate(void* buffer);

// Give the buffers that aren't in use back to the system: the caller's (giving 0), or everybody's.
int vorn_serv_thread_free_buffers();
void vorn_serv_free_buffers();

// The bytes and the number of all blocks that the library holds or has handed out; 0 without count.
std::int64_t vorn_serv_mem_stat(int* count);

namespace vorn {

// Owns a block of vorn_serv_allocate, or nothing.
class Buffer {
public:
    Buffer() = default;
    Buffer(std::size_t size, int alignment) : block_(vorn_serv_allocate(size, alignment)) {}

    explicit operator bool() const { return bool(block_); }
    void* get() const { return block_.get(); }
    template <class T>
    T* as() const {
        return static_cast<T*>(get());
    }

private:
    struct Release {
        void operator()(void* block) const { vorn_serv_deallocate(block); }
    };
    std::unique_ptr<void, Release> block_;
};

} // namespace vorn
