// For the sources of this folder, one for each code path. Each macro defines one named routine; it
// spares the path the routine's parameters.
#pragma once

#include "level3/int/buffers.h"
#include "level3/int/compute.h"
#include "level3/int/copy.h"
#include "level3/int/framework.h"
#include "level3/int/gemv.h"
#include "level3/int/kernel_call.h"

#define VORN_COPY(name, Types, source, ...)                                                        \
    void name(const Matrix& block, Matrix& panel, const float* scale, const i64* diagonal,         \
              const void* other_offset) {                                                          \
        copy_block<Types, Source::source, __VA_ARGS__>(block, panel, scale, diagonal,              \
                                                       other_offset);                              \
    }

// Takes an instance of `kernel_call` or `tile_kernel_call`.
#define VORN_INT_KERNEL_CALL(name, ...)                                                            \
    void name(const float* alpha, const Matrix& a, const Matrix& b, const float* beta,             \
              const Matrix& c, const void* co, const std::int32_t* offset_kind) {                  \
        __VA_ARGS__(alpha, a, b, beta, c, co, offset_kind);                                        \
    }

#define VORN_UPDATE_C(name)                                                                        \
    void name(const Matrix& c, const float* scale, std::int32_t offset_kind) {                     \
        update_c(c, scale, offset_kind);                                                           \
    }

#define VORN_FALLBACK(name, Types, rounding)                                                       \
    void name(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c) {           \
        unpacked_product<Types, rounding>(params, a, b, c);                                        \
    }

// Takes `compute` or `compute_packed_a`.
#define VORN_DRIVER(name, driver, path)                                                            \
    std::int32_t name(const Params& params, const Matrix& a, const Matrix& b, const Matrix& c,     \
                      const Work* work, const IntDesc& desc) {                                     \
        return driver(path, params, a, b, c, work, desc);                                          \
    }

// `form` may look at `blocking`.
#define VORN_INIT_KERNEL_DESC(name, drivers, form)                                                 \
    void name(const Params& params, const Matrix& a, const Matrix& b, const Matrix&,               \
              const Blocking& blocking, IntDesc& desc) {                                           \
        bind_descriptor(drivers, form, params, a, b, blocking, desc);                              \
    }

#define VORN_XGEMM(name, Types, init_blocking, init_kernel_desc)                                   \
    void name(VORN_PRODUCT_PARAMETERS(Types), int, int, int) {                                     \
        serial_product(init_blocking, init_kernel_desc,                                            \
                       describe(VORN_PRODUCT(Types), Params::serial));                             \
    }

#define VORN_XGEMV(name, path)                                                                     \
    void name(const char*, const char*, const i64* m, const i64* n, const float* alpha,            \
              const void* a, const i64* lda, const std::int8_t*, const void* x, const i64*,        \
              const std::int8_t*, const float* beta, std::int32_t* y, const i64* incy,             \
              const std::int32_t*, i64 shape) {                                                    \
        gemv(path, *m, *n, *alpha, a, *lda, x, *beta, y, *incy, shape);                            \
    }

#define VORN_EMPTY_XGEMV(name)                                                                     \
    void name(const char*, const char*, const i64*, const i64*, const float*, const void*,         \
              const i64*, const std::int8_t*, const void*, const i64*, const std::int8_t*,         \
              const float*, std::int32_t*, const i64*, const std::int32_t*, i64) {}
