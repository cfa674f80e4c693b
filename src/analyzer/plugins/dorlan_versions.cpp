// What parvex_versions tells, for the former developer suite, which had neither a compiler
// nor libraries of its own: seven providers to class DORLAN_VERSIONS.
#include "common/component_versions.h"

namespace gorv::analyzer {

class Dorlan_Versions : public ComponentVersions {
public:
    explicit Dorlan_Versions(void* context)
        : ComponentVersions(context, "dorlan_versions", false,
                            {vorn_reader, rask_reader, gcc_reader, gxx_reader, mpi_reader,
                             python_reader, fortran_reader}) {}
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Dorlan_Versions)
