#include "loops/doubles.h"

void vorn::peak::mul_add_128_loop(i64 turns) {
    multiply_add_loop<Sse>(turns);
}
