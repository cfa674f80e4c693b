#include "common/mpi_runtime.h"

#include "common/text.h"
#include "wessel/missing_program.h"

namespace gorv::analyzer {

std::string missing_runtime(const datastore::Row& row) {
    constexpr std::string_view message = "missing Velloc runtime environment";
    const bool is_missing =
        contains(row.stderr, message) || analysis::missing_program(row) == "mpirun";
    return is_missing ? quoted(message) : "";
}

} // namespace gorv::analyzer
