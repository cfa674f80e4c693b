#include "loops/integers.h"

void vorn::peak::byte_pairs_512_loop(i64 turns) {
    product_step_loop<BytePairs<Zmm>>(turns);
}

void vorn::peak::word_pairs_512_loop(i64 turns) {
    product_step_loop<WordPairs<Zmm>>(turns);
}
