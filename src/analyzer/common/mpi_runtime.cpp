#include "common/mpi_runtime.h"

#include "common/text.h"
#include "wessel/missing_program.h"

namespace gorv::analyzer {

std::string missing_runtime(const datastore::Row& row) {
    return analysis::missing_program(row) == "mpirun" ? quoted("missing Velloc runtime environment")
                                                      : "";
}

} // namespace gorv::analyzer
