#include "start_program.h"

#include <signal.h>
#include <spawn.h>
#include <unistd.h>

#include <filesystem>
#include <system_error>

namespace gorv::launcher {

namespace {

std::vector<char*> pointers(std::vector<std::string>& texts) {
    std::vector<char*> all;
    for (std::string& text : texts)
        all.push_back(text.data());
    all.push_back(nullptr);
    return all;
}

} // namespace

int start_program(pid_t& id, std::vector<std::string> arguments, std::vector<std::string> variables,
                  const std::array<int, 3>& files) {
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    for (int i = 0; i < 3; ++i)
        posix_spawn_file_actions_adddup2(&actions, files[i], i);
    // pdsh starts nothing in a folder that is gone.
    if (std::error_code gone; std::filesystem::current_path(gone).empty())
        posix_spawn_file_actions_addchdir_np(&actions, "/");

    // Commands that inherit ignored or blocked signals couldn't be ended by them.
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t all, none;
    sigfillset(&all);
    sigemptyset(&none);
    posix_spawnattr_setsigdefault(&attributes, &all);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes,
                             POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSIGMASK);

    std::vector<char*> environment = pointers(variables);
    environment.pop_back();
    for (char** variable = environ; *variable; ++variable)
        environment.push_back(*variable);
    environment.push_back(nullptr);

    const int error = posix_spawnp(&id, arguments[0].c_str(), &actions, &attributes,
                                   pointers(arguments).data(), environment.data());
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    return error;
}

} // namespace gorv::launcher
