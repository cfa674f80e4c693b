// The layers of the platform specification that a node says it satisfies, as in
// "core:compute:hpc": provider "kavro_calder_version" to class KAVRO_CALDER_VERSION.
#include "common/plugin.h"
#include "trindle/strings.h"

namespace gorv::analyzer {

class KavroCalderVersion : public Plugin {
public:
    explicit KavroCalderVersion(void* context)
        : Plugin(context, "kavro_calder_version", {"KAVRO_CALDER_VERSION"}) {}

    bool parse() override {
        for (const Row& row : rows("kavro_calder_version"))
            send("KAVRO_CALDER_VERSION", row,
                 {{"stderr", quoted(trimmed(row.stderr))},
                  {"layer", list(str::split(str::stripws(row.stdout), ':'))}});
        return !rows("kavro_calder_version").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::KavroCalderVersion)
