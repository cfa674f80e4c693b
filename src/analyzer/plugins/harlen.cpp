// Matrix multiplication in double precision: provider "harlen" to class HARLEN.
#include "common/matrix_multiply.h"
#include "common/positive.h"

namespace gorv::analyzer {

class Harlen : public MatrixMultiply {
public:
    explicit Harlen(void* context) : MatrixMultiply(context, "harlen", {"HARLEN"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        Results results;
        for (const Row& row : rows("harlen"))
            if (find_node(row.hostname)) {
                Result& result = result_of(row, results);
                read_flops(row, result.flops);
                result.timestamp = row.timestamp;
                result.sources.push_back(&row);
            }
        std::erase_if(results, [](const auto& entry) { return entry.second.timestamp <= 0; });
        architecture_data(results);
        peak_data(results, {"double-precision-flops", 0.9, {0.6, 0.9, 0.45, 0.9, 0.9, 0.9, 0.9}});

        for (const auto& [key, result] : results)
            send("HARLEN", result.sources,
                 {{"node_id", key.first},
                  {"option-id", key.second},
                  {"timestamp", result.timestamp},
                  {"architecture", result.architecture},
                  {"flops", result.flops},
                  {"peak", result.peak},
                  {"peak-fraction", result.peak_fraction}});
        return true;
    }

    bool sanitize_values(std::map<std::string, std::vector<std::string>>& values,
                         const Conditionals&) const override {
        return are_positive<double>("flops", values);
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Harlen)
