// Times a routine of the math library beside a loop that shows the processor's limit for it.
// Each source of this folder is one area:
//
//     const Area area("dgemm", [] {
//         measure({"7", "xdgemm", shape(m, n, k), {2.0 * m * n * k, product}, fma_512(), 80});
//     });
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace vorn::peak {

struct Work {
    double operations; // of one run; a multiplication and an addition are two
    std::function<void()> run;
};

struct Line {
    std::string path, routine, shape;
    Work work;
    Work limit;
    int aim;                       // the share of the limit to reach, in percent
    std::function<void()> reset{}; // before each run of the work, not timed
};

// Runs both in turn, so that they meet the same machine, and prints the best rate of the work with
// its share of the limit's best. Does nothing for a line that the command line didn't ask for.
void measure(const Line& line);

// Each area runs in a process of its own, so it may choose a code path or a number of threads.
struct Area {
    Area(const char* name, std::function<void()> lines);
};

// Likewise for a part of an area. Only for a caller that hasn't started threads yet.
void in_own_process(const std::function<void()>& lines);

// "m x n x k"
std::string shape(std::int64_t m, std::int64_t n, std::int64_t k);

// An array at a multiple of 4096.
template <class T>
class Array {
public:
    Array(std::size_t count, T value) : cells_(count + 4096 / sizeof(T), value) {}
    T* data() {
        return cells_.data() + -reinterpret_cast<std::uintptr_t>(cells_.data()) % 4096 / sizeof(T);
    }

private:
    std::vector<T> cells_;
};

} // namespace vorn::peak
