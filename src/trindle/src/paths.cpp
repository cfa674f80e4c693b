#include "trindle/paths.h"

#include "trindle/log.h"
#include "trindle/strings.h"

#include <libgen.h>
#undef basename // a macro for the other of libc's two
#include <wordexp.h>

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <cstring>
#include <string_view>
#include <vector>

namespace gorv::str {

namespace {

struct Expansion {
    int error;
    std::vector<std::string> words;
};

// Whether a "${NAME?}" or "${NAME:?message}" finds no value. libc crashes on the first, and takes
// the second for a success.
bool demands_missing_value(const std::string& text) {
    // No std::regex, whose stack grows with every letter of the name.
    const auto in_name = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
    for (std::size_t at = text.find("${"); at != text.npos; at = text.find("${", at + 2)) {
        std::string_view rest = std::string_view(text).substr(at + 2);
        rest.remove_prefix(rest.starts_with('#') ? 1 : 0);
        const bool all_arguments = rest.starts_with('*') || rest.starts_with('@');
        const std::string name(rest.begin(), all_arguments
                                                 ? rest.begin() + 1
                                                 : std::ranges::find_if_not(rest, in_name));
        rest.remove_prefix(name.size());
        if (name.empty() || !(rest.starts_with('?') || rest.starts_with(":?")))
            continue;
        const char* value = std::getenv(name.c_str());
        if (!value || (!*value && rest.starts_with(':')))
            return true;
    }
    return false;
}

Expansion expand(const std::string& text) {
    if (demands_missing_value(text))
        return {WRDE_BADVAL, {}};
    wordexp_t found{};
    const int error = ::wordexp(text.c_str(), &found, WRDE_NOCMD);
    Expansion result{error, {}};
    if (error == 0)
        result.words.assign(found.we_wordv, found.we_wordv + found.we_wordc);
    wordfree(&found);
    return result;
}

std::string first_word(const Expansion& expansion, const std::string& text) {
    if (expansion.error != 0) {
        log::ErrorLog(log::ERROR) << "word expansion failed with error " << expansion.error << ": "
                                  << text;
        throw log::AlreadyLogged();
    }
    return expansion.words.empty() ? text : expansion.words.front();
}

// The text in quotes that let nothing but "~/", "~user/" and variables expand.
std::string quoted(const std::string& text) {
    std::size_t home = 0;
    if (text.starts_with('~')) {
        home = 1;
        while (home < text.size() &&
               (std::isalnum(static_cast<unsigned char>(text[home])) || strchr("._-", text[home])))
            ++home;
        home = text[home] == '/' ? home + 1 : 0; // inside quotes the tilde would stay
    }
    std::string result = text.substr(0, home) + '"';
    for (std::size_t i = home; i < text.size(); ++i) {
        const char next = text[i + 1]; // a text ends in a readable zero
        const bool variable =
            std::isalpha(static_cast<unsigned char>(next)) || next == '_' || next == '{';
        if (strchr("\\\"`", text[i]) || (text[i] == '$' && !variable))
            result += '\\';
        result += text[i];
    }
    return result + '"';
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
