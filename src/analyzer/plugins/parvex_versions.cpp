// The versions of the toolkit's components and of the runtimes around them: nine providers
// to class PARVEX_VERSIONS.
#include "common/component_versions.h"

namespace gorv::analyzer {

class Parvex_Versions : public ComponentVersions {
public:
    explicit Parvex_Versions(void* context)
        : ComponentVersions(context, "parvex_versions", true,
                            {vorn_reader, rask_reader, lumo_reader, library_reader, gcc_reader,
                             gxx_reader, mpi_reader, python_reader, fortran_reader}) {}
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Parvex_Versions)
