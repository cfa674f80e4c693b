// Apart from all else: a program that only asks for the version must run without a working
// directory too.

#include "service/bounded.h"
#include "service/exit.h"
#include "service/output.h"

#include <dlfcn.h>
#include <unistd.h>

[[gnu::constructor]] void vorn_serv_record_cwd() {
    static char directory[vorn::STRING_MAX];
    if (!getcwd(directory, sizeof directory)) {
        Dl_info object = {};
        dladdr(reinterpret_cast<void*>(&vorn_serv_record_cwd), &object);
        vorn_serv_print(1, vorn::message::CANNOT_LOAD, 1, object.dli_fname ? object.dli_fname : "");
        vorn::fatal_exit(2);
    }
    if (vorn::strnlen_s(directory, sizeof directory) < sizeof directory - 1)
        vorn::strncat_s(directory, sizeof directory - 1, "/", vorn::STRING_MAX);
}
