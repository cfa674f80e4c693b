// What a printer writes, and the data of a run to print.
#pragma once

#include "postprocessor/issue_processor.h"
#include "postprocessor/run_postprocessor.h"
#include "postprocessor/utility_functions.h"
#include "scenario.h"
#include "trindle/output_log.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

inline std::string printed(const std::function<void()>& print) {
    gorv::log::OutputLog::set_out_streams("", std::ios::out);
    testing::internal::CaptureStdout();
    print();
    return testing::internal::GetCapturedStdout();
}

inline gorv::postprocessor::PostprocessorExtensionData report_data(const Scenario& run) {
    gorv::postprocessor::PostprocessorExtensionData data;
    gorv::postprocessor::IssueProcessor::ProcessIssues(run.config, data);
    EXPECT_EQ(gorv::postprocessor::UtilityFunctions::fillOutputData(*run.config, data), 0);
    return data;
}
