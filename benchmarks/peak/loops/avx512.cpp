#include "loops/doubles.h"

void vorn::peak::fma_512_loop(i64 turns) {
    multiply_add_loop<Avx512>(turns);
}
