#include "kernels/int/kernels.h"
#include "kernels/round.h"
#include "models/int.h"
#include "panels.h"
#include "plain_dot.h"
#include "support/process.h"

#include <optional>
#include <variant>

namespace vorn::test {
namespace {

using enum PanelFormat::Kind;
using Cells = std::vector<std::int32_t>;

struct Form {
    const char* name;
    std::variant<KernelSet<ByteKernel>, KernelSet<WordKernel>> kernels;
    PanelFormat a, b;
    Features needs = 0;
    bool clamps = false;

    bool has_bytes() const { return kernels.index() == 0; }
    friend void PrintTo(const Form& form, std::ostream* out) { *out << form.name; }
};

constexpr Features ZMM = setup::HAS_AVX512, ZMM_DOTS = ZMM | feature::AVX512_VNNI,
                   YMM = setup::HAS_AVX2, YMM_DOTS = YMM | feature::AVX_VNNI;

KernelSet<ByteKernel> without_vectors(ByteKernel* b0, ByteKernel* b1) {
    return {b0, nullptr, nullptr, nullptr, b1};
}

const Form FOUR_PAIRS_MODEL{"model_4vnniw", model_4vnniw_16x28, {words_a}, {words_b}};
const Form TILE_MODEL{
    "model_amx", without_vectors(model_amx_32x32_b0, model_amx_32x32_b1), {tiles_a}, {tiles_b}};

const Form FORMS[] = {
    {"vnni_8", kernels_8_vnni_48x8, {dense, 48}, {dense, 8}, ZMM_DOTS},
    {"vnni_16", kernels_16_vnni_48x8, {dense, 48}, {dense, 8}, ZMM_DOTS},
    {"bw_8", kernels_8_bw_48x8, {dense, 48}, {dense, 8}, ZMM, true},
    {"bw_16", kernels_16_bw_48x8, {dense, 48}, {dense, 8}, ZMM},
    {"avxvnni_8", kernels_8_avxvnni_24x4, {dense, 24}, {dense, 4}, YMM_DOTS},
    {"avxvnni_16", kernels_16_avxvnni_24x4, {dense, 24}, {dense, 4}, YMM_DOTS},
    {"avx2_8", kernels_8_avx2_16x4, {dense, 16}, {dense, 4}, YMM, true},
    {"avx2_16", kernels_16_avx2_16x4, {dense, 16}, {dense, 4}, YMM},
    {"avx_8", kernels_8_avx_16x2, {dense, 16}, {dense, 2}, feature::AVX, true},
    {"avx_16", kernels_16_avx_16x2, {dense, 16}, {dense, 2}, feature::AVX},
    {"sse_8", kernels_8_sse_16x2, {dense, 16}, {dense, 2}, feature::SSSE3, true},
    {"sse_16", kernels_16_sse_16x2, {dense, 16}, {dense, 2}, feature::SSSE3},
    {"4vnniw",
     kernels_4vnniw_16x28,
     {words_a},
     {words_b},
     feature::AVX512F | feature::AVX512_4VNNIW},
    {"amx",
     without_vectors(vorn_blas_avx512_gemm_s8u8s32_kernel_amx_32x32_b0,
                     vorn_blas_avx512_gemm_s8u8s32_kernel_amx_32x32_b1),
     {tiles_a},
     {tiles_b},
     feature::AMX_TILE | feature::AMX_INT8},
    FOUR_PAIRS_MODEL,
    TILE_MODEL,
};

// The operands of a form's kernels. Each array that a kernel sees ends at a protected page.
class Operands {
public:
    Operands(const Form& form, const LinesOfValues& a, const LinesOfValues& b)
        : m(a.extent), n(b.extent), form_(form),
          k_(form.a.kind == words_a ? ceil_div(a.k, 2) : a.k), a_(panel(form.a, a)),
          b_(panel(form.b, b)) {}

    // C after the kernel with this index has run; nothing if the form has none.
    std::optional<Cells> run(int index) const {
        return std::visit([&](const auto& set) { return run(set.members[index], index); },
                          form_.kernels);
    }

    const i64 m, n, ldc = m + 3;
    Cells c = random_cells((n - 1) * ldc + m), row = random_cells(m), col = random_cells(n);

private:
    // Their sums with an 8-bit product stay in 32 bits, where the forms agree.
    static Cells random_cells(i64 count) {
        Cells cells(count);
        std::ranges::generate(cells, [] { return random_value<std::int32_t>() / 4; });
        return cells;
    }

    Guarded<char> panel(PanelFormat format, const LinesOfValues& lines) const {
        const int size = form_.has_bytes() ? 1 : 2;
        const std::vector<int> cells = plain_panel(format, size, lines);
        Guarded<char> bytes(cells.size() * size);
        for (std::size_t i = 0; i < bytes.size(); ++i)
            bytes[i] = char(cells[i / size] >> 8 * (i % size));
        return bytes;
    }

