#include "loops/doubles.h"

void vorn::peak::mul_add_256_loop(i64 turns) {
    multiply_add_loop<Avx>(turns);
}
