// vorn_peak [AREA [WORD]]: the lines of all areas, or of one, or those of it that hold the word.
#include "peak.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <map>

namespace vorn::peak {
namespace {

using Clock = std::chrono::steady_clock;

constexpr int LEAST_RUNS = 5;
constexpr std::chrono::milliseconds LEAST_TIME{400};

std::string wanted_word;

std::map<std::string, std::function<void()>>& areas() {
    static std::map<std::string, std::function<void()>> all;
    return all;
}

double rate(const Work& work) {
    const auto start = Clock::now();
    work.run();
    return work.operations / std::chrono::duration<double>(Clock::now() - start).count();
}

} // namespace

Area::Area(const char* name, std::function<void()> lines) {
    areas().emplace(name, std::move(lines));
}

void in_own_process(const std::function<void()>& lines) {
    std::fflush(stdout);
    const pid_t child = fork();
    if (child == 0) {
        lines();
        std::exit(0);
    }
    int status = 0;
    if (child < 0 || waitpid(child, &status, 0) < 0 || status != 0) {
        std::fputs("A measurement failed.\n", stderr);
        std::exit(1);
    }
}

std::string shape(std::int64_t m, std::int64_t n, std::int64_t k) {
    return std::to_string(m) + " x " + std::to_string(n) + " x " + std::to_string(k);
}

void measure(const Line& line) {
    if ((line.routine + " " + line.shape).find(wanted_word) == std::string::npos)
        return;
    double best = 0, limit = 0;
    const auto start = Clock::now();
    for (int runs = 0; runs < LEAST_RUNS || Clock::now() - start < LEAST_TIME; ++runs) {
        limit = std::max(limit, rate(line.limit));
        if (line.reset)
            line.reset();
        best = std::max(best, rate(line.work));
    }
    const double share = 100 * best / limit;
    std::printf("%-7s %-44s %-20s %8.1f %5.0f %% %3d %%%s\n", line.path.c_str(),
                line.routine.c_str(), line.shape.c_str(), best / 1e9, share, line.aim,
                share < line.aim ? "  missed" : "");
    std::fflush(stdout);
}

} // namespace vorn::peak

int main(int argc, char** argv) {
    using namespace vorn::peak;
    if (argc > 3 || (argc > 1 && !areas().contains(argv[1]))) {
        std::fputs("Usage: vorn_peak [AREA [WORD]]\nAreas:", stderr);
        for (const auto& [name, lines] : areas())
            std::fprintf(stderr, " %s", name.c_str());
        std::fputs("\n", stderr);
        return 1;
    }
    if (argc > 2)
        wanted_word = argv[2];
    std::printf("%-7s %-44s %-20s %8s %7s %5s\n", "path", "routine", "shape", "10^9/s", "share",
                "aim");
    for (const auto& [name, lines] : areas())
        if (argc < 2 || name == argv[1])
            in_own_process(lines);
}
