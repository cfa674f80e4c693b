// Time by the processor's time-stamp counter. All frequencies are in GHz.
#pragma once

#include <cstdint>
#include <string_view>

// Reads the counter once all earlier instructions are done; takes null.
void vorn_serv_tsc(std::uint64_t* ticks);
// The counter's. The first call measures it, which takes up to a second.
double vorn_serv_timer_frequency();
// Since the counter's origin.
double vorn_serv_seconds();
float vorn_serv_seconds_float();

// The processor's nominal one: by its brand string, else /proc/cpuinfo, else the calibration.
double vorn_serv_cpu_frequency();
// A rough guess, from the time that vorn_serv_spin_delay takes.
double vorn_serv_calibrate_frequency();
void vorn_serv_spin_delay(int unused);

namespace vorn {

// 0 if the text names none. The first takes the last 16 bytes of a brand string.
double frequency_from_brand(std::string_view brand_end);
double frequency_from_cpuinfo(std::string_view text);

} // namespace vorn
