#pragma once

#include <string>
#include <vector>

namespace gorv::util_extensions {

// The plug-ins of those names in a directory, as paths for dlopen: libNAME.so, else
// NAME.so. Missing ones are reported and left out.
std::vector<std::string> scan_files(const std::string& directory,
                                    const std::vector<std::string>& names);

} // namespace gorv::util_extensions