    template <class A, class B>
    std::optional<Cells> run(vorn_int_kernel_args<A, B>* kernel, int index) const {
        if (!kernel)
            return {};
        // A vector that the kernel doesn't take points at the protected page.
        const auto result = guarded_copy<std::int32_t>(c),
                   rows = guarded_copy<std::int32_t>(index & takes_row ? row : Cells()),
                   cols = guarded_copy<std::int32_t>(index & takes_col ? col : Cells());
        kernel(&m, &n, &k_, nullptr, reinterpret_cast<const A*>(a_.data()),
               reinterpret_cast<const B*>(b_.data()), result.data(), ldc, rows.data(), cols.data());
        return Cells(result.begin(), result.end());
    }

    const Form& form_;
    i64 k_;
    Guarded<char> a_, b_;
};

class IntKernel : public testing::TestWithParam<Form> {
protected:
    void SetUp() override {
        if (!processor().has(form.needs) ||
            (form.needs & feature::AMX_TILE && !processor().request_tiles()))
            GTEST_SKIP() << "The processor lacks these instructions.";
    }

    // Bytes wherever the form is used for them. The other forms wrap on these words.
    void check(i64 m, i64 n, i64 k) const {
        SCOPED_TRACE(testing::Message() << m << " x " << n << " x " << k);
        const auto a =
            serves_bytes ? random_lines<std::int8_t>(m, k) : random_lines<std::int16_t>(m, k);
        const auto b =
            serves_bytes ? random_lines<std::uint8_t>(n, k) : random_lines<std::int16_t>(n, k);
        Cells products(m * n);
        for (i64 j = 0; j < n; ++j)
            for (i64 i = 0; i < m; ++i)
                products[i + j * m] = plain_dot(a.values.data() + i * k, b.values.data() + j * k, k,
                                                form.clamps ? k : 0);

        const Operands x(form, a, b);
        const bool writes = k > 0 || form.a.kind == dense;
        for (int index = 0; index < 8; ++index) {
            const auto actual = x.run(index);
            Cells expected = x.c;
            for (i64 j = 0; j < n && writes; ++j)
                for (i64 i = 0; i < m; ++i) {
                    std::int32_t& cell = expected[i + j * x.ldc];
                    cell =
                        wrapping_add(products[i + j * m], (index & adds_to_c ? cell : 0) +
                                                              (index & takes_row ? x.row[i] : 0) +
                                                              (index & takes_col ? x.col[j] : 0));
                }
            ASSERT_EQ(actual.value_or(expected), expected) << "kernel " << index;
        }
    }

    const Form& form = GetParam();
    const bool serves_bytes = form.has_bytes() || form.a.kind == words_a;
};

TEST_P(IntKernel, EqualsThePlainLoop) {
    for (const i64 m : {1, 3, 16, 23, 31, 47, 49, 111})
        for (const i64 n : {1, 7, 8, 15, 45})
            for (const i64 k : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 35, 600})
                ASSERT_NO_FATAL_FAILURE(check(m, n, k));
}

TEST_P(IntKernel, ClampsOnlyBytePairsWithoutDotProducts) {
    const Operands x(form, {1, 2, {127, 127}}, {1, 2, {255, 255}});
    EXPECT_EQ(x.run(0), Cells{form.clamps ? 32767 : 64770});
}

INSTANTIATE_TEST_SUITE_P(All, IntKernel, testing::ValuesIn(FORMS),
                         testing::PrintToStringParamName());

TEST(FourPairsKernel, SaturatesItsProductsAndWrapsTheRest) {
    const struct {
        const char* what;
        std::vector<int> a, b;
        std::int32_t col, c, expected;
    } cases[] = {
        {"a pair", {-32768, -32768}, {-32768, -32768}, 0, 0, INT32_MAX},
        {"the vector comes before the last step", {1}, {1}, INT32_MAX, 0, INT32_MAX},
        {"and after the others",
         {1, 0, 0, 0, 0, 0, 0, 0, 0},
         {1, 0, 0, 0, 0, 0, 0, 0, 0},
         INT32_MAX,
         0,
         INT32_MIN},
        {"pair by pair", {5, 0, -1}, {1, 0, 1}, INT32_MAX, 0, INT32_MAX - 1},
        {"C comes last", {1}, {1}, INT32_MAX, 1, INT32_MIN},
    };
    for (const auto& c : cases) {
        Operands x(FOUR_PAIRS_MODEL, {1, std::ssize(c.a), c.a}, {1, std::ssize(c.b), c.b});
        x.col = {c.col}, x.c = {c.c};
        EXPECT_EQ(x.run(adds_to_c | takes_col), Cells{c.expected}) << c.what;
    }
}

TEST(TileKernel, ConfiguresForEachNewShapeAndReleases) {
    for (const auto [m, n, loads] : {std::array{33, 1, 2}, {64, 64, 1}, {100, 100, 8}}) {
        const int before = tile_configurations_loaded();
        Operands(TILE_MODEL, random_lines<std::int8_t>(m, 5), random_lines<std::uint8_t>(n, 5))
            .run(0);
        EXPECT_EQ(tile_configurations_loaded() - before, loads) << m << " x " << n;
        EXPECT_TRUE(tiles_are_released());
    }
}

} // namespace
} // namespace vorn::test
