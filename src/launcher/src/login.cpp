#include "login.h"

#include "trindle/paths.h"
#include "trindle/strings.h"

#include <pwd.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <fstream>
#include <iterator>
#include <string_view>

namespace gorv::launcher {

namespace {

// Takes a quote off the beginning and then one off the end. Blanks stay.
std::string unquoted(std::string value) {
    constexpr std::string_view quotes = "\"'";
    if (value.empty() || quotes.find(value.front()) == quotes.npos)
        return value;
    value.erase(0, 1);
    if (!value.empty() && quotes.find(value.back()) != quotes.npos)
        value.pop_back();
    return value;
}

bool is_name(std::string_view text) {
    return !text.empty() && std::ranges::all_of(text, [](unsigned char c) {
        return (c < 128 && std::isalnum(c)) || c == '_';
    });
}

} // namespace

std::vector<std::string> read_login_file(const std::string& path) {
    constexpr std::string_view blanks = " \t", prefix = "export ";
    std::vector<std::string> variables;
    std::ifstream file(path);
    std::string joined;
    for (std::string line; std::getline(file, line);) {
        line.erase(std::min(line.find('#'), line.size()));
        if (line.find_first_not_of(blanks) == line.npos)
            continue;
        joined += line;
        if (joined.back() == '\\') {
            joined.pop_back();
            continue;
        }
        joined.erase(0, joined.find_first_not_of(blanks));
        if (joined.starts_with(prefix))
            joined.erase(0, prefix.size());
        const std::size_t equals = joined.find('=');
        if (equals != joined.npos && is_name(joined.substr(0, equals)))
            variables.push_back(joined.substr(0, equals + 1) + unquoted(joined.substr(equals + 1)));
        joined.clear();
    }
    return variables;
}

Login::Login() {
    for (char** entry = environ; *entry; ++entry) // ssh sends these along
        if (const std::string_view text = *entry;
            text.starts_with("LANG=") || text.starts_with("LC_"))
            environment_.emplace_back(text);
    const uid_t id = geteuid();
    if (const passwd* user = getpwuid(id)) {
        const std::string name = str::basename(user->pw_shell);
        if (!name.empty() && name != "nologin" && name != "false") // as service users have it
            shell_ = user->pw_shell;
        environment_.push_back("USER=" + std::string(user->pw_name));
        environment_.push_back("LOGNAME=" + std::string(user->pw_name));
        environment_.push_back("HOME=" + std::string(user->pw_dir));
    }
    environment_.push_back("SHELL=" + shell_);
    environment_.push_back(id == 0
                               ? "PATH=/usr/local/sbin:/usr/local/bin:/usr/sbin:/usr/bin:/sbin:/bin"
                               : "PATH=/usr/local/bin:/usr/bin:/bin:/usr/games");
    for (const char* path : {"/etc/environment", "/etc/default/locale"})
        std::ranges::move(read_login_file(path), std::back_inserter(environment_));
}

std::vector<std::string> Login::run(const std::string& command, bool as_user,
                                    const std::string& variable) const {
    std::vector<std::string> arguments = {"env", "-i", variable};
    arguments.insert(arguments.end(), environment_.begin(), environment_.end());
    if (as_user) // by these bash knows that it has to read the user's .bashrc
        arguments.insert(arguments.end(), {"SSH_CLIENT=127.0.0.1 22 22",
                                           "SSH_CONNECTION=127.0.0.1 22 127.0.0.1 22"});
    arguments.insert(arguments.end(), {as_user ? shell_ : "/bin/sh", "-c", command});
    return arguments;
}

} // namespace gorv::launcher
