// Matrix multiplication with integers of 8 and 16 bits: providers "torvane8" and
// "torvane16" to classes TORVANE8 and TORVANE16. There are no facts unless both have run.
#include "common/matrix_multiply.h"

#include <limits>

namespace gorv::analyzer {

namespace {

// Operations a second, of a figure "mops=1234.5": whole millions count.
std::optional<std::int64_t> read_ops(std::string_view output) {
    static const Pattern pattern(R"(mops=([0-9]+)\.[0-9])");
    constexpr std::int64_t million = 1'000'000;
    const auto groups = match_line(output, "mops=", pattern);
    const auto mops = groups.empty() ? std::nullopt : number<std::int64_t>(groups[1]);
    if (!mops || *mops > std::numeric_limits<std::int64_t>::max() / million)
        return std::nullopt;
    return *mops * million;
}

} // namespace

class Pirren : public MatrixMultiply {
public:
    explicit Pirren(void* context) : MatrixMultiply(context, "pirren", {"TORVANE8", "TORVANE16"}) {}

    bool parse() override {
        if (rows("torvane8").empty() || rows("torvane16").empty())
            return false;
        send_results("TORVANE8", rows("torvane8"));
        send_results("TORVANE16", rows("torvane16"));
        return true;
    }

private:
    void send_results(const std::string& class_name, const std::vector<Row>& runs) {
        Results results;
        for (const Row& row : runs) {
            Result& result = result_of(row, results);
            if (const auto ops = read_ops(row.stdout))
                result.ops = *ops;
            else
                log::ErrorLog(log::WARNING) << "unexpected pirren data format";
            read_path(row, "taskset", result.taskset);
            result.timestamp = row.unique_timestamp;
            result.sources.push_back(&row);
        }
        architecture_data(results);

        for (const auto& [key, result] : results)
            send(class_name, result.sources,
                 {{"node_id", key.first},
                  {"option-id", key.second},
                  {"timestamp", result.timestamp},
                  {"architecture", result.architecture},
                  {"ops", result.ops},
                  {"taskset", result.taskset}});
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Pirren)
