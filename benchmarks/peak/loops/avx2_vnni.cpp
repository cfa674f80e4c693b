#include "loops/integers.h"

void vorn::peak::byte_dots_256_loop(i64 turns) {
    product_step_loop<ByteDots<Ymm>>(turns);
}

void vorn::peak::word_dots_256_loop(i64 turns) {
    product_step_loop<WordDots<Ymm>>(turns);
}
