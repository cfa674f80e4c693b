// A benchmark of the file system: provider "corvle" to class CORVLE.
#include "common/plugin.h"

namespace gorv::analyzer {

namespace {

// The fifth number of the first table row: five whole numbers or more. Two blanks at least set
// them apart from other text in the line.
float read_bandwidth(std::string_view output) {
    static const Pattern pattern("(^|\\s\\s)\\s*[0-9]+(\\s+[0-9]+){3}\\s+([0-9]+)"
                                 "(\\s+[0-9]+)*(\\s*$|\\s\\s)");
    for (const std::string_view line : lines(output))
        if (const auto groups = match(line, pattern); !groups.empty())
            return number<float>(groups[3]).value_or(0);
    return 0;
}

} // namespace

class Corvle : public Plugin {
public:
    explicit Corvle(void* context) : Plugin(context, "corvle", {"CORVLE"}) {}

    bool parse() override {
        for (const Row& row : rows("corvle"))
            if (!row.stdout.empty())
                send("CORVLE", row,
                     {{"stdout", quoted(row.stdout)}, {"bandwidth", read_bandwidth(row.stdout)}});
        return !rows("corvle").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Corvle)
