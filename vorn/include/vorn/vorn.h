/* The public entries of the math library, for C and C++. Any thread may call them. A name that
 * ends with an underscore takes by reference what its twin takes by value.
 *
 * A child that is forked after a threaded product must not call the library: it might wait for ever
 * for threads that stay with the parent. */
#pragma once

#include <stddef.h>
#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

/* C := alpha * (op(A) + ao) * (op(B) + bo) + beta * C + co, on all threads that the library may
 * use.
 *
 * op(A) is m x k, op(B) is k x n; all are stored by columns, which lie lda, ldb and ldc elements
 * apart. transa and transb are N (as stored) or T (transposed). offsetc is F (co is one value), C
 * (one for each row) or R (one for each column). The letters may be lower case. A wrong argument
 * goes to the error handler and leaves C as it is.
 *
 * A result that alpha or beta make fractional is rounded half away from zero, by code path before
 * or after co is added. When alpha or k is 0, beta * C is computed in single precision, unless beta
 * is 0 or 1 or the processor lacks SSE4.2. What leaves the range of 32 bits wraps or saturates, by
 * code path and scalars.
 *
 * Without byte dot products (VNNI), a processor with SSE4.2 or later clamps each sum of two
 * neighbouring 8-bit products to 16 bits: 127 * 255 + 127 * 255 gives 32767. That can't happen
 * while B stays at or below 128, or A within -64 to 64. So does a product with a single row or
 * column under VORN_ENABLE_INSTRUCTIONS=AVX2_E1.
 *
 * A tall product with ao or bo takes up to 400 KB of each thread's stack, every other 60 KB. Where
 * alpha isn't 1, or beta neither 0 nor 1, each column of C takes 10 KB of memory or more meanwhile:
 * cut a C of very many columns. */
void GEMM_S8U8S32(const char* transa, const char* transb, const char* offsetc, const int* m,
                  const int* n, const int* k, const float* alpha, const int8_t* a, const int* lda,
                  const int8_t* ao, const uint8_t* b, const int* ldb, const int8_t* bo,
                  const float* beta, int32_t* c, const int* ldc, const int32_t* co);
void GEMM_S16S16S32(const char* transa, const char* transb, const char* offsetc, const int* m,
                    const int* n, const int* k, const float* alpha, const int16_t* a,
                    const int* lda, const int16_t* ao, const int16_t* b, const int* ldb,
                    const int16_t* bo, const float* beta, int32_t* c, const int* ldc,
                    const int32_t* co);

/* count * size bytes of zeros, or null. An alignment that isn't a power of two of at least 64
 * counts as 64. The block goes back through vorn_free, which also takes null. */
void* vorn_calloc(size_t count, size_t size, int alignment);
void* vorn_calloc_(const size_t* count, const size_t* size, const int* alignment);
void vorn_free(void* block);
void vorn_free_(void* const* block);

/* Seconds since some fixed moment. The first call takes up to a second. */
double vorn_second(void);

enum {
    VORN_ENABLE_SSE4_2,
    VORN_ENABLE_AVX,
    VORN_ENABLE_AVX2,
    VORN_ENABLE_AVX512_ZEP,
    VORN_ENABLE_AVX512,
    VORN_ENABLE_AVX512_ZEP_E1,
    VORN_ENABLE_AVX512_E1, /* with byte dot products */
    VORN_ENABLE_AVX512_E2,
    VORN_ENABLE_AVX512_E3,
    VORN_ENABLE_AVX512_E4, /* with tiles */
    VORN_ENABLE_AVX2_E1    /* with byte dot products */
};

/* Names the widest instructions that the library may use; call it before the first product. Gives
 * 1, or 0 if the processor lacks them. Either way VORN_ENABLE_INSTRUCTIONS no longer counts. */
int vorn_enable_instructions(int cap);
int vorn_enable_instructions_(const int* cap);

/* Points to 1 while every call prints a line (VORN_VERBOSE), else to 0. */
const int* vorn_verbose_mode(void);
/* Prints such a line; kind 1 stands for an interface with 32-bit integers. */
int vorn_verbose_print(int kind, const char* call, double seconds);

/* An error handler gets the routine's name, which has `length` characters and needs no terminator,
 * and as a rule the position of the first wrong argument. */
typedef void vorn_error_handler(const char* name, const int* code, int length);
void vorn_set_xerbla_if_unset(vorn_error_handler* handler);
/* Reports through the installed handler. */
void vorn_xerbla(const char* name, const int* code, int length);
/* Both print the library's own message, whatever handler is installed. */
void vorn_xerbla_builtin(const char* name, const int* code, int length);
void vorn_xerbla_direct(const char* name, const int* code, int length);

#ifdef __cplusplus
}
#endif
