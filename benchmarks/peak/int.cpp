// The integer products with every form of kernel: on one core through the code path's own routine,
// then on all cores through the public entries.
#include "level3/int/paths.h"
#include "multiply_add.h"
#include "service/threads.h"

#include <vorn/vorn.h>

namespace vorn::peak {
namespace {

// What the health checker asks of torvane8 and torvane16. As there, the columns are padded.
constexpr int M = 8192, N = 8192, K = 1120, PAD = 16;
constexpr int ALL_CORES_AIM = 60;

template <class Types>
struct Width {
    Xgemm<Types>* xgemm;
    StepLoop* loop;
};

struct Form {
    const char *path, *name;
    int cap;
    int vector_bytes, aim;
    Width<S8U8> bytes;
    Width<S16S16> words;
};

constexpr Form FORMS[] = {
    {"7",
     "vnni_48x8",
     VORN_ENABLE_AVX512_E1,
     64,
     85,
     {vorn_blas_avx512_xgemm_s8u8s32, byte_dots_512_loop},
     {vorn_blas_avx512_xgemm_s16s16s32, word_dots_512_loop}},
    {"7",
     "bw_48x8",
     VORN_ENABLE_AVX512,
     64,
     70,
     {vorn_blas_avx512_xgemm_s8u8s32, byte_pairs_512_loop},
     {vorn_blas_avx512_xgemm_s16s16s32, word_pairs_512_loop}},
    {"5",
     "avxvnni_24x4",
     VORN_ENABLE_AVX2_E1,
     32,
     85,
     {vorn_blas_avx2_xgemm_s8u8s32, byte_dots_256_loop},
     {vorn_blas_avx2_xgemm_s16s16s32, word_dots_256_loop}},
    {"5",
     "avx2_16x4",
     VORN_ENABLE_AVX2,
     32,
     70,
     {vorn_blas_avx2_xgemm_s8u8s32, byte_pairs_256_loop},
     {vorn_blas_avx2_xgemm_s16s16s32, word_pairs_256_loop}},
    {"4",
     "avx_16x2",
     VORN_ENABLE_AVX,
     16,
     70,
     {vorn_blas_avx_xgemm_s8u8s32, byte_pairs_128_vex_loop},
     {vorn_blas_avx_xgemm_s16s16s32, word_pairs_128_vex_loop}},
    {"3",
     "sse_16x2",
     VORN_ENABLE_SSE4_2,
     16,
     70,
     {vorn_blas_sse42_xgemm_s8u8s32, byte_pairs_128_loop},
     {vorn_blas_sse42_xgemm_s16s16s32, word_pairs_128_loop}},
};

template <class Types>
void products(const Form& form, Width<Types> width, const std::string& types, auto* entry) {
    Array<typename Types::A> a((M + PAD) * K, 3);
    Array<typename Types::B> b((K + PAD) * N, 5);
    Array<std::int32_t> c((M + PAD) * N, 0);
    // The two routines differ in the type of their counts, and in what follows `co`.
    const auto call = [&]<class Count>(auto* routine, Count, auto... more) {
        const Count m = M, n = N, k = K, lda = M + PAD, ldb = K + PAD, ldc = M + PAD;
        const float alpha = 1, beta = 1;
        const typename Types::Offset offset = 0;
        const std::int32_t co = 0;
        routine("N", "N", "F", &m, &n, &k, &alpha, a.data(), &lda, &offset, b.data(), &ldb, &offset,
                &beta, c.data(), &ldc, &co, more...);
    };
    const double operations = 2.0 * M * N * K;
    const double of_loop =
        2.0 * form.vector_bytes / sizeof(typename Types::A) * LOOP_SUMS * LOOP_TURNS;

    measure({form.path,
             "xgemm_" + types + " " + form.name,
             shape(M, N, K),
             {operations, [&] { call(width.xgemm, i64(), 1, 1, 1); }},
             {of_loop, [&] { width.loop(LOOP_TURNS); }},
             form.aim});

    // The limit's runs are longer here, so that starting the threads doesn't count.
    constexpr int longer = 10;
    const int threads = vorn_serv_get_max_threads();
    const auto on_all_cores = [&] {
#pragma omp parallel num_threads(threads)
        width.loop(longer * LOOP_TURNS);
    };
    measure({form.path,
             "gemm_" + types + " " + form.name + ", " + std::to_string(threads) + " threads",
             shape(M, N, K),
             {operations, [&] { call(entry, int()); }},
             {of_loop * longer * threads, on_all_cores},
             ALL_CORES_AIM});
}

const Area area("int", [] {
    for (const Form& form : FORMS)
        in_own_process([&] {
            if (!vorn_enable_instructions(form.cap))
                return;
            products(form, form.bytes, "s8u8s32", GEMM_S8U8S32);
            products(form, form.words, "s16s16s32", GEMM_S16S16S32);
        });
});

} // namespace
} // namespace vorn::peak
