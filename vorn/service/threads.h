// How many threads an operation may use. The first query reads the environment; a value that was
// set before wins over its variable, and one that is set later replaces it.
#pragma once

namespace vorn {

namespace domain {
constexpr int ALL = 0, BLAS = 1, FFT = 2, VMATH = 3, SOLVER = 4;
} // namespace domain

// How many threads to ask OpenMP for, which ends the process when it can't have them all: those
// that are wanted, but 4096 at most.
int team_size(long wanted);

} // namespace vorn

// At least 1: the calling thread's own count, else the domain's, else that of all domains, else
// OpenMP's. Dynamic threading, which is on unless VORN_DYNAMIC is false, holds all but the first
// to the physical cores, to 1 inside a parallel region, and to an MPI rank's share of the node.
int vorn_serv_domain_get_max_threads(int domain);
int vorn_serv_get_max_threads();
int vorn_serv_get_dynamic();
// Of a product through double precision; -1 unless set.
int vorn_serv_get_num_stripes();

int vorn_serv_get_num_packages();
int vorn_serv_get_cores_per_package();
int vorn_serv_get_hyperthreading();
int vorn_serv_get_num_logical_cpus();

// Ignores a count below 1.
void vorn_serv_set_num_threads(int count);
// 0 takes the domain's count away. Gives 1, or 0 for an unknown domain or a negative count.
int vorn_serv_domain_set_num_threads(int count, int domain);
// For the calling thread; 0 takes its count away. Gives the one before.
int vorn_serv_set_num_threads_local(int count);
void vorn_serv_set_dynamic(int flag);
// Ignores a negative count.
void vorn_serv_set_num_stripes(int count);
// Under dynamic threading: 1 ignores MPI, any other value allows one thread.
void vorn_serv_set_threading_override(int value);

int vorn_serv_in_parallel();
// As the variables of the MPI launchers say, or -1.
int vorn_serv_mpi_ranks_per_node();
void vorn_serv_thread_init_env();
