#include "service/verbose.h"

#include "service/bounded.h"
#include "service/environment.h"
#include "service/lock.h"
#include "service/output.h"

#include <cstdlib>
#include <mutex>

namespace vorn {
namespace {

constexpr int NAME_SIZE = STRING_MAX;
constexpr char BAD_NAME[] = "incorrect output filename: too long or empty";

int read_mode() {
    const std::string_view text = variable("VORN_VERBOSE", 128);
    char* rest;
    return std::strtol(text.data(), &rest, 0) == 1 && *rest == 0;
}

// A plain int, because callers in C get its address.
int& mode() {
    static int value = read_mode();
    return value;
}

constinit SpinLock file_lock;
char file_name[NAME_SIZE];
bool variable_counts = true;

// Both under the lock.

bool refuse(const char* why) {
    *file_name = 0;
    verbose_warning(why);
    return false;
}

bool store_name(const char* name) {
    if (strncpy_s(file_name, NAME_SIZE, name, NAME_SIZE) != 0 || *file_name == 0)
        return refuse(BAD_NAME);
    std::FILE* file = vorn_serv_fopen(file_name, "a");
    if (!file)
        return refuse("Unable to open verbose output file.");
    vorn_serv_fclose(file);
    variable_counts = false;
    return true;
}

} // namespace

void verbose_warning(const char* text) {
    vorn_serv_print_text(1, "VORN_VERBOSE WARNING: %s\n", 1, text);
}

} // namespace vorn

using namespace vorn;

const int* vorn_serv_verbose_mode() {
    return &mode();
}

int vorn_serv_set_verbose_mode(int wanted) {
    if (wanted != 0 && wanted != 1)
        return -1;
    std::atomic_ref<int>(mode()).store(wanted);
    return wanted;
}

const char* vorn_serv_verbose_output_file() {
    // A copy, so that another thread may set the name while this one prints.
    thread_local char name[NAME_SIZE];
    const std::lock_guard lock(file_lock);
    if (variable_counts) {
        variable_counts = false;
        // A value that is too long arrives empty, and is refused as such.
        if (vorn_serv_getenv("VORN_VERBOSE_OUTPUT_FILE", name, NAME_SIZE) != 0)
            store_name(name);
    }
    strncpy_s(name, NAME_SIZE, file_name, NAME_SIZE);
    return name;
}

int vorn_serv_set_verbose_output_file(const char* name) {
    const std::lock_guard lock(file_lock);
    return store_name(name) ? 0 : 1;
}
