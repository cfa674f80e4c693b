// The records of an integer product,
//
//     C := alpha * (op(A) + ao) * (op(B) + bo) + beta * C + co
//
// for both widths of A and B. All are plain values on the stack of one call.
#pragma once

#include "level3/records.h"
#include "service/threads.h"

#include <atomic>
#include <cstdint>

struct vorn_gemm_params {
    // How co applies. `no_offset` also marks the k blocks that must not add it a second time.
    enum OffsetKind : std::int32_t { fixed = 0, per_column = 1, per_row = 2, no_offset = 3 };
    enum Operation : std::int32_t { threaded = 0, serial = 11 };

    const char *transa = nullptr, *transb = nullptr, *offsetc = nullptr;
    float alpha = 0, beta = 0;
    std::int32_t mode1 = 2, mode2 = 2, mode3 = 2;
    std::int32_t transa_code = 0, transb_code = 0, offsetc_code = no_offset;
    std::int32_t op = threaded;
    const void *ao = nullptr, *bo = nullptr;
    const std::int32_t* co = nullptr; // of the whole product: a block's own is in its descriptor

    // Whether the kernels can write straight into C.
    bool is_unscaled() const { return alpha == 1 && (beta == 0 || beta == 1); }
};

// The packed panels of one product, their block sizes and the memory under them. A path's
// `init_copy` fills it; sizes and mode may be changed until `alloc` is called.
struct vorn_gemm_s8u8s32_work {
    enum Mode : std::int32_t { a_only = 1, b_only = 2, both = 3, b_copies = 4, a_copies = 5 };

    void* buffer = nullptr; // null until `alloc` has succeeded, and after `release`
    void* shared = nullptr; // only in buffer scheme 2
    vorn_l3_matrix_desc a_panel, b_panel;
    std::int32_t buffer_mode = 0;
    vorn::i64 mb = 0, nb = 0, kb = 0;
    vorn::i64 a_pad = 0, big_align = 0, b_pad = 0, small_align = 0;
    vorn::i64 copies = 0;
    std::int32_t (*alloc)(vorn_gemm_s8u8s32_work&) = nullptr; // 1 for a mode that it doesn't know
    vorn::i64 (*size_query)(const vorn_gemm_s8u8s32_work&) = nullptr;
    std::int32_t (*place)(void* memory, vorn_gemm_s8u8s32_work&) = nullptr;
    void (*release)(vorn_gemm_s8u8s32_work&) = nullptr;
};

struct vorn_gemm_barrier;
struct vorn_gemm_lookahead_sched;

// How a product is shared among threads. Each thread plans on a copy of its own, and all come to
// the same result.
struct vorn_gemm_thread_plan {
    enum PartitionMode : std::int32_t {
        by_rows = 0,
        by_columns = 1,
        grid_down = 2,   // threads are numbered down the grid's columns
        grid_across = 3, // along its rows
        split_k = 5,
        by_tasks = 7,
    };
    enum WorkMode : std::int32_t { own_panels = 0, shared_a = 1, look_ahead = 2, grid_teams = 4 };
    enum PartitionKind : std::int32_t { even = 0, register_blocks = 2 };

    // Threads that share one panel and one barrier.
    struct Team {
        std::int32_t number = 0; // of this thread; it stays idle unless that is below `size`
        std::int32_t size = 0;
        std::int32_t packers = 0;
        std::int32_t slot = 0; // -1 for none
        vorn_gemm_s8u8s32_work* work = nullptr;
        vorn_gemm_barrier* barrier = nullptr;
    };

    std::int32_t path = 0;
    std::int32_t max_threads = 0;
    Team team;        // all threads; with `grid_teams` those of one grid row
    Team column_team; // only with `grid_teams`
    std::int32_t group_size = 0;
    std::int32_t grid_rows = 0, grid_cols = 0, k_groups = 0;
    vorn::i64 tallest_share = 0; // the rows of grid row 0
    std::int32_t lookahead_depth = 1;
    std::int32_t fast_memory_flag = 0;
    vorn::i64 lookahead_rows = 0;
    std::int32_t partition_mode = by_rows;
    std::int32_t work_mode = own_panels;
    std::int32_t partition_kind = even;
    std::int32_t wide16_flag = 0; // the 4VNNIW kernels are in use
    std::int32_t slot_count = 3;
    bool dynamic = true; // vorn_serv_get_dynamic(), which another thread may change meanwhile
    // These two are shared by all threads, and live in the frame of `gemm_omp_driver_v2`.
    vorn_gemm_lookahead_sched* scheduler = nullptr;
    std::atomic<bool>* failed = nullptr; // some thread got no buffer
};

