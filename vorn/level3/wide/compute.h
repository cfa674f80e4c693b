// The packed product: blocks of A and B are copied into panels, and each pair of panels goes to the
// kernel. All arithmetic is behind the slots of the descriptor, so DSYMM runs through here too.
#pragma once

#include "kernels/dgemm/wide/routines.h"
#include "level3/wide/blocks.h"
#include "level3/wide/routines.h"

namespace vorn::wide {

// Under the caller's plan, or for null under that of `make_plan`.
void compute(Params& params, Matrix& a, const Matrix& b, const Matrix& c, const Plan* plan,
             MakePlan* make_plan, const Desc& desc);

// The plan is allocated, and its A panel holds all of alpha * op(A). Its B panel must hold all k
// steps too: a product deeper than the plan's k block goes to the fallback, as one without a buffer
// does.
void compute_prepacked(Params& params, const Matrix& a, const Matrix& b, const Matrix& c,
                       Plan& plan, const Desc& desc);

// The routines of the slots, over a path's kernels.

inline void scale_c(DgemmScale* scale, const Matrix& c, const double* beta) {
    scale(&c.rows, &c.cols, beta, data_of(c), &c.ld);
}

inline void copy_block(PanelCopy* copy, i64 depth, i64 lines, const Matrix& source, Matrix& panel,
                       const double* scalar) {
    panel.rows = depth;
    panel.cols = lines;
    copy(&panel.rows, &panel.cols, data_of(source), &source.ld, scalar, data_of(panel), &panel.ld);
}

inline void call_kernel(PackedKernel* kernel, const double* alpha, const Matrix& a_panel,
                        const Matrix& b_panel, const Matrix& c) {
    kernel(&c.rows, &c.cols, &a_panel.rows, alpha, data_of(a_panel), data_of(b_panel), data_of(c),
           c.ld);
}

} // namespace vorn::wide

#define VORN_BIND_COPY_A(name, copy)                                                               \
    void name(const Matrix& source, Matrix& panel, const double* scalar, const i64*) {             \
        copy_block(copy, source.cols, source.rows, source, panel, scalar);                         \
    }

#define VORN_BIND_COPY_B(name, copy)                                                               \
    void name(const Matrix& source, Matrix& panel, const double* scalar, const i64*) {             \
        copy_block(copy, source.rows, source.cols, source, panel, scalar);                         \
    }

#define VORN_WIDE_KERNEL_CALL(name, b0, b1)                                                        \
    void name(const double* alpha, const Matrix& a_panel, const Matrix& b_panel,                   \
              const double* beta, const Matrix& c, const i64*) {                                   \
        call_kernel(*beta == 0 ? b0 : b1, alpha, a_panel, b_panel, c);                             \
    }
