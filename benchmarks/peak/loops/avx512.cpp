#include "loops/doubles.h"

void vorn::peak::fma_512_loop(i64 turns) {
    multiply_add_loop<Avx512>(turns);
}

void vorn::peak::read_512_loop(const double* x, i64 count) {
    read_loop<Avx512>(x, count);
}
