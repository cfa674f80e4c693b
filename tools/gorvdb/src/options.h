// The command line: which rows a user asks for and how they are to be printed.
#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

// Both bounds belong to the range.
template <class T>
struct Range {
    std::optional<T> min;
    std::optional<T> max;

    bool given() const { return min || max; }
    bool empty() const { return min && max && !(*min <= *max); }
};

struct Settings {
    std::string database; // as given
    bool help = false;    // nothing else was looked at
    bool debug = false;

    bool csv = false;
    bool brief_stdout = false;
    bool brief_stderr = false;
    enum { ALL, INCLUDE, EXCLUDE } field_mode = ALL;
    std::vector<std::string> fields;

    // A row must fit all that is given, and one value of each list.
    std::vector<std::string> hostnames;
    std::vector<std::string> option_ids;
    std::vector<std::string> providers;
    std::vector<int64_t> row_ids;
    std::vector<int64_t> node_counts;
    Range<int64_t> row_id;
    Range<int64_t> node_count;
    Range<int64_t> time;
    Range<double> duration;
    std::optional<int64_t> exit_status;
    std::optional<int64_t> encoding;

    std::vector<std::string> node_names; // all of them must have taken part
    std::optional<std::string> stdout_match;
    std::optional<std::string> stderr_match;
    std::optional<std::string> stdout_substring;
    std::optional<std::string> stderr_substring;
};

// What the user gave makes no sense; the text says why.
struct Refused : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Throws Refused; its text is empty when getopt has already told the user.
Settings parse_options(int argc, char** argv);

// Throws Refused when two options contradict each other.
void check_combinations(const Settings& settings);

void print_usage();
