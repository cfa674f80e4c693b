// The benchmark that the health checker runs on every node: it times C += A * B for matrices of
// integers, on all processors, and prints the best rate as "mops=...", in million operations a
// second.
//
//     torvane8 [M N K [ITERATIONS [WARM-UPS]]]
//
// Any other number of arguments gives the defaults, which take 17 GB. `Program` names the element
// types A, B and Offset, the `entry` to time, `fill(array, index)` and the MEMORY_FACTOR.
#pragma once

#include "vorn/vorn.h"

#include <omp.h>
#include <pmmintrin.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <limits>
#include <memory>

namespace torvane {

inline std::uint64_t physical_memory_size() {
    return std::uint64_t(sysconf(_SC_PHYS_PAGES)) * std::uint64_t(sysconf(_SC_PAGESIZE));
}

enum class Array { a = 1, b, c };

struct Settings {
    int m = 65536, n = 65536, k = 1120;
    int iterations = 9, warm_ups = 1;
};

inline Settings read_settings(int argc, char** argv) {
    Settings settings;
    int* const in_order[] = {&settings.m, &settings.n, &settings.k, &settings.iterations,
                             &settings.warm_ups};
    if (argc >= 4 && argc <= 6)
        for (int i = 1; i < argc; ++i)
            *in_order[i - 1] = int(std::atol(argv[i]));
    return settings;
}

// Columns at a multiple of 64 elements would fall into the same sets of the cache.
constexpr int PADDING = 16;

constexpr int leading_dimension(int rows) {
    return rows % 64 == 0 ? rows + PADDING : rows;
}

// Room for a matrix that is stored either way, with padding.
constexpr std::int64_t operand_elements(std::int64_t rows, std::int64_t cols) {
    return std::max(rows, cols) * (std::min(rows, cols) + PADDING);
}

template <class T>
auto allocate(std::int64_t count) {
    return std::unique_ptr<T[], void (*)(void*)>(static_cast<T*>(vorn_calloc(count, sizeof(T), 64)),
                                                 vorn_free);
}

// On all threads, which are then up before the first product.
template <class Program, class T>
void fill(Array array, T* elements, std::int64_t count) {
#pragma omp parallel for schedule(static)
    for (std::int64_t i = 0; i < count; ++i)
        elements[i] = T(Program::fill(array, i));
}

// In seconds; the largest double without any run.
double best_time(int runs, const auto& work) {
    using Clock = std::chrono::steady_clock;
    double best = std::numeric_limits<double>::max();
    for (int run = 0; run < runs; ++run) {
        const auto start = Clock::now();
        work();
        best = std::min(best, std::chrono::duration<double>(Clock::now() - start).count());
    }
    return std::max(best, 1e-9);
}

inline int fail(const char* text) {
    std::fputs(text, stdout);
    return 1;
}

template <class Program>
int run(int argc, char** argv) {
    using A = typename Program::A;
    using B = typename Program::B;
    // Before the first thread starts: they inherit it.
    _mm_setcsr(_mm_getcsr() | _MM_FLUSH_ZERO_ON | _MM_DENORMALS_ZERO_ON);
    const Settings s = read_settings(argc, argv);
    vorn_enable_instructions(VORN_ENABLE_AVX512_E1);

    const char* const too_large = "Too large value of m, n, and/or k. \n";
    const double usable = 0.95 * double(physical_memory_size());
    const std::int64_t m = s.m, n = s.n, k = s.k;
    if (Program::MEMORY_FACTOR * (double(n * k) + double(k * m) + double(n * m)) >= usable)
        return fail(too_large);
    if (m < 1 || n < 1 || k < 1)
        return fail("invalid value of m, n, or k\n");
    // Linux would grant more than it has, and kill the process that fills it.
    const std::int64_t in_a = operand_elements(m, k), in_b = operand_elements(k, n),
                       in_c = n * (m + PADDING);
    if (double(in_a * sizeof(A) + in_b * sizeof(B) + in_c * sizeof(std::int32_t)) >= usable)
        return fail(too_large);

    const auto a = allocate<A>(in_a);
    const auto b = allocate<B>(in_b);
    const auto c = allocate<std::int32_t>(in_c);
    if (!a || !b || !c)
        return fail("Cannot allocate memory for arrays");
    std::fflush(nullptr);
    omp_set_num_threads(omp_get_num_procs());
    fill<Program>(Array::a, a.get(), in_a);
    fill<Program>(Array::b, b.get(), in_b);
    fill<Program>(Array::c, c.get(), in_c);

    const auto product = [&, lda = leading_dimension(s.m), ldb = leading_dimension(s.k)] {
        const float one = 1;
        const typename Program::Offset no_offset = 0;
        const std::int32_t no_c_offset = 0;
        Program::entry("N", "N", "F", &s.m, &s.n, &s.k, &one, a.get(), &lda, &no_offset, b.get(),
                       &ldb, &no_offset, &one, c.get(), &lda, &no_c_offset);
    };
    best_time(s.warm_ups, product);
    const double operations = 2.0 * s.m * (double(s.n) * s.k);
    std::printf("mops=%.3f\n", operations / (best_time(s.iterations, product) * 1e6));
    if (std::fflush(stdout) == 0)
        return 0;
    std::perror("Cannot write the result");
    return 1;
}

} // namespace torvane
