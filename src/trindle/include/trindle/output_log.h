// Text for the user: one sink for the whole process, which writes to standard
// output or to one results file, and short pieces that reach it whole.
//
//     log::OutputLog() << "Nodes: " << count << "\n";
#pragma once

#include "trindle/classic_locale.h"

#include <fstream>
#include <memory>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

namespace gorv::log {

struct OutputStream {
    std::ostream* stream; // not owned
    bool color;           // whether it takes colour codes
};

// Writes and flushes. A pipe that nobody reads any more doesn't make the stream fail.
void write_now(std::ostream& stream, std::string_view text);

// One piece of text, handed to the sink when the object ends.
class OutputLog {
public:
    enum Colors { NO_COLOR = -1, RED, YELLOW, GREEN };

    class OutputLogStream {
    public:
        // Begins a colour on the streams that take colours; the next flush ends it.
        void set_color(Colors color);
        // Writes the whole text to every stream; an empty one writes nothing at all.
        void flush(const std::stringstream& text);

        // The file that takes the text; null for standard output. One that the sink has left stays
        // open for as long as a caller holds it, and write_to comes back to it.
        std::shared_ptr<std::fstream> file() const { return file_; }
        void write_to(std::shared_ptr<std::fstream> file);

        std::vector<OutputStream> streams; // none until set_out_streams

    private:
        std::shared_ptr<std::fstream> file_;
        int current_color_ = NO_COLOR;
    };

    explicit OutputLog(Colors color = NO_COLOR);
    OutputLog(const OutputLog&) = delete;
    OutputLog& operator=(const OutputLog&) = delete;
    ~OutputLog();

    std::stringstream& stream() { return text_; }

    template <class T>
    std::ostream& operator<<(const T& value) {
        return text_ << value;
    }

    // Makes the sink unless it is there.
    static void createInstance();

    // Sends all further text to the file, or to standard output for an empty
    // path. A file that fs::open_guarded doesn't open is named on standard error, the text goes
    // to standard output and the result is false. Throws as str::expand_path does, and then changes
    // nothing.
    static bool set_out_streams(const std::string& path, std::ios_base::openmode mode);

    static std::unique_ptr<OutputLogStream>& singleton_obj;

private:
    TextStream text_;
};

} // namespace gorv::log
