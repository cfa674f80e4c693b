// A whole report run in a folder of its own.
#pragma once

#include "postprocessor/run_postprocessor.h"
#include "scenario.h"
#include "trindle/output_log.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>
#include <string>
#include <vector>

struct FolderRun : Scenario {
    // The extensions lie in the library folder, or without one in the run's own.
    FolderRun(const std::vector<std::string>& extensions, const std::string& library_folder) {
        std::filesystem::current_path(directory.path);
        config->post_opts.postproc_extensions = {
            {extensions, {}, library_folder.empty() ? directory.path : library_folder}};
    }
    ~FolderRun() {
        gorv::log::OutputLog::set_out_streams("", std::ios::out);
        std::filesystem::current_path("/");
    }

    int report() {
        testing::internal::CaptureStdout();
        testing::internal::CaptureStderr();
        const int result = gorv::postprocessor::run_postprocessor(config);
        screen = testing::internal::GetCapturedStdout();
        errors = testing::internal::GetCapturedStderr();
        return result;
    }

    std::string file(const std::string& name) const {
        std::ostringstream text;
        text << std::ifstream(directory / name).rdbuf();
        return text.str();
    }

    std::string screen, errors;
};
