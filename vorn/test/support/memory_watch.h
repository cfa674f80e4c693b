// Sees and refuses the requests of vorn_serv_allocate, on every thread, as long as it lives.
//
//     for (int n = 1;; ++n) {
//         const MemoryWatch watch(refuse_nth(n));
//         ... // a product, and its check
//         EXPECT_EQ(watch.outstanding(), 0);
//         if (watch.refused() == 0)
//             break;
//     }
//
// A block that it grants is filled with 0xff, a NaN in double precision, and ends as close to a
// protected page as its alignment allows. One watch at a time; its blocks end with it.
#pragma once

#include <cstddef>
#include <functional>
#include <vector>

namespace vorn::test {

struct Request {
    int number; // from 1
    std::size_t size;
    int alignment;
    void* block; // null if it was refused
};

// Says whether to refuse. Called by one thread at a time, before there is a block.
using Refusal = std::function<bool(const Request&)>;

Refusal refuse_none();
Refusal refuse_all();
Refusal refuse_nth(int number);

class MemoryWatch {
public:
    explicit MemoryWatch(Refusal refuses = refuse_none());
    MemoryWatch(const MemoryWatch&) = delete;
    ~MemoryWatch();

    // In their order. A request for 0 bytes gives null as ever, and isn't counted.
    std::vector<Request> requests() const;
    std::vector<std::size_t> sizes() const;
    int refused() const;
    // Granted and not yet returned.
    int outstanding() const;
};

} // namespace vorn::test
