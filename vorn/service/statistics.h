// The most memory that the library has held. Only changes count that are made while this is on.
#pragma once

#include <cstdint>

// Mode 1 switches it on and forgets the peak, 0 switches it off; both give 0. While it is on, 2
// gives the peak in bytes, and -1 also begins a new one. All else gives -1.
std::int64_t vorn_serv_peak_mem_usage(int mode);

namespace vorn {

// Negative for what is given back.
void count_for_peak(std::int64_t bytes);

} // namespace vorn
