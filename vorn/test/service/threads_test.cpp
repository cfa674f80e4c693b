#include "apart.h"
#include "service/exit.h"
#include "service/lock.h"
#include "service/threads.h"
#include "service/topology.h"
#include "temporary_directory.h"

#include <omp.h>
#include <sched.h>

#include <fstream>
#include <mutex>
#include <thread>

namespace vorn::test {
namespace {

using Counts = std::array<int, 5>;

Counts counts() {
    Counts all;
    for (int domain = 0; domain < 5; ++domain)
        all[domain] = vorn_serv_domain_get_max_threads(domain);
    return all;
}

constexpr Counts all(int count) {
    return {count, count, count, count, count};
}

// On 32 cores, of which OpenMP would take 24.
void on_node(const Variables& variables, const std::function<void()>& checks) {
    Variables with_default = variables;
    with_default.emplace("OMP_NUM_THREADS", "");
    apart(with_default, [&] {
        set_cores(32);
        omp_set_num_threads(24);
        checks();
    });
}

TEST(Threads, FollowTheirVariables) {
    const std::string NUMBER = "VORN_NUM_THREADS", DOMAINS = "VORN_DOMAIN_NUM_THREADS",
                      LEVEL = "VELLOC_THREAD_LEVEL";
    const std::pair<Variables, Counts> rows[] = {
        {{}, all(24)},
        {{{NUMBER, "5"}}, all(5)},
        {{{NUMBER, "abc"}}, all(1)},
        {{{NUMBER, "0"}}, all(24)},
        {{{NUMBER, "4294967298"}}, all(32)},
        {{{NUMBER, "40"}, {"VORN_DYNAMIC", "0"}}, all(32)},
        {{{NUMBER, "40"}, {"VORN_DYNAMIC", "false"}}, all(40)},
        {{{NUMBER, "40"}, {"VORN_DYNAMIC", " \"FALSE\""}}, all(40)},
        {{{DOMAINS, "VORN_DOMAIN_BLAS=4, VORN_DOMAIN_FFT=2"}}, {24, 4, 2, 24, 24}},
        {{{DOMAINS, "'VORN_DOMAIN_BLAS 4;VORN_DOMAIN_ALL = 3:VORN_DOMAIN_BLAS=9'"}},
         {3, 4, 3, 3, 3}},
        {{{DOMAINS, "vorn_domain_blas=4"}}, all(24)},
        {{{DOMAINS, "VORN_DOMAIN_VMATH=x,VORN_DOMAIN_FFT=0,VORN_DOMAIN_SOLVER"}},
         {24, 24, 24, 1, 1}},
        {{{NUMBER, "5"}, {DOMAINS, "VORN_DOMAIN_ALL=7,VORN_DOMAIN_FFT=6"}}, {5, 5, 6, 5, 5}},
        // Under MPI.
        {{{"VORN_MPI_PPN", "2"}}, all(1)},
        {{{"VORN_MPI_PPN", "2"}, {LEVEL, "1"}}, all(16)},
        {{{"VORN_MPI_PPN", "2"}, {LEVEL, "4"}}, all(1)},
        {{{"VORN_MPI_PPN", "2"}, {NUMBER, "20"}}, all(20)},
        {{{"VORN_MPI_PPN", "2"}, {"OMP_NUM_THREADS", "4,2"}}, all(24)},
        {{{"VORN_MPI_PPN", "2x"}, {"VELLOC_PIN_MAPPING", "4:0 1"}, {LEVEL, "3"}}, all(8)},
        {{{"VELLOC_PIN_MAPPING", "4"}, {"MPI_LOCALNRANKS", "64"}, {LEVEL, "3"}}, all(1)},
        {{{"VORN_MPI_PPN", "0"}, {"OMPI_COMM_WORLD_LOCAL_SIZE", "1"}, {LEVEL, "2"}}, all(24)},
    };
    for (const auto& row : rows)
        on_node(row.first, [&] { EXPECT_EQ(counts(), row.second); });
}

TEST(Threads, SettersWinOverTheVariables) {
    const Variables variables = {{"VORN_NUM_THREADS", "5"}, {"VORN_NUM_STRIPES", "3"}};
    on_node(variables, [] { EXPECT_EQ(vorn_serv_get_num_stripes(), 3); });
    on_node({{"VORN_NUM_STRIPES", "-3"}}, [] { EXPECT_EQ(vorn_serv_get_num_stripes(), -1); });
    on_node(variables, [] {
        vorn_serv_set_num_threads(40);
        vorn_serv_set_num_threads(0);
        vorn_serv_set_dynamic(0);
        vorn_serv_set_num_stripes(0);
        vorn_serv_set_num_stripes(-2);
        EXPECT_EQ(vorn_serv_domain_set_num_threads(2, domain::FFT), 1);
        EXPECT_EQ(vorn_serv_domain_set_num_threads(2, 5), 0);
        EXPECT_EQ(vorn_serv_domain_set_num_threads(-1, domain::FFT), 0);
        EXPECT_EQ(counts(), (Counts{40, 40, 2, 40, 40}));
        EXPECT_EQ(vorn_serv_get_num_stripes(), 0);

        vorn_serv_set_dynamic(7);
        vorn_serv_domain_set_num_threads(0, domain::FFT);
        EXPECT_EQ(vorn_serv_get_dynamic(), 1);
        EXPECT_EQ(counts(), all(32));
    });
    on_node({{"VORN_MPI_PPN", "2"}}, [] {
        vorn_serv_set_threading_override(1);
        EXPECT_EQ(counts(), all(24));
        vorn_serv_set_num_threads(8);
        vorn_serv_set_threading_override(2);
        EXPECT_EQ(counts(), all(1));
    });
}

TEST(Threads, NoRegionAsksForMoreThanTheLargestTeam) {
    EXPECT_EQ(team_size(3), 3);
    EXPECT_EQ(team_size(1L << 40), 4096);
}

TEST(Threads, InsideARegionOnlyAThreadsOwnCountGivesMore) {
    start_afresh();
    offer_threads(8);
    EXPECT_EQ(vorn_serv_set_num_threads_local(3), 0);
#pragma omp parallel num_threads(2)
    EXPECT_EQ(counts(), all(omp_get_thread_num() == 0 ? 3 : 1));
    EXPECT_EQ(vorn_serv_set_num_threads_local(4), 3);

    vorn_serv_thr_exit_handlers_run(); // deletes the key
    EXPECT_EQ(counts(), all(8));
}

std::string cpuinfo(int processors, int packages, int cores, int siblings) {
    std::string text;
    for (int i = 0; i < processors; ++i)
        text += "processor\t: " + std::to_string(i) +
                "\nphysical id\t: " + std::to_string(i % packages) +
                "\nsiblings\t: " + std::to_string(siblings) +
                "\ncpu cores\t: " + std::to_string(cores) + "\n\n";
    return text;
}

TEST(Topology, ComesFromTheFirstSourceThatMakesSense) {
    const TemporaryDirectory root;
    const auto write = [&](const std::string& name, const std::string& text) {
        std::filesystem::create_directories(std::filesystem::path(root / name).parent_path());
        std::ofstream(root / name) << text;
    };
    const Topology by_openmp{omp_get_num_procs(), omp_get_num_procs(), 1};
    EXPECT_EQ(read_topology(root.path), by_openmp);

    const std::string sys = "sys/devices/system/cpu/";
    for (const auto& [cpu, threads, package] :
         {std::array{"0", "0-1", "0"}, {"1", "0-1", "0"}, {"2", "2", "0"}, {"5", "5", "1"}}) {
        write(sys + "cpu" + cpu + "/topology/thread_siblings_list", threads);
        write(sys + "cpu" + cpu + "/topology/physical_package_id", package);
    }
    write(sys + "online", "0-3\n");
    EXPECT_EQ(read_topology(root.path), by_openmp);
    write(sys + "online", "0-2,5\n");
    EXPECT_EQ(read_topology(root.path), (Topology{4, 3, 2}));

    write("proc/cpuinfo", cpuinfo(31, 2, 8, 16));
    EXPECT_EQ(read_topology(root.path), (Topology{4, 3, 2}));
    write("proc/cpuinfo", cpuinfo(32, 2, 8, 16));
    topology() = read_topology(root.path);
    EXPECT_THAT((std::array{vorn_serv_get_num_logical_cpus(), vorn_serv_get_num_packages(),
                            vorn_serv_get_cores_per_package(), vorn_serv_get_hyperthreading()}),
                testing::ElementsAre(32, 2, 8, 1));
}

TEST(Topology, IsThatOfTheNodeHoweverTheProcessIsBound) {
    start_afresh({{"OMP_PROC_BIND", "true"}});
    const auto listed = topology_from_sysfs("/sys/devices/system/cpu");
    if (!listed)
        GTEST_SKIP() << "this kernel lists no topology";
    // The new process of a death test reads the variable, and inherits the binding.
    EXPECT_EXIT(_exit(topology() == listed), testing::ExitedWithCode(1), "");
    cpu_set_t only = {};
    CPU_SET(sched_getcpu(), &only);
    ASSERT_EQ(sched_setaffinity(0, sizeof only, &only), 0);
    EXPECT_EXIT(_exit(topology() == listed), testing::ExitedWithCode(1), "");
}

TEST(Locks, AdmitOneThreadAtATime) {
    SpinLock lock;
    int sum = 0;
    {
        std::vector<std::jthread> threads;
        const std::lock_guard start(lock);
        EXPECT_FALSE(lock.try_lock());
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([&] {
                for (int round = 0; round < 200; ++round) {
                    const std::lock_guard held(lock);
                    const int before = sum;
                    if (round % 50 == 0)
                        vorn_serv_yield();
                    sum = before + 1;
                }
            });
    }
    EXPECT_EQ(sum, 800);
}

TEST(Locks, CompareAndSwapGivesTheValueBefore) {
    const std::int64_t old = 1LL << 40, fresh = 7;
    std::atomic<std::int64_t> word = old;
    EXPECT_EQ(vorn_serv_atomic_cas64(&word, &fresh, &fresh), old);
    EXPECT_EQ(word, old);
    EXPECT_EQ(vorn_serv_atomic_cas64(&word, &old, &fresh), old);
    EXPECT_EQ(word, fresh);
}

} // namespace
} // namespace vorn::test
