#pragma once

#include "trindle/files.h"

#include <filesystem>

// A new directory for one test.
struct TemporaryDirectory {
    std::string path = gorv::fs::tmpdir("gorv_test", std::filesystem::temp_directory_path());
    ~TemporaryDirectory() { std::filesystem::remove_all(path); }

    std::string operator/(const std::string& name) const { return path + "/" + name; }
};
