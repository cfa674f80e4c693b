// A test that works in an empty directory of its own.

#pragma once

#include <filesystem>
#include <string>

#include <stdlib.h>

#include <gtest/gtest.h>

class scratch_directory : public testing::Test {
protected:
    scratch_directory() {
        std::string path = std::filesystem::temp_directory_path() / "kesta_test.XXXXXX";
        m_path = mkdtemp(path.data());
        std::filesystem::current_path(m_path);
    }
    ~scratch_directory() override {
        std::filesystem::current_path(m_before);
        std::filesystem::remove_all(m_path);
    }

private:
    std::filesystem::path m_before = std::filesystem::current_path();
    std::filesystem::path m_path;
};
