// Checks a cluster from inside another program.
//
//     gorvapi::Gorv checker;
//     checker.SetNodes({"node1", "node2"});
//     gorvapi::Findings findings;
//     if (checker.CollectAndAnalyze(findings))
//         checker.RunPostprocessor("cluster.log");
//
// It needs C++20. With CMake, find_package(gorvapi) gives the target gorvapi::gorvapi to link.
//
// What is set holds for every later run, whichever object sets it. Everything answers true
// for success; after false, standard error says what is wrong. One thread at a time may call, and
// none once main has ended, as from the destructor of a global object.
//
// While a run lasts, SIGINT and SIGTERM end the process, after a collection has cleaned up; so do
// SIGHUP and SIGQUIT, unless the program ignores or handles them. SIGPIPE is ignored. Afterwards
// the program has its own settings back. Its locale and its current directory are its own all the
// time. Only where unshare(CLONE_FS) is forbidden, as in some containers, an analysis changes the
// directory for a moment: other threads should then use absolute paths.
#pragma once

#include "model/analysis_output.h"
#include "trindle/non_deep_copyable.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace gorv {
struct Config;
class Controller;
} // namespace gorv

namespace gorvapi {

using Findings = std::vector<std::shared_ptr<gorv::AnalysisOutput>>;
// What to hide: the "nodes", "severities" and "message_ids" of which every combination is hidden. A
// list that is missing or empty fits all, so a misspelt name of one hides more than is meant.
using Suppressions = std::vector<std::map<std::string, std::vector<std::string>>>;

class GorvApi;

class Gorv {
public:
    Gorv();

    // Runs the checks on the nodes and stores what they print.
    bool Collect();
    // Judges what is stored. A failure leaves the findings as they were.
    bool Analyze(Findings& findings);
    bool CollectAndAnalyze(Findings& findings);
    // Reports the last analysis that succeeded, with the definitions, nodes and databases that were
    // set for it, on the screen and in files of the current directory. An empty name keeps the one
    // that was set last, at first gorv_results.log.
    bool RunPostprocessor(const std::string& outputFile);

    // Of two calls of SetNodes and SetNodeFile the last one counts. Without nodes, a
    // collection takes those of its batch job and an analysis those that have results.
    bool SetNodes(const std::vector<std::string>& names);
    bool SetNodeFile(const std::string& path);

    bool SetConfigFile(const std::string& path);
    // Adds a database. A collection writes into the first one.
    bool SetDatabaseFile(const std::string& path);
    // Takes the place of all definitions that were set before, unless it is empty.
    bool SetFrameworkDefinitions(const std::vector<std::string>& paths);
    bool SetIgnoreSubclusters(const bool& ignore);
    // In how many arrangements checks across nodes run; 0 for all.
    bool SetPermutations(const int& count);
    // Adds to what is hidden.
    bool SetSuppressions(const Suppressions& suppressions);
    // From which severity on a finding fails the run: informational, warning or critical.
    bool SetFailLevel(const std::string& severity);
    // alert, critical, error, warning, notice, info or debug
    bool SetLogLevel(const std::string& level);
    bool SetLogFile(const std::string& path);

    // Sets what otherwise stands in the configuration file, and beats it there:
    //     configuration.plugins.framework definitions.framework definition   adds one
    //     configuration.analyzer.re-collect                                  on, off
    //     configuration.analyzer.log_level
    //     configuration.analyzer.config.NAME                                 adds a parameter
    //     configuration.collector.network_interface
    //     configuration.collector.provider_auxilary_path
    //     configuration.collector.provider_config_dir                        kept, but no run
    //     configuration.collector.async_output_dir                           needs these two
    // An empty tag alone is refused without a reason.
    bool SetConfigOption(const std::string& tag, const std::string& value);

    std::string Version();

private:
    GorvApi* api_;
};

// What stands behind every Gorv, once in a process. Its operations are those of Gorv.
class GorvApi : public gorv::util::NonDeepCopyable<GorvApi> {
public:
    static GorvApi* Instance();
    ~GorvApi() override;

    // Forgets all settings and findings.
    void reset_configuration(bool reset_controller);
    // Says that the settings stand in for a command line, as the run operations do themselves.
    void enable_api_path();
    void disable_api_path();

    // Runs a command line of gorv, without the settings made here. Returns its status. The
    // program's name chooses nothing: with "10" as the first argument it only analyses and reports,
    // as gorv-analyze, and with "01" it only collects, as gorv-collect.
    int RunCommandlineTool(int argc, char** argv);

    bool Collect();
    bool Analyze(Findings& findings);
    bool CollectAndAnalyze(Findings& findings);
    bool RunPostprocessor(const std::string& outputFile);

    bool SetNodes(const std::vector<std::string>& names);
    bool SetNodeFile(const std::string& path);
    bool SetConfigFile(const std::string& path);
    bool SetDatabaseFile(const std::string& path);
    bool SetFrameworkDefinitions(const std::vector<std::string>& paths);
    bool SetIgnoreSubclusters(const bool& ignore);
    bool SetPermutations(const int& count);
    bool SetSuppressions(const Suppressions& suppressions);
    bool SetFailLevel(const std::string& severity);
    bool SetLogLevel(const std::string& level);
    bool SetLogFile(const std::string& path);
    bool SetConfigOption(const std::string& tag, const std::string& value);

    std::string Version();

private:
    GorvApi();
    bool run(unsigned stages);
    bool run(unsigned stages, Findings& findings);

    std::shared_ptr<gorv::Config> config_;
    std::shared_ptr<gorv::Controller> controller_;
};

} // namespace gorvapi
