#include "service/environment.h"

#include "service/bounded.h"

#include <dlfcn.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <sstream>
#include <string_view>

namespace {

std::atomic<int> restricted = 0;

bool is_allowed(std::string_view name) {
    return restricted <= 0 || name == "ZEP_LD_LIBRARY_PATH" || name == "LD_LIBRARY_PATH" ||
           name == "VORNROOT" || name == "LANG";
}

const char* allowed_value(const char* name) {
    return is_allowed(name) ? std::getenv(name) : nullptr;
}

} // namespace

int vorn_serv_getenv(const char* name, char* buffer, int length) {
    if (length > 0)
        *buffer = 0;
    const char* value = allowed_value(name);
    const int found = int(vorn::strnlen_s(value, vorn::STRING_MAX));
    const int room = std::min(length, int(vorn::STRING_MAX));
    if (found == 0 || found >= room)
        return -found;
    vorn::strncpy_s(buffer, room, value, found);
    return found;
}

void vorn_serv_set_restricted_env(int flag) {
    restricted = flag;
}

int vorn_serv_restricted_env() {
    return restricted;
}

int vorn_serv_is_static() {
    Dl_info object;
    return dladdr(reinterpret_cast<void*>(&std::printf), &object) == 0;
}

std::string_view vorn::variable(const char* name, int length) {
    const char* value = allowed_value(name);
    return value && int(strnlen_s(value, STRING_MAX)) < std::min(length, int(STRING_MAX)) ? value
                                                                                          : "";
}

std::string vorn::file_text(const std::string& path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return std::move(text).str();
}
