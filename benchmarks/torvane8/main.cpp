#include "../torvane.h"

namespace {

struct Bytes {
    using A = std::int8_t;
    using B = std::uint8_t;
    using Offset = std::int8_t;
    static constexpr auto entry = GEMM_S8U8S32;
    static constexpr int MEMORY_FACTOR = 1;

    // A is all 10, B all 20, C all 30.
    static int fill(torvane::Array array, std::int64_t) { return 10 * int(array); }
};

} // namespace

int main(int argc, char** argv) {
    return torvane::run<Bytes>(argc, argv);
}
