// An MPI program on a single node: provider "quarrant" (the path of the MPI library, a line
// of asterisks, then one greeting a rank) to class QUARRANT. Also on nodes outside the group, as
// one of them may be what a run across nodes has failed at.
#include "common/mpi_runtime.h"
#include "common/plugin.h"
#include "mpi/startup.h"

#include <algorithm>

namespace gorv::analyzer {

class Quarrant : public Plugin {
public:
    explicit Quarrant(void* context) : Plugin(context, "quarrant", {"QUARRANT"}) {}

    bool parse() override {
        const std::string separator = std::string(40, '*') + '\n';
        for (const Row* run : runs("quarrant")) {
            const Row& row = *run;
            std::string_view path, output;
            if (const std::size_t end = row.stdout.find(separator); end != std::string::npos) {
                output = row.stdout;
                path = output.substr(0, std::max<std::size_t>(end, 1) - 1); // without its newline
                output.remove_prefix(end + separator.size());
            }
            const auto greetings = std::ranges::count_if(
                lines(output), [](auto line) { return mpi::greeting_host(line).has_value(); });
            send("QUARRANT", row,
                 {{"mpi_path", quoted(path)},
                  {"valid_lines", greetings},
                  {"ends", bool_to_str(!contains(row.stderr, mpi::NO_GOOD_END))},
                  {"stderr", missing_runtime(row)}});
        }
        return !rows("quarrant").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Quarrant)
