#include "gorvapi.h"
#include "keeve/datastore.h"
#include "model/version.h"
#include "preprocessor/preprocessor.h"
#include "torrin/controller.h"
#include "trindle/log.h"

#include <cstdlib>

namespace gorvapi {

namespace {

constexpr unsigned COLLECT = 1 << gorv::Config::COLLECT;
constexpr unsigned ANALYZE = 1 << gorv::Config::ANALYZE;
constexpr unsigned REPORT = 1 << gorv::Config::POSTPROCESSOR;

// What runs have made for later ones is destroyed when the process ends, before the program's
// global objects.
bool process_ends = false;

int run_controller(gorv::Controller& controller, int argc, char** argv) {
    if (process_ends) {
        gorv::log::ErrorLog(gorv::log::ERROR) << "Nothing can be checked once main has ended.";
        return 1;
    }
    const int result = controller.RunController(argc, argv);
    [[maybe_unused]] static const int registered = std::atexit([] { process_ends = true; });
    return result;
}

} // namespace

// Never destroyed, as such an object may still ask for it.
GorvApi* GorvApi::Instance() {
    static GorvApi& gorv_api_instance = *new GorvApi;
    return &gorv_api_instance;
}

GorvApi::GorvApi() {
    reset_configuration(true);
}

GorvApi::~GorvApi() = default;

void GorvApi::reset_configuration(bool reset_controller) {
    config_ = std::make_shared<gorv::Config>();
    gorv::init_api_config(*config_);
    if (reset_controller)
        controller_ = std::make_shared<gorv::Controller>(config_);
}

void GorvApi::enable_api_path() {
    config_->common_opts.api_ctrl_enabled = true;
}

void GorvApi::disable_api_path() {
    config_->common_opts.api_ctrl_enabled = false;
}

bool GorvApi::run(unsigned stages) {
    gorv::datastore::DataStoreParseUtility::clear_db_vector();
    config_->operation_list = stages;
    return run_controller(*controller_, 0, nullptr) == 0;
}

bool GorvApi::run(unsigned stages, Findings& findings) {
    if (!run(stages))
        return false;
    // Copies, as a later report writes their texts anew.
    findings.clear();
    for (const auto& finding : controller_->GetAnalysisResults())
        findings.push_back(std::make_shared<gorv::AnalysisOutput>(*finding));
    return true;
}

bool GorvApi::Collect() {
    return run(COLLECT);
}

bool GorvApi::Analyze(Findings& findings) {
    return run(ANALYZE, findings);
}

bool GorvApi::CollectAndAnalyze(Findings& findings) {
    return run(COLLECT | ANALYZE, findings);
}

bool GorvApi::RunPostprocessor(const std::string& outputFile) {
    if (!outputFile.empty())
        config_->post_opts.outputFile = outputFile;
    return run(REPORT);
}

int GorvApi::RunCommandlineTool(int argc, char** argv) {
    return run_controller(*controller_, argc, argv);
}

std::string GorvApi::Version() {
    return gorv::version::product;
}

} // namespace gorvapi
