// Launcher plug-ins: how a collection reaches the nodes.
//
// A plug-in's file exports `CollectExtension* create()` and `void destroy(CollectExtension*)`
// with C linkage. Each collection uses one object of its own.
#pragma once

#include <cstdint>
#include <ctime>
#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

class CollectExtension {
public:
    virtual ~CollectExtension() = default;

    // Whether a collection can go ahead on these nodes, which are all that it has; says what is
    // wrong. The first call. Built on get_precheck_cmd and process_extension_output.
    virtual bool precheck(const std::set<std::string>& nodes) = 0;

    // Runs one shell command on every node, where the variable GORV_NODE holds the node's name
    // as it stands here, and returns when all have ended: true when all could be reached and
    // ended well. Takes the seconds that it needs off the time-out, and ends the command when
    // none are left. "map" names the environment script, if there is one, under "ENV_PROP".
    // A second thread may launch while the first one waits.
    virtual bool launch(const std::string& command, const std::set<std::string>& nodes,
                        std::time_t& timeout, std::unordered_map<std::string, std::string> map) = 0;

    // What stands in a command for the name of the node that it runs on: shell text, which
    // follows the beginning of a path without a blank.
    virtual std::string nodefile_suffix() = 0;

    // The calling thread's last launch, for the log: the command as it was started, and what
    // came back.
    virtual const std::string& last_launch_text() = 0;
    virtual const std::string& last_launch_detail() = 0;

    virtual void unused() {} // holds a place in the order of operations

    // Ends what launches still run. The last call after an interruption; after one for
    // nodes that don't answer any more, further launches may follow.
    virtual void finish_cleanup() = 0;
};

// How a launcher reaches the nodes, which decides what advice the user gets. Of nodes that can't be
// reached in another way the launcher has to tell itself.
enum COLLECT_EXTENSION_TYPE : std::int32_t {
    LAUNCHER_MPI = 0,
    LAUNCHER_SSH = 1,
    LAUNCHER_OTHER = 2
};

// The command that every node has to run before a collection: it tells whether the node
// sees the shared directory. Needs bash.
std::string get_precheck_cmd(const std::string& directory, COLLECT_EXTENSION_TYPE type);

// Judges what the nodes answered, in lines of the form "label: text", and tells the user what
// is wrong. True when the collection can go ahead. "labels" then holds the host names of those
// nodes whose label is another name.
bool process_extension_output(const std::string& output, const std::set<std::string>& nodes,
                              std::map<std::string, std::string>& labels,
                              const std::string& directory, COLLECT_EXTENSION_TYPE type);

namespace gorv::collect {

// The command that ends, on the node that runs it, every process that has one of these texts as an
// argument or in its environment, as "NAME=value": with SIGTERM, and after 5 s with SIGKILL. Needs
// bash.
std::string get_end_cmd(const std::vector<std::string>& marks);

} // namespace gorv::collect
