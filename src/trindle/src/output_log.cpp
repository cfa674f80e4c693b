#include "trindle/output_log.h"

#include "trindle/files.h"
#include "trindle/log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <iostream>

namespace gorv::log {

namespace {

const std::array<std::string, 3> color_codes = {"\033[0;31m", "\033[0;33m", "\033[0;32m"};
const std::string reset_code = "\033[0m";

// Opened again, a file would lose what it holds, and a socket can't be.
bool is_standard_output(const std::string& path) {
    struct stat file {};
    struct stat output {};
    return stat(path.c_str(), &file) == 0 && fstat(STDOUT_FILENO, &output) == 0 &&
           output.st_dev == file.st_dev && output.st_ino == file.st_ino;
}

} // namespace

void write_now(std::ostream& stream, std::string_view text) {
    errno = 0;
    if (!(stream << text).flush() && errno == EPIPE)
        stream.clear();
}

// Never destroyed, so that pieces which end while the process does still have it.
// Nothing is lost: every flush reaches the file.
std::unique_ptr<OutputLog::OutputLogStream>& OutputLog::singleton_obj =
    *new std::unique_ptr<OutputLogStream>;

void OutputLog::OutputLogStream::set_color(Colors color) {
    if (color < 0 || streams.empty())
        return;
    if (static_cast<std::size_t>(color) >= color_codes.size()) {
        std::cerr << "invalid color " << static_cast<int>(color) << "\n";
        throw AlreadyLogged();
    }
    for (const OutputStream& out : streams) {
        if (out.color) {
            current_color_ = color;
            *out.stream << color_codes[color];
        }
    }
}

void OutputLog::OutputLogStream::flush(const std::stringstream& text) {
    if (!text.view().empty()) {
        for (const OutputStream& out : streams) {
            write_now(*out.stream, text.view());
            if (out.color && current_color_ != NO_COLOR)
                write_now(*out.stream, reset_code);
        }
    }
    current_color_ = NO_COLOR;
}

void OutputLog::OutputLogStream::write_to(std::shared_ptr<std::fstream> file) {
    file_ = std::move(file);
    streams = {{file_ ? file_.get() : &std::cout, false}};
}

OutputLog::OutputLog(Colors color) {
    createInstance();
    singleton_obj->set_color(color);
}

OutputLog::~OutputLog() {
    if (singleton_obj)
        singleton_obj->flush(text_);
}

void OutputLog::createInstance() {
    if (!singleton_obj)
        singleton_obj = std::make_unique<OutputLogStream>();
}

bool OutputLog::set_out_streams(const std::string& path, std::ios_base::openmode mode) {
    const std::string target = str::expand_path(str::stripws(path));

    createInstance();
    singleton_obj->write_to(nullptr); // closed first, as the same file may be opened again
    if (target.empty())
        return path.empty();
    if (is_standard_output(target))
        return true;

    const auto stream = std::make_shared<std::fstream>();
    if (const int file = fs::open_guarded(target, O_WRONLY | O_CREAT, 0600); file >= 0) {
        // Only results files are for the group: the target may be a device.
        if (struct stat status{}; fstat(file, &status) == 0 && S_ISREG(status.st_mode))
            fchmod(file, 0660);
        stream->open(fs::descriptor_path(file), mode);
        close(file);
    }
    if (!stream->is_open()) {
        tell("Error opening output file " + path + ".");
        return false;
    }
    singleton_obj->write_to(stream);
    return true;
}

} // namespace gorv::log
