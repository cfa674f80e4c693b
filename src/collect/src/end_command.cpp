#include "collect/collect_extension.h"
#include "trindle/strings.h"

namespace gorv::collect {

// Process groups, sessions and parents don't tell: providers make new ones, and their runner may
// have been killed.
std::string get_end_cmd(const std::vector<std::string>& marks) {
    std::string texts;
    for (const std::string& mark : marks)
        texts += " " + gorv::str::shell_quote(mark);
    // The texts go through a pipe: grep would find itself by its arguments.
    return "SECONDS=0; signal=TERM; while found=$(printf '%s\\n'" + texts +
           " | grep -lzxFf - /proc/[0-9]*/{environ,cmdline} 2>/dev/null | cut -d/ -f3); "
           "[ \"$found\" ] && [ $SECONDS -lt 8 ]; do kill -$signal $found 2>/dev/null; sleep 0.1; "
           "signal=0; [ $SECONDS -lt 5 ] || signal=KILL; done";
}

} // namespace gorv::collect
