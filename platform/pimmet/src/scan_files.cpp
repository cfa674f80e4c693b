#include "pimmet/scan_files.h"

#include "trindle/files.h"
#include "trindle/log.h"

namespace gorv::util_extensions {

std::vector<std::string> scan_files(const std::string& directory,
                                    const std::vector<std::string>& names) {
    // A path without a slash would make dlopen search the system's folders.
    const std::string prefix =
        directory.empty() ? "./" : directory + (directory.ends_with('/') ? "" : "/");
    std::vector<std::string> found;
    for (const std::string& name : names) {
        const std::string library = prefix + "lib" + name + ".so", plain = prefix + name + ".so";
        if (fs::file_exists(library))
            found.push_back(library);
        else if (fs::file_exists(plain))
            found.push_back(plain);
        else
            log::ErrorLog(log::ERROR) << "No " << name << ".so in " << prefix;
    }
    return found;
}

} // namespace gorv::util_extensions
