#include "trindle/paths.h"

#include "expansion.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <libgen.h>
#undef basename // a macro for the other of libc's two

#include <cstring>

namespace gorv::str {

namespace {

std::string first_word(const Expansion& expansion, const std::string& text) {
    if (expansion.error != Expansion::none) {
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
    if (expansion.error != Expansion::none || expansion.words.size() > 1)
        expansion = expand_names(text);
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
