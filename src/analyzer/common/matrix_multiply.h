// What the benchmarks of matrix multiplication have in common: the form of their output,
// and what the knowledge base says that a node's processors should reach.
#pragma once

#include "common/plugin.h"

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace gorv::analyzer {

class MatrixMultiply : public Plugin {
protected:
    // The last run of an option set on a host.
    struct Result {
        std::int64_t timestamp = 0;
        double flops = 0;
        std::int64_t ops = 0;
        double peak = 0;
        double peak_fraction = 0;
        std::string architecture = "unknown";
        std::string numactl = "unknown";
        std::string taskset = "unknown";
        Sources sources; // of all providers that told something of it
    };
    using Results = std::map<std::pair<std::string, std::string>, Result>; // by both
    static Result& result_of(const Row& row, Results& results) {
        return results[{row.hostname, row.OptionID}];
    }

    struct Expectation {
        std::string flops_slot; // of class PROCESSOR: the peak of one socket
        double fraction;        // of the peak that a run should reach
        // The same by kind of processor (see wessel/cpu.h), where it is known.
        std::array<std::optional<double>, 7> fractions;
    };

    using Plugin::Plugin;

    // The readers of the benchmark's output keep the old value, and leave a warning, when
    // they find none.
    void read_flops(const Row& row, double& flops) const;
    // Of a line "taskset: /usr/bin/taskset".
    static void read_path(const Row& row, const std::string& tool, std::string& path);

    // Adds what provider "uname" tells.
    void architecture_data(Results& results) const;
    // Adds the expected peak, by provider "cpuinfo" and the PROCESSOR instances.
    void peak_data(Results& results, const Expectation& expectation) const;
};

} // namespace gorv::analyzer
