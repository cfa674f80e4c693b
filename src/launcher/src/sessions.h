// Programs that this process waits for, but that run in sessions of their own: the terminal's
// Ctrl-C reaches this process alone, and a signal to one of their process groups only them.
#pragma once

#include "guard.h"

#include <sys/types.h>

#include <mutex>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace gorv::launcher {

class Sessions {
public:
    struct Outcome {
        int status = 0;    // 0 when the program ended well
        std::string error; // why it couldn't be started
    };

    enum Stream { OUT, ERR };

    // Looks after a program while it runs.
    class Watch {
    public:
        virtual ~Watch() = default;
        // What the program prints, as it comes. Whatever isn't kept here is gone.
        virtual void take(std::string_view text, Stream stream) = 0;
        // Called about ten times a second, with the program's process.
        virtual void look(pid_t id) = 0;
    };

    // Runs a program to its end. Several threads may do so.
    Outcome run(const std::vector<std::string>& arguments, const std::string& input, Watch& watch,
                std::vector<std::string> variables = {});

    // Ends all that run: with SIGINT, then with SIGKILL.
    void end_all();

private:
    void signal_all(int number);
    bool any_left();

    const Guard guard_;
    std::mutex lock_;
    std::set<pid_t> running_;
};

// The processes that a program itself has started: pdsh gives each ssh a session of its own.
std::vector<pid_t> children(pid_t id);

} // namespace gorv::launcher
