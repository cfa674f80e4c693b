#include "batch.h"

#include "KESTA_2/strings/utilities.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <map>
#include <sstream>

#include "clips_api.h"

namespace gorv::analysis {

namespace {

// Behind the parenthesis that closes the one at the place, npos where none does.
std::size_t end_of_command(const std::string& text, std::size_t at) {
    bool in_string = false;
    for (long open = 0; at < text.size(); ++at) {
        const char c = text[at];
        if (in_string) {
            in_string = c != '"';
            at += c == '\\'; // and what it escapes
        } else if (c == ';') {
            at = std::min(text.find_first_of("\r\n", at), text.size());
        } else {
            in_string = c == '"';
            open += (c == '(') - (c == ')');
            if (open == 0)
                return at + 1;
        }
    }
    return text.npos;
}

void complain(void* env, int number, const std::string& text) {
    PrintErrorID(env, "BATCH", number, FALSE);
    EnvPrintRouter(env, WERROR, (text + "\n").c_str());
}

void run_command(void* env, const std::string& command) {
    FlushPPBuffer(env);
    SetPPBufferStatus(env, FALSE);
    RouteCommand(env, command.c_str(), FALSE);
    FlushPPBuffer(env);
    forget_errors(env);
    FlushBindList(env);
}

// The files of an environment's definitions, as "defrule bad-cable", and of "undefrule bad-cable".
using Sources = std::map<std::string, std::string>;

// Where an environment keeps a pointer to them.
constexpr unsigned SOURCES_DATA = USER_ENVIRONMENT_DATA + 1;

Sources*& sources_of(void* env) {
    return *static_cast<Sources**>(GetEnvironmentData(env, SOURCES_DATA));
}

// The text of a definition, empty for none and for a function that is only declared.
std::string text_of(void* env, const std::string& kind, const std::string& name) {
    const construct* known = FindConstruct(env, kind.c_str());
    void* found = known && known->findFunction ? known->findFunction(env, name.c_str()) : nullptr;
    const char* form = found ? static_cast<constructHeader*>(found)->ppForm : nullptr;
    const std::string text = form ? form : "";
    const bool is_declaration =
        kind == "deffunction" && text.find_first_not_of(" \t\r\n)", text.find(')')) == text.npos;
    return is_declaration ? "" : text;
}

// CLIPS puts a definition in the place of another of its name without a word.
void run_and_compare(void* env, const std::string& command, const std::string& file) {
    std::string kind, name;
    std::istringstream(command.substr(1)) >> kind >> name;
    name.resize(std::min(name.find_first_of("()\";"), name.size()));
    // Groups of nodes may have the changed rule without the shipped one.
    if (kind == "undefrule" && name != "*" && !EnvFindDefrule(env, name.c_str())) {
        (*sources_of(env))[kind + " " + name] = file;
        return;
    }
    const std::string old = text_of(env, kind, name);
    run_command(env, command);
    const std::string text = text_of(env, kind, name);
    if (kind != "undefrule" && (text.empty() || text == old))
        return;
    std::string& source = (*sources_of(env))[kind + " " + name];
    if (!old.empty())
        complain(env, 1,
                 "The " + kind.substr(3) + " " + name + " of " + file +
                     " takes the place of another one, of " + source +
                     ". Give one of them another name.");
    source = file;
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
    const char* path = EnvRtnLexeme(env, 1); // none for a number, which has been told then
    return path && run_commands(env, path);
}

} // namespace

bool run_commands(void* env, const std::string& path) {
    const Depth depth;
    std::ifstream file(path);
    if (!file || depth.is_too_great()) {
        OpenErrorMessage(env, "batch*", path.c_str());
        return false;
    }
    const std::string content(std::istreambuf_iterator<char>(file), {});
    const std::string text = KESTA_2_18::strings::remove_BOM(content);
    const auto line_at = [&](std::size_t at) {
        return text.substr(at, std::min(text.find_first_of("\r\n", at) - at, std::size_t(80)));
    };
    std::string outside;
    const char* const blanks = " \t\r\n\f)"; // a parenthesis too many does no harm
    for (std::size_t at = 0, end = 0; (at = text.find_first_not_of(blanks, end)) != text.npos;)
        if (text[at] == ';') {
            end = text.find_first_of("\r\n", at);
        } else if (text[at] != '(') {
            end = text.find_first_of("\r\n(", at);
            if (outside.empty())
                outside = line_at(at);
        } else if ((end = end_of_command(text, at)) == text.npos) {
            complain(env, 2, path + " lacks a parenthesis that closes " + line_at(at));
        } else {
            run_and_compare(env, text.substr(at, end - at), path);
        }
    if (!outside.empty())
        complain(env, 3, path + " has a text outside of parentheses: " + outside);
    return true;
}

void add_batch_function(void* env) {
    AllocateEnvironmentData(env, SOURCES_DATA, sizeof(Sources*),
                            [](void* ending) { delete sources_of(ending); });
    sources_of(env) = new Sources;
    for (const char* name : {"batch*", "load", "load*"})
        EnvDefineFunction2(env, name, 'b', PTIEF batch, "batch", "11k");
}

bool has_removed_rule(void* env, const std::string& name) {
    return sources_of(env)->contains("undefrule " + name);
}

} // namespace gorv::analysis
