#include "batch.h"

#include <cctype>
#include <fstream>
#include <iterator>

#include "clips_api.h"

namespace gorv::analysis {

namespace {

// Tells at each character whether a command ends there: with the line on which its last parenthesis
// is closed.
class CommandEnds {
public:
    bool operator()(char c) {
        const bool line_ends = c == '\n' || c == '\r';
        if (in_comment_)
            in_comment_ = !line_ends;
        if (in_string_) {
            in_string_ = is_escaped_ || c != '"';
            is_escaped_ = !is_escaped_ && c == '\\';
        } else if (!in_comment_) {
            in_string_ = c == '"';
            in_comment_ = c == ';';
            open_ += (c == '(') - (c == ')');
            has_begun_ |= !in_comment_ && !std::isspace(static_cast<unsigned char>(c));
        }
        const bool ends = line_ends && is_whole();
        if (ends)
            *this = CommandEnds();
        return ends;
    }
    bool is_whole() const { return has_begun_ && !in_string_ && open_ <= 0; }

private:
    long open_ = 0; // parentheses
    bool in_string_ = false, is_escaped_ = false, in_comment_ = false, has_begun_ = false;
};

void run_command(void* env, const std::string& command) {
    FlushPPBuffer(env);
    SetPPBufferStatus(env, FALSE);
    RouteCommand(env, command.c_str(), FALSE);
    FlushPPBuffer(env);
    forget_errors(env);
    FlushBindList(env);
}

// A file may run itself, through others too.
class Depth {
public:
    Depth() { ++depth_; }
    Depth(const Depth&) = delete;
    Depth& operator=(const Depth&) = delete;
    ~Depth() { --depth_; }
    bool is_too_great() const { return depth_ > 100; }

private:
    static inline thread_local int depth_ = 0;
};

int batch(void* env) {
    return run_commands(env, EnvRtnLexeme(env, 1));
}

} // namespace

bool run_commands(void* env, const std::string& path) {
    const Depth depth;
    std::ifstream file(path);
    if (!file || depth.is_too_great()) {
        OpenErrorMessage(env, "batch*", path.c_str());
        return false;
    }
    const std::string text(std::istreambuf_iterator<char>(file), {});
    CommandEnds ends;
    std::size_t begin = 0;
    for (std::size_t at = 0; at < text.size(); ++at)
        if (ends(text[at])) {
            run_command(env, text.substr(begin, at + 1 - begin));
            begin = at + 1;
        }
    if (ends.is_whole()) // the last line may lack its end
        run_command(env, text.substr(begin));
    return true;
}

void add_batch_function(void* env) {
    EnvDefineFunction2(env, "batch*", 'b', PTIEF batch, "batch", "11k");
}

} // namespace gorv::analysis
