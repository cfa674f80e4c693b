#include "loops/doubles.h"

void vorn::peak::mul_add_128_loop(i64 turns) {
    multiply_add_loop<Sse>(turns);
}

void vorn::peak::read_128_loop(const double* x, i64 count) {
    read_loop<Sse>(x, count);
}
