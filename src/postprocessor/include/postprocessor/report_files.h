// The files that reports are written to. The user can name another log.
#pragma once

namespace gorv::postprocessor {

inline constexpr char RESULTS_LOG[] = "gorv_results.log";
inline constexpr char RESULTS_JSON[] = "gorv_results.json";
inline constexpr char WARNINGS_LOG[] = "gorv_execution_warnings.log";

} // namespace gorv::postprocessor
