#pragma once

#include "model/config.h"
#include "temporary_directory.h"
#include "trindle/files.h"
#include "trindle/log.h"
#include "trindle/output_log.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

// An installation of its own for one test, with the configuration of a run on it and
// what the run says.
class Installation : public testing::Test {
protected:
    Installation() {
        for (const char* folder : {"/etc", "/provider"})
            std::filesystem::copy(GORV_SOURCE_DIR "/share" + std::string(folder), root + folder,
                                  std::filesystem::copy_options::recursive);
        config.layer_config.install_path = root;
        gorv::log::OutputLog::set_out_streams("", std::ios::out);
    }
    ~Installation() {
        config.common_opts.fwd_attributes->resetComputedFields();
        gorv::log::LOG_LEVEL = gorv::log::ERROR;
    }

    std::string write(const std::string& name, const std::string& text) {
        const std::string path = root + "/" + name;
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        std::ofstream(path) << text;
        return path;
    }
    // A definition with these elements, as etc/fwd/NAME.xml.
    std::string write_fwd(const std::string& name, const std::string& elements) {
        return write("etc/fwd/" + name + ".xml", "<configuration><framework_definition>" +
                                                     elements +
                                                     "</framework_definition></configuration>");
    }

    // Runs a reader and keeps what it prints.
    template <class Reader>
    auto run(Reader reader) {
        testing::internal::CaptureStdout();
        testing::internal::CaptureStderr();
        const auto result = reader();
        errors = testing::internal::GetCapturedStderr();
        output = testing::internal::GetCapturedStdout();
        return result;
    }

    TemporaryDirectory folder;
    const std::string root = gorv::fs::abspath(folder.path);
    gorv::Config config;
    std::string errors, output;
};
