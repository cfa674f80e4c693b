// Arrays for routines that run without sanitizers: each ends at a page that can't be touched.
#pragma once

#include <algorithm>
#include <cstddef>
#include <memory>
#include <span>

namespace vorn::test {

// Where an array begins: `offset` bytes behind a multiple of `boundary`. It ends as close to the
// page as that allows.
struct Placement {
    std::size_t boundary = 1, offset = 0;
};

class GuardedBytes {
public:
    GuardedBytes(std::size_t size, Placement placement);
    void* data() const { return data_; }

private:
    struct Release {
        std::size_t pages;
        void operator()(char* mapping) const;
    };
    std::unique_ptr<char, Release> mapping_;
    void* data_;
};

// Cheap enough for the innermost loop of a table of cases: small mappings are used again.
template <class T>
class Guarded : private GuardedBytes, public std::span<T> {
public:
    explicit Guarded(std::size_t count, T value = T(), Placement placement = {})
        : GuardedBytes(count * sizeof(T), placement), std::span<T>(
                                                          static_cast<T*>(GuardedBytes::data()),
                                                          count) {
        if (count > 0)
            fill(value);
    }
    using std::span<T>::data;

private:
    // By doubling, as bytes: the elements needn't be aligned, and a loop is slow in a test build.
    void fill(T value) {
        char* bytes = static_cast<char*>(GuardedBytes::data());
        std::copy_n(reinterpret_cast<const char*>(&value), sizeof value, bytes);
        for (std::size_t done = sizeof value, all = this->size_bytes(); done < all; done *= 2)
            std::copy_n(bytes, std::min(done, all - done), bytes + done);
    }
};

} // namespace vorn::test
