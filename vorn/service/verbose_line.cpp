#include "service/verbose_line.h"

#include "service/blocks.h"
#include "service/output.h"
#include "service/repro.h"
#include "service/threads.h"
#include "service/timer.h"
#include "service/verbose.h"
#include "service/version.h"

#include <omp.h>

#include <mutex>
#include <utility>

namespace vorn {
namespace {

class Text {
public:
    template <class... Arguments>
    void add(const char* format, Arguments... arguments) {
        vorn_serv_format_append(text_ + LONGEST - room_, &room_, format, arguments...);
    }
    const char* c_str() const { return text_; }

private:
    static constexpr int LONGEST = 399;
    char text_[LONGEST + 1] = "";
    int room_ = LONGEST;
};

void add_time(Text& text, double time) {
    if (time <= 0)
        return text.add("%.2fs", 0.0);
    for (const char* format : {"%.2fs", "%.2fms", "%.2fus"}) {
        if (time > 1)
            return text.add(format, time);
        time *= 1000;
    }
    text.add("%.0fns", time);
}

Text time_and_settings(double seconds) {
    Text text;
    add_time(text, seconds);

    if (const char* name = branch_name(repro_branch()))
        text.add(" REPRO:%s", name);
    else
        text.add(" REPRO:?%x", repro_branch());
    if (repro_is_strict())
        text.add(",%s", "STRICT");

    const int threads = vorn_serv_get_max_threads();
    text.add(" Dyn:%d FastMem:%d TID:%-2d NThr:%d", vorn_serv_get_dynamic(),
             int(!vorn_serv_fast_mem_disabled()), omp_get_thread_num(), threads);
    for (const auto& [domain, name] : {std::pair{domain::BLAS, "BLAS"},
                                       {domain::FFT, "FFT"},
                                       {domain::VMATH, "VMATH"},
                                       {domain::SOLVER, "SOLVER"}})
        if (const int count = vorn_serv_domain_get_max_threads(domain); count != threads)
            text.add(",%s:%d", name, count);
    return text;
}

void add_interface(Text& text, int kind) {
    using namespace interface;
    for (const auto& [known, name] : {std::pair{UNNAMED, ""},
                                      {STDCALL, " stdcall"},
                                      {CDECL, " cdecl"},
                                      {LP64, " lp64"},
                                      {ILP64, " ilp64"}})
        if (known == kind)
            return text.add("%s", name);
    text.add(" iface%x", kind);
}

Text header(int interface) {
    vorn_version_record version;
    vorn_serv_get_version(&version);
    Text text;
    text.add("VORN_VERBOSE Kavro(R) VORN %d.%d", version.major, version.minor);
    if (version.update > 0)
        text.add(" Update %d", version.update);
    text.add(" %s build %s for %s %s, Lnx %.2fGHz", version.status, version.build, version.platform,
             version.processor, vorn_serv_cpu_frequency());
    add_interface(text, interface);
    text.add(" %s", "kavro_thread");
    return text;
}

// A line is written by one call, so those of several threads don't mix.
void write_line(const char* line) {
    if (const char* name = vorn_serv_verbose_output_file(); *name != 0) {
        if (std::FILE* file = vorn_serv_fopen(name, "a")) {
            vorn_serv_fprint_text(file, "%s\n", 1, line);
            vorn_serv_fclose(file);
            return;
        }
        verbose_warning("unable to open output file. Print to STDOUT");
    }
    vorn_serv_print_text(0, "%s\n", 1, line);
}

} // namespace
} // namespace vorn

using namespace vorn;

int vorn_serv_verbose_print(int interface, const char* call, double seconds) {
    static std::once_flag header_printed;
    std::call_once(header_printed, [&] { write_line(header(interface).c_str()); });

    // Cut, so that it is still a message with its newline: a longer one would come out empty.
    char line[MESSAGE_SIZE - 1];
    vorn_serv_snprintf_max(line, sizeof line, sizeof line - 1, "VORN_VERBOSE %s %s", call,
                           time_and_settings(seconds).c_str());
    write_line(line);
    return 0;
}

char* vorn_serv_format_append(char* position, int* room, const char* format, ...) {
    if (*room <= 0)
        return position;
    std::va_list arguments;
    va_start(arguments, format);
    const int length = vorn_serv_vsnprintf(position, std::size_t(*room) + 1, format, arguments);
    va_end(arguments);
    const int taken = length < 0 ? *room : length;
    *room -= taken;
    return position + taken;
}
