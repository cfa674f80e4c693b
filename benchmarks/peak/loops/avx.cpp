#include "loops/doubles.h"

void vorn::peak::mul_add_256_loop(i64 turns) {
    multiply_add_loop<Avx>(turns);
}

void vorn::peak::read_256_loop(const double* x, i64 count) {
    read_loop<Avx>(x, count);
}
