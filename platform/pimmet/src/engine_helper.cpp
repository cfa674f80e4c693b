#include "pimmet/engine_helper.h"

#include "model/version.h"
#include "pimmet/shared_file.h"
#include "trindle/hosts.h"
#include "trindle/log.h"
#include "trindle/output_log.h"
#include "trindle/strings.h"

#include <unistd.h>

#include <algorithm>
#include <map>
#include <stdexcept>

namespace gorv {

namespace util {

std::string EngineHelper::create_nodefile(const std::string& directory,
                                          const std::vector<Node>& nodes, std::size_t first,
                                          std::size_t end, const std::string& provider) {
    const std::string path = directory + "/nodefile." + provider + "." + std::to_string(getpid()) +
                             "." + nodes.at(first).name;
    std::string names;
    for (std::size_t i = first; i < std::min(end, nodes.size()); ++i)
        names += (nodes[i].name == "localhost" ? host_name() : nodes[i].name) + "\n";
    if (!shared_file::write(path, names))
        log::ErrorLog(log::ERROR) << str::errno_text("Unable to write the node file " + path);
    return path;
}

std::string EngineHelper::format_header() {
    return std::string(version::product_name) + " " + version::product + "\n";
}

void EngineHelper::print_copyright() {
    log::OutputLog() << version::copyright << "\n";
}

} // namespace util

Sorting::FIELD enums::convert_sorting_field(const std::string& name) {
    static const std::map<std::string, Sorting::FIELD> fields = {
        {"confidence", Sorting::CONFIDENCE},
        {"id", Sorting::ID},
        {"node", Sorting::NODE},
        {"severity", Sorting::SEVERITY}};
    const auto found = fields.find(name);
    if (found == fields.end())
        throw std::invalid_argument("unknown sort field: " + name);
    return found->second;
}

} // namespace gorv
