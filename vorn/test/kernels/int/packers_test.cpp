#include "kernels/int/packers.h"
#include "panels.h"

#include <gtest/gtest.h>

#include <functional>
#include <numeric>

namespace vorn::test {
namespace {

using enum PanelFormat::Kind;

// What a packer's name promises.
struct Promise {
    explicit Promise(std::string_view name) {
        const auto has = [&](const char* word) { return name.find(word) != name.npos; };
        depth_is_contiguous = has("copyat") || has("copybn") || has("packat") || has("packbn");
        sums = has("sum");
    }
    bool depth_is_contiguous, sums;
};

template <class Source, class Cell>
void check(Promise promise, PanelFormat format, const auto& pack) {
    constexpr int OLD = 77, GAP = 2;
    for (const i64 extent : {0, 1, 3, 15, 17, 29, 45, 47, 51, 100})
        for (const i64 k : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 35, 64, 65, 150}) {
            SCOPED_TRACE(testing::Message() << extent << " lines of " << k);
            const LinesOfValues lines = random_lines<Source>(extent, k);
            const i64 ld = (promise.depth_is_contiguous ? k : extent) + GAP;
            const auto index = [&](i64 line, i64 p) {
                return promise.depth_is_contiguous ? p + line * ld : line + p * ld;
            };
            Guarded<Source> source(extent * k > 0 ? index(extent - 1, k - 1) + 1 : 0, OLD);
            std::vector<int> expected_sums(extent, promise.sums ? 0 : OLD);
            for (i64 line = 0; line < extent; ++line)
                for (i64 p = 0; p < k; ++p) {
                    source[index(line, p)] = Source(lines(line, p));
                    expected_sums[line] += promise.sums ? lines(line, p) : 0;
                }
            const std::vector<int> expected = plain_panel(format, sizeof(Cell), lines);
            Guarded<Cell> panel(expected.size(), OLD);
            Guarded<std::int32_t> sums(extent, OLD);

            pack(k, extent, source.data(), ld, panel.data(), sums.data());

            ASSERT_EQ(std::vector<int>(panel.begin(), panel.end()), expected);
            ASSERT_EQ(std::vector<int>(sums.begin(), sums.end()), expected_sums);
        }
}

struct Row {
    template <class T>
    Row(const char* name, Packer<T>* packer, PanelFormat format) : name(name) {
        run = [=] {
            check<T, T>(Promise(name), format,
                        [=](i64 k, i64 extent, const T* source, i64 ld, T* panel, int* sums) {
                            packer(&k, &extent, source, &ld, nullptr, panel, nullptr, nullptr,
                                   sums);
                        });
        };
    }
    template <class T>
    Row(const char* name, WordPacker<T>* packer, PanelFormat format) : name(name) {
        run = [=] {
            check<T, std::int16_t>(Promise(name), format,
                                   [=](i64 k, i64 extent, const T* source, i64 ld,
                                       std::int16_t* panel,
                                       int*) { packer(&k, &extent, source, &ld, panel); });
        };
    }
    friend void PrintTo(const Row& row, std::ostream* out) { *out << row.name; }

