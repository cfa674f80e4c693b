#include "gorvapi.h"
#include "keeve/datastore.h"
#include "model/version.h"
#include "preprocessor/preprocessor.h"
#include "torrin/controller.h"

namespace gorvapi {

namespace {

constexpr unsigned COLLECT = 1 << gorv::Config::COLLECT;
constexpr unsigned ANALYZE = 1 << gorv::Config::ANALYZE;
constexpr unsigned REPORT = 1 << gorv::Config::POSTPROCESSOR;

} // namespace

GorvApi* GorvApi::Instance() {
    static GorvApi gorv_api_instance;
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
    return controller_->RunController(0, nullptr) == 0;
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
    return controller_->RunController(argc, argv);
}

std::string GorvApi::Version() {
    return gorv::version::product;
}

} // namespace gorvapi
