// How the CPUID instruction tells the caches.
#pragma once

#include "service/processor.h"

namespace vorn {

struct Registers {
    unsigned eax = 0, ebx = 0, ecx = 0, edx = 0;
};

// All zero for a leaf that the processor doesn't have.
using Cpuid = Registers(unsigned leaf, unsigned subleaf);

// From whichever of the two leaves lists them; a virtual machine may hide both.
Caches read_caches(Cpuid* ask);

} // namespace vorn
