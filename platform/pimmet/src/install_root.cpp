#include "model/installation.h"
#include "pimmet/nodelist.h"
#include "trindle/strings.h"

#include <dlfcn.h>

#include <cstdlib>
#include <filesystem>

namespace gorv::node {

namespace {

// Works for every program that has loaded this library, wherever that one lies.
std::string root_of_this_library() {
    namespace fs = std::filesystem;
    Dl_info info{};
    dladdr(reinterpret_cast<const void*>(&get_default_path), &info);
    std::error_code error;
    const fs::path folder = fs::weakly_canonical(info.dli_fname, error).parent_path();
    for (fs::path root = folder; root.has_relative_path(); root = root.parent_path())
        if (fs::exists(root.string() + installed::CONFIGURATION, error))
            return root;
    return folder.parent_path().parent_path(); // where that file is missing, then
}

} // namespace

std::string get_default_path() {
    for (const char* name : {"GORV_TEST_INSTALL_ROOT", "GORV_ROOT"})
        if (const char* root = std::getenv(name); root && *root)
            return str::rstrip(std::filesystem::absolute(root), "/");
    static const std::string root = root_of_this_library();
    return root;
}

} // namespace gorv::node
