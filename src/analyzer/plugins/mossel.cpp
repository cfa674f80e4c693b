// Matrix multiplication in single precision: provider "mossel" to class MOSSEL.
#include "common/matrix_multiply.h"

namespace gorv::analyzer {

class Mossel : public MatrixMultiply {
public:
    explicit Mossel(void* context) : MatrixMultiply(context, "mossel", {"MOSSEL"}) {}

    bool parse() override {
        Results results;
        for (const Row& row : rows("mossel")) {
            Result& result = result_of(row, results);
            read_flops(row, result.flops);
            read_path(row, "numactl", result.numactl);
            read_path(row, "taskset", result.taskset);
            result.timestamp = row.timestamp;
            result.sources.push_back(&row);
        }
        architecture_data(results);
        peak_data(
            results,
            {"single-precision-flops", 0.7, {0.0, 0.7, 0.0, 0.9, 0.9, std::nullopt, std::nullopt}});

        for (const auto& [key, result] : results)
            send("MOSSEL", result.sources,
                 {{"node_id", key.first},
                  {"option-id", key.second},
                  {"timestamp", result.timestamp},
                  {"architecture", result.architecture},
                  {"flops", result.flops},
                  {"numactl", result.numactl},
                  {"peak", result.peak},
                  {"peak-fraction", result.peak_fraction},
                  {"taskset", result.taskset}});
        return !results.empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Mossel)
