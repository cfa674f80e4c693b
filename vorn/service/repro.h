// The reproducibility mode (VORN_REPRO): a fixed branch pins the library to the code of one
// instruction set, so that different processors give the same bits.
#pragma once

using vorn_repro_branch = int;

namespace vorn {

namespace branch {
constexpr vorn_repro_branch OFF = 1, AUTO = 2, COMPATIBLE = 3, SSE2 = 4, SSE3 = 5, SSSE3 = 6,
                            SSE4_1 = 7, SSE4_2 = 8, AVX = 9, AVX2 = 10, AVX512_ZEP = 11,
                            AVX512 = 12, AVX512_ZEP_E1 = 13, AVX512_E1 = 14;
// A flag beside the number.
constexpr int STRICT = 0x10000;
// The selectors of vorn_serv_repro_get.
constexpr int NUMBER = 1, WHOLE_WORD = -1;
// What the routines below give in place of a branch or of 0.
constexpr int INVALID = -2, UNRUNNABLE = -3, NONE = -4, TOO_LATE = -8;
} // namespace branch

// Short for vorn_serv_repro_get.
vorn_repro_branch repro_branch();
bool repro_is_strict();
// Neither OFF nor AUTO.
bool repro_is_fixed();

// Null for a branch without one.
const char* branch_name(int branch);
// The raw type whose code a fixed branch runs, or branch::NONE.
int branch_target(int branch);

} // namespace vorn

// The first call reads the variable; a name that is unknown, or can't run here, counts as AUTO.
int vorn_serv_repro_get(int selector);
// For a caller that holds the CPU lock.
int vorn_serv_repro_get_nolock(int selector);
// Takes the place of the variable, as long as the code path isn't fixed.
int vorn_serv_repro_set(int word);
// The widest branch that processor and cap can run.
vorn_repro_branch vorn_serv_repro_native_branch();
