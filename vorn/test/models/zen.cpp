#include "models/zen.h"

#include "kernels/dgemm/narrow/zen.h"

namespace vorn::test {
namespace {

struct Fma4Model : Avx {
    static V fma(V x, V y, V z) {
        for (int lane = 0; lane < W; ++lane)
            z[lane] = Scalar::fma(x[lane], y[lane], z[lane]);
        return z;
    }
};

} // namespace

void model_kernel_zen_fma4(const narrow::ZenBlock* block) {
    zen_kernel<Fma4Model>(*block);
}

} // namespace vorn::test
