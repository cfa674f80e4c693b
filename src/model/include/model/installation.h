// Where things lie in an installation. Each path begins with "/" and goes behind the root,
// layer_config.install_path. The build puts them there: see cmake/gorv.cmake and share/.
#pragma once

#include <string>

namespace gorv::installed {

// Compiled files stand in folders that are named after the machines they run on.
inline const std::string ARCHITECTURE = "kavro64";

inline const std::string ANALYZER_PLUGINS = "/analyzer/" + ARCHITECTURE + "/cpp";
inline const std::string DATASTORE_EXTENSIONS = "/datastore/" + ARCHITECTURE + "/extensions";
inline const std::string LAUNCHERS = "/collect/" + ARCHITECTURE;
inline const std::string REPORT_EXTENSIONS = "/postprocessor/" + ARCHITECTURE + "/extensions";
inline const std::string RUNNER = "/libexec/" + ARCHITECTURE + "/gorv_run_provider";

inline const std::string SETTINGS = "/etc";
inline const std::string CONFIGURATION = SETTINGS + "/gorv.xml";
inline const std::string CONFIGURATION_SCHEMA = SETTINGS + "/gorv.xsd";
inline const std::string MESSAGES = SETTINGS + "/messages";
inline const std::string REPORT_SETTINGS = SETTINGS + "/postprocessor";

// The descriptions of providers, what they need besides, and the form of their option sets.
inline const std::string PROVIDERS = SETTINGS + "/providers";
inline const std::string PROVIDER_AUXILIARY = "/provider/share";
inline const std::string PROVIDER_OPTIONS_SCHEMA = "/provider/provider.xsd";

} // namespace gorv::installed

namespace gorv::util {

namespace CommonConstants {
inline std::string DEFAULT_FWD_PATH() {
    return installed::SETTINGS + "/fwd/";
}
} // namespace CommonConstants

namespace AnalyzeConstants {
inline std::string DEFAULT_KB_PATH() {
    return "/kb";
}
} // namespace AnalyzeConstants

} // namespace gorv::util
