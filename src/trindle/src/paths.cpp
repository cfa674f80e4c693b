#include "trindle/paths.h"

#include "trindle/log.h"
#include "trindle/strings.h"

#include <libgen.h>
#include <wordexp.h>
#undef basename // a macro for the other of libc's two

#include <cctype>
#include <cstring>
#include <vector>

namespace gorv::str {

namespace {

struct Expansion {
    int error;
    std::vector<std::string> words;
};

// Texts come from users and their files. libc crashes on some, and on others it changes the
// environment or writes to standard error.
bool is_safe(const std::string& text) {
    if (text.size() > 8192) // it needs stack for what stands in one another
        return false;
    for (const char* fatal : {"$((", "$[", "$@", "${@", "${#"})
        if (text.find(fatal) != text.npos)
            return false;
    for (std::size_t at = text.find("${"); at != text.npos; at = text.find("${", at + 1))
        if (const std::size_t end = text.find_first_of("}?=", at);
            end != text.npos && text[end] != '}')
            return false;
    return true;
}

// A service may lack the variable, but everybody has a home folder: the tilde finds it.
std::string without_home(const std::string& text) {
    for (const std::string home : {"$HOME/", "${HOME}/"})
        if (text.starts_with(home))
            return "~/" + text.substr(home.size());
    return text;
}

Expansion expand(const std::string& text) {
    if (!is_safe(text))
        return {WRDE_SYNTAX, {}};
    wordexp_t found{};
    const int error = ::wordexp(without_home(text).c_str(), &found, WRDE_NOCMD);
    Expansion result{error, {}};
    if (error == 0)
        result.words.assign(found.we_wordv, found.we_wordv + found.we_wordc);
    wordfree(&found);
    return result;
}

// One word, in which only variables and a first "~/" expand.
std::string quoted(const std::string& path) {
    const std::string text = without_home(path);
    const std::size_t begin = text.starts_with("~/") ? 2 : 0;
    std::string word = text.substr(0, begin) + '"';
    for (std::size_t i = begin; i < text.size(); ++i) {
        const unsigned char next = text.c_str()[i + 1];
        if (text[i] == '$' && !std::isalpha(next) && next != '_' && next != '{')
            word += "\\$\"\""; // no variable, and what follows mustn't make it look unsafe
        else
            word += (std::strchr("\"\\`", text[i]) ? "\\" : "") + std::string(1, text[i]);
    }
    return word + '"';
}

std::string first_word(const Expansion& expansion, const std::string& text) {
    if (expansion.error != 0) {
        log::ErrorLog(log::ERROR) << "word expansion failed with error " << expansion.error << ": "
                                  << text;
        throw log::AlreadyLogged();
    }
    if (expansion.words.size() > 1)
        log::ErrorLog(log::ERROR) << "Only the first of several words counts: " << text;
    return expansion.words.empty() ? text : expansion.words.front();
}

} // namespace

std::string wordexp(const std::string& text) {
    return first_word(expand(text), text);
}

std::string expand_path(const std::string& text) {
    Expansion expansion = expand(text);
    if (expansion.error != 0 || expansion.words.size() > 1)
        expansion = expand(quoted(text));
    return first_word(expansion, text);
}

std::string basename(const std::string& path) {
    return remove_path(path);
}

std::string dirname(const std::string& path) {
    std::string copy = path;
    return ::dirname(copy.data());
}

std::string get_lib_name(const std::string& path) {
    std::string name = remove_path(path);
    if (name.size() > 3 && name.starts_with("lib"))
        name.erase(0, 3);
    for (const char* suffix : {".so", ".a"})
        if (name.ends_with(suffix))
            return name.substr(0, name.size() - strlen(suffix));
    return name;
}

} // namespace gorv::str
