#include "../torvane.h"

namespace {

struct Words {
    using A = std::int16_t;
    using B = std::int16_t;
    using Offset = std::int16_t;
    static constexpr auto entry = GEMM_S16S16S32;
    static constexpr int MEMORY_FACTOR = 2;

    // A holds the index, B twice and C three times that, each cut to the element's width.
    static std::int64_t fill(torvane::Array array, std::int64_t index) {
        return index * int(array);
    }
};

} // namespace

int main(int argc, char** argv) {
    return torvane::run<Words>(argc, argv);
}
