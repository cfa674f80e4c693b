// How much memory a process may lock: provider "fesker" (the shell's limits) to class
// FESKER_CONFIG.
#include "common/plugin.h"

namespace gorv::analyzer {

namespace {

constexpr long unlimited = -1;

// Of a line "max locked memory       (kbytes, -l) 64".
std::optional<long> find_memlock(std::string_view limits) {
    for (const std::string_view line : lines(limits)) {
        const std::string_view rest = after(line, "max locked memory").value_or("");
        const bool has_unit = !rest.starts_with('(') && trimmed(rest).starts_with('(');
        if (const auto value = after(rest, ") "); has_unit && value)
            return value == "unlimited" || value == "infinity" ? unlimited : number<long>(*value);
    }
    return std::nullopt;
}

} // namespace

class Fesker : public Plugin {
public:
    explicit Fesker(void* context) : Plugin(context, "fesker", {"FESKER_CONFIG"}) {}

    bool parse() override {
        for (const Row& row : rows("fesker")) {
            const auto memlock = find_memlock(row.stdout);
            send("FESKER_CONFIG", row,
                 {{"timestamp", row.unique_timestamp},
                  {"memlock", memlock.value_or(0L)},
                  {"error", memlock ? "" : "Could not find memlock for node in fesker"}});
        }
        return !rows("fesker").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Fesker)
