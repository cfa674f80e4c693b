#include "loops/integers.h"

void vorn::peak::byte_dots_512_loop(i64 turns) {
    product_step_loop<ByteDots<Zmm>>(turns);
}

void vorn::peak::word_dots_512_loop(i64 turns) {
    product_step_loop<WordDots<Zmm>>(turns);
}
