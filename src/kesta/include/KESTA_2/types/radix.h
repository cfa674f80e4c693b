// The base in which a number is written.

#pragma once

namespace KESTA_2_18::types {

struct radix_t {
    // Any value from 2 to 36 is a radix; these are the ones with a name.
    enum base : int {
        detect = 0, // from the text: 0x1F, 0b101, 017 or 42
        binary = 2,
        octal = 8,
        decimal = 10,
        hexadecimal = 16,
    };
};

} // namespace KESTA_2_18::types
