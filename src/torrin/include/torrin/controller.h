// A run of the health checker from its settings to its reports.
//
//     auto config = std::make_shared<gorv::Config>();
//     int status = gorv::Controller(config).RunController(argc, argv);
#pragma once

#include "model/analysis_output.h"
#include "model/config.h"

#include <memory>
#include <set>
#include <string>
#include <vector>

namespace gorv {

class CallersSettings;

class Controller {
public:
    // Each run takes the configuration that the caller's pointer then holds.
    explicit Controller(std::shared_ptr<Config>& config) : config_(config) {}

    // 0 for success. A command line says which stages run, and how, as in a shell. Without
    // one (a null argv) the configuration says it, as an embedding program has filled it.
    // Runs may follow each other: afterwards the caller's settings are as they were. The findings
    // of the last analysis that succeeded stay for a later run that only reports.
    int RunController(int argc, char** argv);

    // Those findings, with their texts.
    std::vector<std::shared_ptr<AnalysisOutput>> GetAnalysisResults() const;

private:
    int run(const std::shared_ptr<Config>& config, CallersSettings& settings, int argc,
            char** argv);
    int analyze(const std::shared_ptr<Config>& config, CallersSettings& settings);
    int report(const std::shared_ptr<Config>& config);

    std::shared_ptr<Config>& config_;
    std::set<std::string> judged_fwds_; // by that analysis; full paths
};

} // namespace gorv
