// A run of the health checker from its settings to its reports.
//
//     auto config = std::make_shared<gorv::Config>();
//     int status = gorv::Controller(config).RunController(argc, argv);
#pragma once

#include "model/analysis_output.h"
#include "model/config.h"

#include <memory>
#include <vector>

namespace gorv {

class Controller {
public:
    // Each run takes the configuration that the caller's pointer then holds, as its settings.
    explicit Controller(std::shared_ptr<Config>& config) : config_(config) {}

    // 0 for success. A command line says which stages run, and how, as in a shell. Without
    // one (a null argv) the configuration says it, as an embedding program has filled it.
    // Runs may follow each other, and leave these settings as they are. The last analysis that
    // succeeded stays in them for a later run that only reports.
    int RunController(int argc, char** argv);

    // The findings of that analysis, with their texts.
    std::vector<std::shared_ptr<AnalysisOutput>> GetAnalysisResults() const;

private:
    std::shared_ptr<Config>& config_;
};

} // namespace gorv
