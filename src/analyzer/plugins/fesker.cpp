// How much memory a process may lock: provider "fesker" (the shell's limits) to class
// FESKER_CONFIG.
#include "common/plugin.h"

namespace gorv::analyzer {

namespace {

constexpr int unlimited = -1;

// Of a line "max locked memory       (kbytes, -l) 64".
std::optional<int> find_memlock(std::string_view limits) {
    const std::string_view label = "max locked memory";
    while (const auto rest = after(limits, label)) {
        const std::size_t unit_end = rest->find(") ");
        if (trimmed(*rest).starts_with('(') && !rest->starts_with('(') && unit_end != rest->npos) {
            const std::string_view value = rest->substr(unit_end + 2);
            if (value == "unlimited" || value == "infinity")
                return unlimited;
            return number<int>(value);
        }
        limits.remove_prefix(rest->data() - limits.data());
    }
    return std::nullopt;
}

} // namespace

class Fesker : public Plugin {
public:
    explicit Fesker(void* context) : Plugin(context, "fesker") {}

    bool parse() override {
        for (const Row& row : rows("fesker")) {
            const auto memlock = find_memlock(row.stdout);
            send("FESKER_CONFIG", row,
                 {{"timestamp", row.unique_timestamp},
                  {"memlock", memlock.value_or(0)},
                  {"error", memlock ? "" : "Could not find memlock for node in fesker"}});
        }
        return !rows("fesker").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Fesker)
