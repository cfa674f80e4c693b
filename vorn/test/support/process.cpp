#include "support/process.h"

#include "service/threads.h"
#include "service/topology.h"

#include <unistd.h>

#include <cstdlib>
#include <cstring>
#include <optional>
#include <vector>

namespace vorn::test {
namespace {

std::optional<int> pretended_path;

// OpenMP has read its own before main, and the library must see the same.
bool is_read_by_library(const std::string& name) {
    return name.starts_with("VORN_") || name.starts_with("VELLOC_") ||
           name == "OMPI_COMM_WORLD_LOCAL_SIZE" || name == "MPI_LOCALNRANKS";
}

} // namespace

// The linker sends the calls of vorn_serv_cpu_detect here.
int real_cpu_detect() asm("__real__Z20vorn_serv_cpu_detectv");
int wrapped_cpu_detect() asm("__wrap__Z20vorn_serv_cpu_detectv");

int wrapped_cpu_detect() {
    return pretended_path ? *pretended_path : real_cpu_detect();
}

void pretend_path(int path) {
    pretended_path = path;
}

void start_afresh(const Variables& variables) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    ASSERT_EQ(vorn_serv_cpu_raw_type(0), -1)
        << "the code path is fixed already: this case needs a process of its own";

    std::vector<std::string> names;
    for (char** entry = environ; *entry; ++entry)
        names.emplace_back(*entry, std::strcspn(*entry, "="));
    for (const std::string& name : names)
        if (is_read_by_library(name))
            unsetenv(name.c_str());
    for (const auto& [name, value] : variables)
        setenv(name.c_str(), value.c_str(), 1);
}

void force(const PathSetup& setup, const Variables& more) {
    Variables variables = more;
    if (setup.cap)
        variables.emplace("VORN_ENABLE_INSTRUCTIONS", setup.cap);
    if (setup.repro)
        variables.emplace("VORN_REPRO", setup.repro);
    ASSERT_NO_FATAL_FAILURE(start_afresh(variables));

    Processor& record = processor();
    if (!record.has(setup.needs))
        GTEST_SKIP() << "this processor can't run " << setup.name;
    record.features = (record.features | setup.added) & ~setup.removed;
    if (setup.added & feature::AMX_TILE)
        record.request_tiles = [] { return true; };

    const int path = vorn_serv_cpu_detect();
    if (setup.path < 0)
        return;
    ASSERT_EQ(path, setup.path);
    // On the narrowest paths a branch that the case adds changes the target.
    if (!more.contains("VORN_REPRO")) {
        ASSERT_EQ(current_target(), setup.target);
    }
}

void set_cores(int cores, int packages) {
    topology() = {cores, cores, packages};
}

void offer_threads(int threads) {
    set_cores(threads);
    vorn_serv_set_num_threads(threads);
}

} // namespace vorn::test
