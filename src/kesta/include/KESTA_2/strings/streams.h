// The standard streams under the names of this library.
// No program here uses it.

#pragma once

#include <iostream>

namespace KESTA_2_18::strings::gh2 {

inline std::istream& ucin = std::cin;
inline std::ostream& ucout = std::cout;
inline std::ostream& ucerr = std::cerr;

} // namespace KESTA_2_18::strings::gh2
