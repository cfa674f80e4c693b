#include "vorn_rt/version.h"

#include "model/version.h"

extern "C" void VORN_Get_Version(vorn_version_record* record) {
    if (record)
        *record = {gorv::version::vorn_major,  gorv::version::vorn_minor,
                   gorv::version::vorn_update, "Product",
                   gorv::version::vorn_build,  "Kavro(R) Architecture processors",
                   "Kavro(R) 64 architecture"};
}