    const char* name;
    std::function<void()> run;
};

#define PACKER(name, ...) Row(#name, name, __VA_ARGS__)

const Row PACKERS[] = {
    PACKER(vorn_blas_avx512_gemm_s8u8s32_copyan, {dense, 48}),
    PACKER(vorn_blas_avx512_gemm_s8u8s32_copyan_rowsum, {dense, 48}),
    PACKER(vorn_blas_avx512_gemm_s8u8s32_copyat, {dense, 48}),
    PACKER(vorn_blas_avx512_gemm_s8u8s32_copyat_rowsum, {dense, 48}),
    PACKER(vorn_blas_avx2_gemm_s8u8s32_copyan_24, {dense, 24}),
    PACKER(vorn_blas_avx2_gemm_s8u8s32_copyan_rowsum_24, {dense, 24}),
    PACKER(vorn_blas_avx2_gemm_s8u8s32_copyat_24, {dense, 24}),
    PACKER(vorn_blas_avx2_gemm_s8u8s32_copyat_rowsum_24, {dense, 24}),
    PACKER(vorn_blas_avx2_gemm_s8u8s32_copyan_16, {dense, 16}),
    PACKER(vorn_blas_avx2_gemm_s8u8s32_copyan_rowsum_16, {dense, 16}),
    PACKER(vorn_blas_avx2_gemm_s8u8s32_copyat_16, {dense, 16}),
    PACKER(vorn_blas_avx2_gemm_s8u8s32_copyat_rowsum_16, {dense, 16}),
    PACKER(vorn_blas_avx512_gemm_s8u8s32_copybn, {dense, 8}),
    PACKER(vorn_blas_avx512_gemm_s8u8s32_copybn_colsum, {dense, 8}),
    PACKER(vorn_blas_avx512_gemm_s8u8s32_copybt, {dense, 8}),
    PACKER(vorn_blas_avx512_gemm_s8u8s32_copybt_colsum, {dense, 8}),
    PACKER(vorn_blas_avx2_gemm_s8u8s32_copybn, {dense, 4}),
    PACKER(vorn_blas_avx2_gemm_s8u8s32_copybn_colsum, {dense, 4}),
    PACKER(vorn_blas_avx2_gemm_s8u8s32_copybt, {dense, 4}),
    PACKER(vorn_blas_avx2_gemm_s8u8s32_copybt_colsum, {dense, 4}),
    PACKER(vorn_blas_avx_gemm_s8u8s32_copybn, {dense, 2}),
    PACKER(vorn_blas_avx_gemm_s8u8s32_copybn_colsum, {dense, 2}),
    PACKER(vorn_blas_avx_gemm_s8u8s32_copybt, {dense, 2}),
    PACKER(vorn_blas_avx_gemm_s8u8s32_copybt_colsum, {dense, 2}),
    PACKER(vorn_blas_avx512_gemm_s16s16s32_copyan, {dense, 48}),
    PACKER(vorn_blas_avx512_gemm_s16s16s32_copyan_rowsum, {dense, 48}),
    PACKER(vorn_blas_avx512_gemm_s16s16s32_copyat, {dense, 48}),
    PACKER(vorn_blas_avx512_gemm_s16s16s32_copyat_rowsum, {dense, 48}),
    PACKER(vorn_blas_avx2_gemm_s16s16s32_copyan_24, {dense, 24}),
    PACKER(vorn_blas_avx2_gemm_s16s16s32_copyan_rowsum_24, {dense, 24}),
    PACKER(vorn_blas_avx2_gemm_s16s16s32_copyat_24, {dense, 24}),
    PACKER(vorn_blas_avx2_gemm_s16s16s32_copyat_rowsum_24, {dense, 24}),
    PACKER(vorn_blas_avx2_gemm_s16s16s32_copyan_16, {dense, 16}),
    PACKER(vorn_blas_avx2_gemm_s16s16s32_copyan_rowsum_16, {dense, 16}),
    PACKER(vorn_blas_avx2_gemm_s16s16s32_copyat_16, {dense, 16}),
    PACKER(vorn_blas_avx2_gemm_s16s16s32_copyat_rowsum_16, {dense, 16}),
    PACKER(vorn_blas_avx_gemm_s16s16s32_copyan, {dense, 16}),
    PACKER(vorn_blas_avx_gemm_s16s16s32_copyan_rowsum, {dense, 16}),
    PACKER(vorn_blas_avx_gemm_s16s16s32_copyat, {dense, 16}),
    PACKER(vorn_blas_avx_gemm_s16s16s32_copyat_rowsum, {dense, 16}),
    PACKER(vorn_blas_avx512_gemm_s16s16s32_copybn, {dense, 8}),
    PACKER(vorn_blas_avx512_gemm_s16s16s32_copybn_colsum, {dense, 8}),
    PACKER(vorn_blas_avx512_gemm_s16s16s32_copybt, {dense, 8}),
    PACKER(vorn_blas_avx512_gemm_s16s16s32_copybt_colsum, {dense, 8}),
    PACKER(vorn_blas_avx2_gemm_s16s16s32_copybn, {dense, 4}),
    PACKER(vorn_blas_avx2_gemm_s16s16s32_copybn_colsum, {dense, 4}),
    PACKER(vorn_blas_avx2_gemm_s16s16s32_copybt, {dense, 4}),
    PACKER(vorn_blas_avx2_gemm_s16s16s32_copybt_colsum, {dense, 4}),
    PACKER(vorn_blas_avx_gemm_s16s16s32_copybn, {dense, 2}),
    PACKER(vorn_blas_avx_gemm_s16s16s32_copybn_colsum, {dense, 2}),
    PACKER(vorn_blas_avx_gemm_s16s16s32_copybt, {dense, 2}),
    PACKER(vorn_blas_avx_gemm_s16s16s32_copybt_colsum, {dense, 2}),
    PACKER(vorn_blas_avx512_gemm_s8u8s32_copyan_amx, {tiles_a}),
    PACKER(vorn_blas_avx512_gemm_s8u8s32_copyat_amx, {tiles_a}),
    PACKER(vorn_blas_avx512_gemm_s8u8s32_copybn_amx, {tiles_b}),
    PACKER(vorn_blas_avx512_gemm_s8u8s32_copybt_amx, {tiles_b}),
    PACKER(vorn_blas_avx512_zep_gemm_s8u8s32_copyan_4vnniw, {words_a}),
    PACKER(vorn_blas_avx512_zep_gemm_s8u8s32_copyat_4vnniw, {words_a}),
    PACKER(vorn_blas_avx512_zep_gemm_s8u8s32_copybn_4vnniw, {words_b}),
    PACKER(vorn_blas_avx512_zep_gemm_s8u8s32_copybt_4vnniw, {words_b}),
    PACKER(vorn_blas_avx512_zep_gemm_s16s16s32_packan, {words_a}),
    PACKER(vorn_blas_avx512_zep_gemm_s16s16s32_packat, {words_a}),
    PACKER(vorn_blas_avx512_zep_gemm_s16s16s32_packbn, {words_b}),
    PACKER(vorn_blas_avx512_zep_gemm_s16s16s32_packbt, {words_b}),
};

using IntPacker = testing::TestWithParam<Row>;

TEST_P(IntPacker, WritesItsPanelAndSums) {
    GetParam().run();
}

INSTANTIATE_TEST_SUITE_P(All, IntPacker, testing::ValuesIn(PACKERS),
                         testing::PrintToStringParamName());

// Places worked out by hand, so that the packers and their plain twin can't be wrong together.
TEST(IntPanels, HaveValuesAtKnownPlaces) {
    const struct {
        PanelFormat format;
        int cell_bytes;
        i64 extent, k, line, p, place;
    } cases[] = {
        {{dense, 48}, 1, 51, 7, 49, 5, 347},   {{dense, 48}, 1, 51, 7, 47, 6, 335},
        {{dense, 8}, 1, 11, 7, 9, 2, 62},      {{dense, 48}, 2, 48, 3, 1, 2, 97},
        {{tiles_a}, 1, 20, 70, 18, 66, 2314},  {{tiles_a}, 1, 50, 98, 48, 4, 5128},
        {{tiles_b}, 1, 40, 100, 35, 70, 4806}, {{words_a}, 2, 20, 11, 17, 3, 291},
        {{words_b}, 2, 30, 11, 5, 8, 264},     {{words_b}, 2, 30, 11, 29, 0, 464},
    };
    for (const auto& c : cases) {
        LinesOfValues lines{c.extent, c.k, std::vector<int>(c.extent * c.k)};
        lines.values[c.line * c.k + c.p] = 1;
        const auto panel = plain_panel(c.format, c.cell_bytes, lines);
        EXPECT_EQ(std::ranges::find(panel, 1) - panel.begin(), c.place);
    }
}

} // namespace
} // namespace vorn::test