namespace vorn {

using Params = vorn_gemm_params;
using Work = vorn_gemm_s8u8s32_work;
using Plan = vorn_gemm_thread_plan;

// The two widths. Templates call such a trait `Types`.
struct S8U8 {
    using A = std::int8_t;
    using B = std::uint8_t;
    using Offset = std::int8_t;
    static constexpr const char* name = "GEMM_S8U8S32";
};
struct S16S16 {
    using A = std::int16_t;
    using B = std::int16_t;
    using Offset = std::int16_t;
    static constexpr const char* name = "GEMM_S16S16S32";
};

struct IntFamily;
using IntDesc = vorn_l3_desc<IntFamily>;

// What the slots of a descriptor are for in an integer product.
struct IntFamily {
    // Packs a block and sets the panel's rows (the depth) and columns. It also makes the panel's
    // sums if the other operand's offset isn't 0. Scale and diagonal have no effect.
    using Copy = void(const Matrix& block, Matrix& panel, const float* scale, const i64* diagonal,
                      const void* other_offset);
    using Slot1 = Copy; // of A
    using Slot2 = Copy; // of B

    // C := scale * C + co, the product in single precision.
    using Slot3 = void(const Matrix& c, const float* scale, std::int32_t offset_kind);

    // C := the product of the panels with their offsets + co, added to the old C unless beta is 0.
    // It reads neither alpha nor `co`: the offsets are those of C's descriptor.
    using Kernel = void(const float* alpha, const Matrix& a_panel, const Matrix& b_panel,
                        const float* beta, const Matrix& c, const void* co,
                        const std::int32_t* offset_kind);

    // `work` may be null, unless A is packed already. The result is 0.
    using Driver = std::int32_t(const Params& params, const Matrix& a, const Matrix& b,
                                const Matrix& c, const Work* work, const IntDesc& desc);
    using Fallback = void(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c);

    using Aux1 = void();
    using Aux2 = void();
    using Aux3 = void();
    using Aux4 = void();
};

// F 0, R 1, C 2 in either case; any other letter -1; no letter 3.
std::int32_t offset_code(const char* letter);

// The routine that finds an element's offset for such a code; null if there is none.
Matrix::Address* offset_routine(std::int32_t code);

// A product as the drivers take it.
struct Operands {
    Params params;
    Matrix a, b, c;
};

// The arguments of a product, in the order of the public entries.
template <class Types>
struct Product {
    const char *transa, *transb, *offsetc;
    i64 m, n, k;
    float alpha;
    const typename Types::A* a;
    i64 lda;
    const typename Types::Offset* ao;
    const typename Types::B* b;
    i64 ldb;
    const typename Types::Offset* bo;
    float beta;
    std::int32_t* c;
    i64 ldc;
    const std::int32_t* co;
};

// For S8U8 and S16S16.
template <class Types>
Operands describe(const Product<Types>& product, Params::Operation op);

// The plan from which every thread starts.
inline Plan initial_plan(int path, int max_threads, int threads) {
    return {.path = path,
            .max_threads = max_threads,
            .team = {.size = threads},
            .column_team = {},
            .dynamic = vorn_serv_get_dynamic() != 0};
}

} // namespace vorn

// Many routines take a product's 17 arguments by address. The second macro hands them on, the
// third makes a value of them.
#define VORN_PRODUCT_PARAMETERS(Types)                                                             \
    const char *transa, const char *transb, const char *offsetc, const vorn::i64 *m,               \
        const vorn::i64 *n, const vorn::i64 *k, const float *alpha, const typename Types::A *a,    \
        const vorn::i64 *lda, const typename Types::Offset *ao, const typename Types::B *b,        \
        const vorn::i64 *ldb, const typename Types::Offset *bo, const float *beta,                 \
        std::int32_t *c, const vorn::i64 *ldc, const std::int32_t *co
#define VORN_PRODUCT_ARGUMENTS                                                                     \
    transa, transb, offsetc, m, n, k, alpha, a, lda, ao, b, ldb, bo, beta, c, ldc, co
#define VORN_PRODUCT(Types)                                                                        \
    (vorn::Product<Types>{transa, transb, offsetc, *m, *n, *k, *alpha, a, *lda, ao, b, *ldb, bo,   \
                          *beta, c, *ldc, co})
