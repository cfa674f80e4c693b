// The inner steps of a packed product, for all of C or for one of its triangles. The caller chooses
// the blocks of A and their order.
#pragma once

#include "level3/wide/blocks.h"
#include "level3/wide/records.h"

namespace vorn::wide {

struct Product {
    double alpha, beta; // beta is 0 or 1
    const Matrix &a, &b, &c;
    const Plan& plan; // with its buffer
    const Desc& desc;
    const i64* diagonal = nullptr; // the offset of C, if only a triangle is wanted

    // One block of A against all of B. Unless it is packed whole, each of its strips is packed when
    // it is first needed, and multiplied while it is still in the cache.
    void run_block(Range rows, Range steps, bool packs_whole = false) const;

    // The A panel holds all of alpha * A, and the B panel has room for all steps.
    void run_prepacked() const;

private:
    Matrix pack_a(Range rows, Range steps, i64 first_line) const;
    Matrix pack_b(Range steps, Range cols) const;
    void multiply(const Matrix& a_panel, const Matrix& b_panel, Range rows, Range cols,
                  Range steps) const;
};

} // namespace vorn::wide
