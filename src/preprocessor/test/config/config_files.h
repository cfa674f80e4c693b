#pragma once

#include "model/config.h"
#include "trindle/log.h"

#include "temporary_directory.h"

#include <gmock/gmock.h>

#include <fstream>
#include <string>

// Reads files of a test's own with the schemas that we ship.
struct ConfigFiles : testing::Test {
    ~ConfigFiles() { gorv::log::LOG_LEVEL = gorv::log::ERROR; }

    std::string write(const std::string& name, const std::string& text) {
        std::ofstream(directory / name) << text;
        return directory / name;
    }

    static std::string etc(const std::string& name) { return GORV_SOURCE_DIR "/share/etc/" + name; }

    // The reader's result; what it logged is in "log".
    template <class Reader, class... Arguments>
    int read(Reader reader, Arguments&&... arguments) {
        testing::internal::CaptureStderr();
        const int result = reader(arguments...);
        log = testing::internal::GetCapturedStderr();
        return result;
    }

    TemporaryDirectory directory;
    gorv::Config config;
    std::string log;
};
