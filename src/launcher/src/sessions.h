// Programs that this process waits for, but that run in sessions of their own: the terminal's
// Ctrl-C reaches this process alone, and a signal to one of their process groups only them.
#pragma once

#include <sys/types.h>

#include <mutex>
#include <set>
#include <string>
#include <vector>

namespace gorv::launcher {

class Sessions {
public:
    struct Outcome {
        int status = 0;    // 0 when the program ended well
        std::string error; // why it couldn't be started
        std::string out, err;
    };

    // Runs a program to its end. Several threads may do so.
    Outcome run(std::vector<std::string> arguments, const std::string& input,
                std::vector<std::string> variables = {});

    // Ends all that run: with SIGINT, then with SIGKILL.
    void end_all();

private:
    void signal_all(int number);
    bool any_left();

    std::mutex lock_;
    std::set<pid_t> running_;
};

} // namespace gorv::launcher
