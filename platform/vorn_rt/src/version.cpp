#include "vorn_rt/version.h"

#include "service/version.h"

extern "C" void VORN_Get_Version(vorn_version_record* record) {
    vorn_serv_get_version(record);
}
