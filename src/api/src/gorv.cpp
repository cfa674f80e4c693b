#include "gorvapi.h"

namespace gorvapi {

Gorv::Gorv() : api_(GorvApi::Instance()) {
    api_->enable_api_path();
}

// clang-format off
bool Gorv::Collect() { return api_->Collect(); }
bool Gorv::Analyze(Findings& findings) { return api_->Analyze(findings); }
bool Gorv::CollectAndAnalyze(Findings& findings) { return api_->CollectAndAnalyze(findings); }
bool Gorv::RunPostprocessor(const std::string& outputFile) { return api_->RunPostprocessor(outputFile); }

bool Gorv::SetNodes(const std::vector<std::string>& names) { return api_->SetNodes(names); }
bool Gorv::SetNodeFile(const std::string& path) { return api_->SetNodeFile(path); }
bool Gorv::SetConfigFile(const std::string& path) { return api_->SetConfigFile(path); }
bool Gorv::SetDatabaseFile(const std::string& path) { return api_->SetDatabaseFile(path); }
bool Gorv::SetFrameworkDefinitions(const std::vector<std::string>& paths) { return api_->SetFrameworkDefinitions(paths); }
bool Gorv::SetIgnoreSubclusters(const bool& ignore) { return api_->SetIgnoreSubclusters(ignore); }
bool Gorv::SetPermutations(const int& count) { return api_->SetPermutations(count); }
bool Gorv::SetSuppressions(const Suppressions& suppressions) { return api_->SetSuppressions(suppressions); }
bool Gorv::SetFailLevel(const std::string& severity) { return api_->SetFailLevel(severity); }
bool Gorv::SetLogLevel(const std::string& level) { return api_->SetLogLevel(level); }
bool Gorv::SetLogFile(const std::string& path) { return api_->SetLogFile(path); }
bool Gorv::SetConfigOption(const std::string& tag, const std::string& value) { return api_->SetConfigOption(tag, value); }

std::string Gorv::Version() { return api_->Version(); }
// clang-format on

} // namespace gorvapi
