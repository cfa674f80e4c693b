#include "vorn/vorn.h"

#include "service/cpu.h"
#include "service/memory.h"
#include "service/timer.h"
#include "service/verbose.h"
#include "service/verbose_line.h"
#include "service/xerbla.h"

void* vorn_calloc(size_t count, size_t size, int alignment) {
    return vorn_serv_calloc(count, size, alignment);
}

void* vorn_calloc_(const size_t* count, const size_t* size, const int* alignment) {
    return vorn_serv_calloc(*count, *size, *alignment);
}

void vorn_free(void* block) {
    vorn_serv_free(block);
}

void vorn_free_(void* const* block) {
    vorn_serv_free(*block);
}

double vorn_second() {
    return vorn_serv_seconds();
}

int vorn_enable_instructions(int cap) {
    return vorn_serv_enable_instructions(cap);
}

int vorn_enable_instructions_(const int* cap) {
    return vorn_serv_enable_instructions(*cap);
}

const int* vorn_verbose_mode() {
    return vorn_serv_verbose_mode();
}

int vorn_verbose_print(int kind, const char* call, double seconds) {
    return vorn_serv_verbose_print(kind, call, seconds);
}

void vorn_set_xerbla_if_unset(vorn_error_handler* handler) {
    vorn_serv_set_xerbla_if_unset(handler);
}

void vorn_xerbla(const char* name, const int* code, int length) {
    vorn_serv_xerbla(name, code, length);
}

void vorn_xerbla_builtin(const char* name, const int* code, int length) {
    vorn_serv_xerbla_default(name, code, length);
}

void vorn_xerbla_direct(const char* name, const int* code, int length) {
    vorn_serv_xerbla_default(name, code, length);
}
