#include "loops/doubles.h"

void vorn::peak::fma_256_loop(i64 turns) {
    multiply_add_loop<Avx2>(turns);
}
