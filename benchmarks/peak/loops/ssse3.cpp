#include "loops/integers.h"

void vorn::peak::byte_pairs_128_loop(i64 turns) {
    product_step_loop<BytePairs<Xmm>>(turns);
}

void vorn::peak::word_pairs_128_loop(i64 turns) {
    product_step_loop<WordPairs<Xmm>>(turns);
}
