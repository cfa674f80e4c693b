#include "login.h"

#include "trindle/paths.h"
#include "trindle/strings.h"

#include <pwd.h>
#include <unistd.h>

#include <fstream>
#include <string_view>

namespace gorv::launcher {

namespace {

// Lines are NAME=value, with or without "export" and quotes.
void read_system_wide(const std::string& path, std::vector<std::string>& environment) {
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        line = str::stripws(line);
        if (line.starts_with("export "))
            line = str::stripws(line.substr(7));
        const std::size_t equals = line.find('=');
        if (line.starts_with('#') || equals == std::string::npos || equals == 0)
            continue;
        environment.push_back(line.substr(0, equals + 1) +
                              str::strip(line.substr(equals + 1), "\"'"));
    }
}

} // namespace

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
    read_system_wide("/etc/environment", environment_);
    read_system_wide("/etc/default/locale", environment_);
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
