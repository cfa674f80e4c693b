#include "loops/doubles.h"
#include "loops/integers.h"

void vorn::peak::mul_add_256_loop(i64 turns) {
    multiply_add_loop<Avx>(turns);
}

void vorn::peak::read_256_loop(const double* x, i64 count) {
    read_loop<Avx>(x, count);
}

void vorn::peak::byte_pairs_128_vex_loop(i64 turns) {
    product_step_loop<BytePairs<Xmm>>(turns);
}

void vorn::peak::word_pairs_128_vex_loop(i64 turns) {
    product_step_loop<WordPairs<Xmm>>(turns);
}
