// A benchmark of the file system: provider "corvle" to class CORVLE.
#include "common/plugin.h"

namespace gorv::analyzer {

namespace {

// The fifth number of the first table row: numbers set apart by at least two blanks.
float read_bandwidth(std::string_view output) {
    static const std::regex pattern(
        "[[:blank:]] [0-9]+([[:blank:]] +[0-9]+){3}[[:blank:]] +([0-9]+)[[:blank:]] ");
    for (const std::string_view line : lines(output))
        if (const auto groups = match(line, pattern); !groups.empty())
            return number<float>(groups[2]).value_or(0);
    return 0;
}

} // namespace

class Corvle : public Plugin {
public:
    explicit Corvle(void* context) : Plugin(context, "corvle") {}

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
