#include "service/output.h"

#include "service/environment.h"

#include <nl_types.h>

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <optional>

// Only a macro can begin and end a list of arguments in the function that got them.
#define WITH_ARGUMENTS(last, statement)                                                            \
    std::va_list arguments;                                                                        \
    va_start(arguments, last);                                                                     \
    statement;                                                                                     \
    va_end(arguments)

namespace {

using namespace vorn::message;

constexpr struct {
    int number;
    const char* text;
} BUILT_IN[] = {
    {EMPTY_LINE, ""},
    {CANNOT_LOAD, "Kavro VORN FATAL ERROR: Cannot load %s."},
    {WRONG_PARAMETER, "Kavro VORN ERROR: Parameter %d was incorrect on entry to %s."},
    {CONDITION, "Kavro VORN INTERNAL ERROR: Condition %d detected in function %s."},
    {NO_WORKSPACE, "Kavro VORN INTERNAL ERROR: Insufficient workspace available in function %s."},
    {INCOMPATIBLE_PARAMETERS, "Kavro VORN ERROR: Incompatible optional parameters on entry to %s."},
    {NO_WORK_MEMORY, "Kavro VORN INTERNAL ERROR: Not enough work memory in function %s"},
    {WRONG_BRANCH,
     "Kavro VORN WARNING: incorrect numerical reproducibility mode, VORN_REPRO_AUTO is set"},
    {SYSTEM_TOO_OLD, "Kavro VORN FATAL ERROR: This system does not meet the minimum requirements "
                     "for use of the Kavro(R) Vorn Library."},
    {NEEDS_SSE2, "The processor must support the Kavro(R) Streaming SIMD 2 Extensions (Kavro(R) "
                 "SSE2) instructions."},
    {COPROCESSOR, "Kavro VORN INTERNAL ERROR: Issue accessing coprocessor %s."},
    {UNKNOWN_PATH, "Kavro VORN ERROR: CPU %d is not supported."},
};

std::optional<nl_catd> try_catalogue() {
    const nl_catd catalogue = catopen("vorn_msg.cat", 0);
    return catalogue == nl_catd(-1) ? std::nullopt : std::optional(catalogue);
}

// The second try is for the language without its code set, and catopen takes that only from LANG.
std::optional<nl_catd> open_catalogue() {
    if (const auto catalogue = try_catalogue())
        return catalogue;
    char language[64];
    vorn_serv_getenv("LANG", language, sizeof language);
    char* const dot = std::strchr(language, '.');
    if (!dot)
        return std::nullopt;
    *dot = 0;
    setenv("LANG", language, 1);
    return try_catalogue();
}

const char* look_up(int number) {
    const auto row =
        std::ranges::find(BUILT_IN, number, [](const auto& row) { return row.number; });
    const char* built_in = row == std::end(BUILT_IN) ? "" : row->text;
    if (number == EMPTY_LINE)
        return built_in;
    static const auto catalogue = open_catalogue();
    return catalogue ? catgets(*catalogue, 1, number, built_in) : built_in;
}

struct Message {
    Message(const char* format, std::va_list arguments) {
        vorn_serv_vsnprintf(text, sizeof text, format, arguments);
    }
    char text[vorn::MESSAGE_SIZE] = "";
};

std::FILE* stream(int to_stderr) {
    return to_stderr == 1 && stderr ? stderr : stdout;
}

} // namespace

std::FILE* vorn_serv_fopen(const char* path, const char* mode) {
    return std::fopen(path, mode);
}

int vorn_serv_fclose(std::FILE* file) {
    return std::fclose(file);
}

int vorn_serv_vfprintf(std::FILE* file, const char* format, std::va_list arguments) {
    return std::vfprintf(file, format, arguments);
}

int vorn_serv_vprintf(const char* format, std::va_list arguments) {
    return vorn_serv_vfprintf(stdout, format, arguments);
}

int vorn_serv_vprintf_stderr(const char* format, std::va_list arguments) {
    return vorn_serv_vfprintf(stderr, format, arguments);
}

int vorn_serv_printf(const char* format, ...) {
    WITH_ARGUMENTS(format, const int result = vorn_serv_vprintf(format, arguments));
    return result;
}

int vorn_serv_printf_stderr(const char* format, ...) {
    WITH_ARGUMENTS(format, const int result = vorn_serv_vprintf_stderr(format, arguments));
    return result;
}

int vorn_serv_fprintf(std::FILE* file, const char* format, ...) {
    char text[1024] = "";
    WITH_ARGUMENTS(format, vorn_serv_vsnprintf(text, sizeof text, format, arguments));
    return std::fputs(text, file);
}

int vorn_serv_sscanf(const char* text, const char* format, ...) {
    WITH_ARGUMENTS(format, const int result = std::vsscanf(text, format, arguments));
    return result;
}

int vorn_serv_fscanf(std::FILE* file, const char* format, ...) {
    WITH_ARGUMENTS(format, const int result = std::vfscanf(file, format, arguments));
    return result;
}

int vorn_serv_vsnprintf_max(char* buffer, std::size_t size, std::size_t max, const char* format,
                            std::va_list arguments) {
    if (!format || !buffer || size == 0)
        return -1;
    const std::size_t most = std::min(size - 1, max);
    const int length = std::vsnprintf(buffer, most + 1, format, arguments);
    buffer[most] = 0;
    if (length >= 0 && std::size_t(length) <= most)
        return length;
    const bool keeps_cut_text = length >= 0 && (max < size || max == SIZE_MAX);
    if (!keeps_cut_text)
        *buffer = 0;
    return -1;
}

int vorn_serv_vsnprintf(char* buffer, std::size_t size, const char* format,
                        std::va_list arguments) {
    // No length that an int can tell needs more.
    size = std::min(size, std::size_t(1) << 31);
    return vorn_serv_vsnprintf_max(buffer, size, size, format, arguments);
}

int vorn_serv_snprintf(char* buffer, std::size_t size, const char* format, ...) {
    WITH_ARGUMENTS(format, const int length = vorn_serv_vsnprintf(buffer, size, format, arguments));
    return length;
}

int vorn_serv_snprintf_max(char* buffer, std::size_t size, std::size_t max, const char* format,
                           ...) {
    WITH_ARGUMENTS(format, const int length =
                               vorn_serv_vsnprintf_max(buffer, size, max, format, arguments));
    return length;
}

void vorn_serv_print(int to_stderr, int number, int count, ...) {
    WITH_ARGUMENTS(count, const Message message(look_up(number), arguments));
    std::fprintf(stream(to_stderr), "%s\n", message.text);
    std::fflush(nullptr);
}

const char* vorn_serv_message_text(int number, int count, ...) {
    const char* format = look_up(number);
    if (count <= 0)
        return format;
    thread_local char text[vorn::MESSAGE_SIZE];
    WITH_ARGUMENTS(count, vorn_serv_vsnprintf(text, sizeof text, format, arguments));
    return text;
}

void vorn_serv_print_text(int to_stderr, const char* format, int count, ...) {
    if (count < 1)
        return;
    WITH_ARGUMENTS(count, const Message message(format, arguments));
    std::fputs(message.text, stream(to_stderr));
}

void vorn_serv_fprint_text(std::FILE* file, const char* format, int count, ...) {
    if (count < 1)
        return;
    WITH_ARGUMENTS(count, const Message message(format, arguments));
    vorn_serv_fprintf(file, "%s", message.text);
}

int vorn_serv_lsame(const char* a, const char* b) {
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c; };
    return a && b && lower(*a) == lower(*b);
}
