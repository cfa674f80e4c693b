#include "service/threads.h"

#include "service/environment.h"
#include "service/exit.h"
#include "service/tls_key.h"
#include "service/topology.h"

#include <omp.h>

#include <algorithm>
#include <charconv>
#include <climits>
#include <cstdlib>
#include <optional>
#include <string_view>

namespace vorn {
namespace {

constexpr int UNSET = -1, LONGEST_VALUE = 256, HIGHEST_MPI_LEVEL = 3, LARGEST_TEAM = 4096;

// In the order of their numbers.
constexpr std::string_view DOMAINS[] = {"VORN_DOMAIN_ALL", "VORN_DOMAIN_BLAS", "VORN_DOMAIN_FFT",
                                        "VORN_DOMAIN_VMATH", "VORN_DOMAIN_SOLVER"};

struct Settings {
    std::atomic<int> counts[std::size(DOMAINS)] = {UNSET, UNSET, UNSET, UNSET, UNSET};
    std::atomic<int> dynamic = UNSET, stripes = UNSET, override = UNSET;
    std::atomic<int> openmp_count = UNSET, mpi_level = UNSET;
};

constinit Settings settings;
constinit vorn_tls_key_record own_count(vorn_serv_thr_exit_handler_push);

bool is_domain(int domain) {
    return domain >= 0 && domain < std::ssize(DOMAINS);
}

void set_if_unset(std::atomic<int>& setting, int value) {
    int unset = UNSET;
    setting.compare_exchange_strong(unset, value);
}

// The number at the beginning of the text, as large as an int can be, if `end` follows it.
std::optional<int> number_before(char end, const char* text) {
    char* rest;
    const long number = std::strtol(text, &rest, 10);
    if (rest == text || *rest != end)
        return std::nullopt;
    return int(std::clamp<long>(number, INT_MIN, INT_MAX));
}

// Of a text that holds only digits, as large as an int can be.
std::optional<int> numeric(std::string_view text) {
    if (text.empty() || text.find_first_not_of("0123456789") != std::string_view::npos)
        return std::nullopt;
    int number = INT_MAX; // stays if the text's is larger
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

// What is no number counts as 1, and 0 as nothing.
void offer_count(std::atomic<int>& setting, std::string_view text) {
    if (const int count = numeric(text).value_or(1); count > 0)
        set_if_unset(setting, count);
}

// Takes a word from the text: after any of `skipped`, up to one of `ends`.
std::string_view take_word(std::string_view& text, const char* skipped, const char* ends) {
    text.remove_prefix(std::min(text.find_first_not_of(skipped), text.size()));
    const std::string_view word = text.substr(0, text.find_first_of(ends));
    text.remove_prefix(word.size());
    return word;
}

// "VORN_DOMAIN_BLAS=4, VORN_DOMAIN_FFT 2"
void read_domain_counts(std::string_view text) {
    constexpr const char* SEPARATORS = " ,;:\"'";
    for (std::string_view name; !(name = take_word(text, SEPARATORS, "= \"'")).empty();) {
        const std::string_view value = take_word(text, " =", SEPARATORS);
        if (const int domain = std::ranges::find(DOMAINS, name) - DOMAINS; is_domain(domain))
            offer_count(settings.counts[domain], value);
    }
}

bool means_false(std::string_view text) {
    const std::string_view word = take_word(text, " \"'", " \"'");
    return word == "FALSE" || word == "false";
}

int read_mpi_ranks() {
    constexpr struct {
        const char* name;
        char end = 0;
    } SOURCES[] = {{"VORN_MPI_PPN"},
                   {"VELLOC_NUMBER_OF_MPI_PROCESSES_PER_NODE"},
                   {"VELLOC_PIN_MAPPING", ':'},
                   {"OMPI_COMM_WORLD_LOCAL_SIZE"},
                   {"MPI_LOCALNRANKS"}};
    for (const auto& [name, end] : SOURCES)
        if (const auto ranks = number_before(end, variable(name, LONGEST_VALUE).data()); ranks > 0)
            return *ranks;
    return UNSET;
}

const Settings& complete_settings() {
    static const Settings& complete = (vorn_serv_thread_init_env(), settings);
    return complete;
}

// Ranks that each take all cores would slow each other down, so they get threads only on request.
int share_of_node(const Settings& in_force, int count, bool was_asked_for) {
    if (in_force.override != UNSET)
        return in_force.override == 1 ? count : 1;
    const int ranks = vorn_serv_mpi_ranks_per_node();
    if (ranks == UNSET || was_asked_for || in_force.openmp_count > 0)
        return count;
    return in_force.mpi_level > 0 ? std::clamp(topology().cores / ranks, 1, count) : 1;
}

} // namespace

int team_size(long wanted) {
    return int(std::min<long>({wanted, omp_get_thread_limit(), LARGEST_TEAM}));
}

} // namespace vorn

using namespace vorn;

void vorn_serv_thread_init_env() {
    const auto read = [](const char* name) { return variable(name, LONGEST_VALUE); };
    if (const auto text = read("VORN_NUM_THREADS"); !text.empty())
        offer_count(settings.counts[domain::ALL], text);
    if (const auto stripes = numeric(read("VORN_NUM_STRIPES")))
        set_if_unset(settings.stripes, *stripes);
    read_domain_counts(read("VORN_DOMAIN_NUM_THREADS"));
    set_if_unset(settings.dynamic, !means_false(read("VORN_DYNAMIC")));
    if (const auto text = read("OMP_NUM_THREADS"); !text.empty())
        offer_count(settings.openmp_count, text);
    vorn_serv_mpi_ranks_per_node();
    if (const auto text = read("VELLOC_THREAD_LEVEL"); !text.empty()) {
        const int level = numeric(text).value_or(0);
        settings.mpi_level = level <= HIGHEST_MPI_LEVEL ? level : 0;
    }
}

int vorn_serv_mpi_ranks_per_node() {
    static const int ranks = read_mpi_ranks();
    return ranks;
}

int vorn_serv_domain_get_max_threads(int domain) {
    if (const int own = own_count.get(); own > 0)
        return own;
    const Settings& in_force = complete_settings();
    if (in_force.dynamic && omp_in_parallel())
        return 1;

    int asked = is_domain(domain) ? in_force.counts[domain].load() : UNSET;
    if (asked <= 0)
        asked = in_force.counts[domain::ALL];
    const int count = asked > 0 ? asked : omp_get_max_threads();
    if (!in_force.dynamic)
        return count;
    return share_of_node(in_force, std::min(count, topology().cores), asked > 0);
}

int vorn_serv_get_max_threads() {
    return vorn_serv_domain_get_max_threads(domain::ALL);
}

int vorn_serv_get_dynamic() {
    return complete_settings().dynamic;
}

int vorn_serv_get_num_stripes() {
    return complete_settings().stripes;
}

int vorn_serv_get_num_packages() {
    return topology().packages;
}

int vorn_serv_get_cores_per_package() {
    return topology().cores / topology().packages;
}

int vorn_serv_get_hyperthreading() {
    return topology().logical != topology().cores;
}

int vorn_serv_get_num_logical_cpus() {
    return topology().logical;
}

void vorn_serv_set_num_threads(int count) {
    if (count > 0)
        settings.counts[domain::ALL] = count;
}

int vorn_serv_domain_set_num_threads(int count, int domain) {
    if (!is_domain(domain) || count < 0)
        return 0;
    settings.counts[domain] = count;
    return 1;
}

int vorn_serv_set_num_threads_local(int count) {
    const int before = own_count.get();
    own_count.set(count);
    return before;
}

void vorn_serv_set_dynamic(int flag) {
    settings.dynamic = flag != 0;
}

void vorn_serv_set_num_stripes(int count) {
    if (count >= 0)
        settings.stripes = count;
}

void vorn_serv_set_threading_override(int value) {
    settings.override = value == 1;
}

int vorn_serv_in_parallel() {
    return omp_in_parallel();
}
