#include "service/timer.h"

#include "service/environment.h"
#include "service/processor.h"

#include <cpuid.h>
#include <x86gprintrin.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <new>
#include <sstream>

namespace vorn {
namespace {

using Clock = std::chrono::steady_clock;
using Nanoseconds = std::chrono::duration<double, std::nano>;

// The busy loop stands for so many cycles.
constexpr int SPIN_CYCLES = 1'000'000, CYCLES_PER_ROUND = 1000;

// CPUID lets every earlier instruction finish.
void serialise() {
    unsigned eax, ebx, ecx, edx;
    __cpuid(0, eax, ebx, ecx, edx);
}

std::uint64_t counter() {
    serialise();
    return __rdtsc();
}

struct Moment {
    std::uint64_t ticks;
    Clock::time_point time;
};

// The closest of a few pairs of readings: the thread may lose the processor between two.
Moment moment() {
    Moment best = {};
    auto closest = Clock::duration::max();
    for (int pair = 0; pair < 3; ++pair) {
        const auto before = Clock::now();
        const Moment read{counter(), Clock::now()};
        if (read.time - before < closest) {
            closest = read.time - before;
            best = read;
        }
    }
    return best;
}

// From now to the beginning of the next second.
double measure_counter() {
    constexpr std::chrono::microseconds SHORTEST(100);
    const Moment first = moment();
    for (const std::time_t second = std::time(nullptr); std::time(nullptr) == second;) {
    }
    const Moment last = moment();
    const Nanoseconds passed = last.time - first.time;
    if (passed < SHORTEST || last.ticks == first.ticks)
        return vorn_serv_cpu_frequency();
    return double(last.ticks - first.ticks) / passed.count();
}

} // namespace

double frequency_from_brand(std::string_view brand_end) {
    if (brand_end.empty() || brand_end[0] == 0)
        return 0;
    for (std::size_t i = 4; i + 2 < brand_end.size(); ++i) {
        const char letter = brand_end[i];
        const int unit = letter == 'M' ? 1 : letter == 'G' ? 1000 : letter == 'T' ? 1'000'000 : 0;
        if (unit == 0 || brand_end.substr(i + 1, 2) != "Hz")
            continue;
        const auto digit = [&](int before) { return brand_end[i - before] - '0'; };
        const int megahertz =
            brand_end[i - 3] == '.'
                ? digit(4) * unit + digit(2) * (unit / 10) + digit(1) * (unit / 100)
                : digit(4) * 1000 + digit(3) * 100 + digit(2) * 10 + digit(1);
        return std::max(megahertz, 0) * 0.001;
    }
    return 0;
}

double frequency_from_cpuinfo(std::string_view text) {
    std::istringstream lines{std::string(text)};
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with("cpu MHz")) {
            const auto colon = line.find(':');
            return colon == std::string::npos ? 0 : std::strtod(&line[colon + 1], nullptr) * 0.001;
        }
    return 0;
}

} // namespace vorn

using namespace vorn;

void vorn_serv_tsc(std::uint64_t* ticks) {
    const std::uint64_t now = counter();
    if (ticks)
        *ticks = now;
}

double vorn_serv_timer_frequency() {
    static const double frequency = measure_counter();
    return frequency;
}

double vorn_serv_seconds() {
    const double ticks_per_second = vorn_serv_timer_frequency() * 1e9;
    return double(counter()) / ticks_per_second;
}

float vorn_serv_seconds_float() {
    return float(vorn_serv_seconds());
}

double vorn_serv_cpu_frequency() {
    const auto& brand = processor().brand_end;
    if (const double named = frequency_from_brand({brand.data(), brand.size()}); named > 0)
        return named;
    try {
        if (const double listed = frequency_from_cpuinfo(file_text("/proc/cpuinfo")); listed > 0)
            return listed;
    } catch (const std::bad_alloc&) {
        // The calibration needs no memory.
    }
    return vorn_serv_calibrate_frequency();
}

// Not timed by the counter, whose own frequency may be waiting for this answer.
double vorn_serv_calibrate_frequency() {
    Nanoseconds shortest = Nanoseconds::max();
    for (int run = 0; run < 3; ++run) {
        const auto start = Clock::now();
        vorn_serv_spin_delay(0);
        shortest = std::min<Nanoseconds>(shortest, Clock::now() - start);
    }
    return SPIN_CYCLES / std::max(shortest.count(), 1.0);
}

void vorn_serv_spin_delay(int) {
    serialise();
    for (int left = SPIN_CYCLES; left > 0; left -= CYCLES_PER_ROUND)
        asm volatile("");
}
