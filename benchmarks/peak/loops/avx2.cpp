#include "loops/doubles.h"
#include "loops/integers.h"

void vorn::peak::fma_256_loop(i64 turns) {
    multiply_add_loop<Avx2>(turns);
}

void vorn::peak::byte_pairs_256_loop(i64 turns) {
    product_step_loop<BytePairs<Ymm>>(turns);
}

void vorn::peak::word_pairs_256_loop(i64 turns) {
    product_step_loop<WordPairs<Ymm>>(turns);
}
