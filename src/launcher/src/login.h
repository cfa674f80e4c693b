// What sshd gives to a command on a node, for commands on this host: else their environment would
// be the caller's, and so another than on the other nodes.
#pragma once

#include <string>
#include <vector>

namespace gorv::launcher {

// The variables, NAME=value, that a file such as /etc/environment gives to each login. It is no
// script: a "#" begins a comment anywhere, and a "\" at the end joins lines.
std::vector<std::string> read_login_file(const std::string& path);

class Login {
public:
    Login();

    // The arguments that run a command line. The user's own shell first reads the user's files,
    // which can take seconds. A further variable, "NAME=value", is there from the beginning.
    std::vector<std::string> run(const std::string& command, bool as_user,
                                 const std::string& variable) const;

private:
    std::string shell_ = "/bin/sh";        // the user's own
    std::vector<std::string> environment_; // NAME=value
};

} // namespace gorv::launcher
