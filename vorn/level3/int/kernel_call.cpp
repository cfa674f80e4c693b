#include "level3/int/kernel_call.h"

#include "kernels/round.h"
#include "level3/int/blocks.h"

namespace vorn {
namespace {

const std::int32_t* co_if(bool wanted, const Matrix& c) {
    return wanted ? static_cast<const std::int32_t*>(c.offset) : nullptr;
}

} // namespace

OffsetTerms::OffsetTerms(std::int32_t ao, std::int32_t bo, const Matrix& a_panel,
                         const Matrix& b_panel, const Matrix& c, std::int32_t kind)
    : row_{c.rows, co_if(kind == Params::per_row, c), bo ? a_panel.sums : nullptr, bo},
      column_{c.cols, co_if(kind == Params::per_column, c), ao ? b_panel.sums : nullptr, ao} {
    const std::int32_t fixed = kind == Params::fixed ? Offsets(c, kind)(0, 0) : 0;
    if (!fixed && !(ao && bo))
        return;
    // The constant joins a vector that is made anyway, or else the shorter one.
    Terms& carrier = row_.needed || (!column_.needed && c.rows <= c.cols) ? row_ : column_;
    carrier.needed = true;
    carrier.constant = wrapping_add(fixed, wrapping_mul(ao * bo, std::int32_t(a_panel.rows)));
}

void OffsetTerms::Terms::fill(std::int32_t* vector) const {
    if (!needed)
        return;
    for (i64 i = 0; i < count; ++i)
        vector[i] = wrapping_add(wrapping_add(constant, co ? co[i] : 0),
                                 sums ? wrapping_mul(factor, sums[i]) : 0);
}

void OffsetTerms::fill(std::int32_t* row_vector, std::int32_t* column_vector) const {
    row_.fill(row_vector);
    column_.fill(column_vector);
}

void add_vectors(const Matrix& c, const std::int32_t* row_vector,
                 const std::int32_t* column_vector) {
    if (!row_vector && !column_vector)
        return;
    for (i64 j = 0, rows = c.rows; j < c.cols; ++j) {
        std::int32_t* column = column_of(c, j);
        const std::int32_t of_column = column_vector ? column_vector[j] : 0;
        for (i64 i = 0; i < rows; ++i)
            column[i] =
                wrapping_add(column[i], wrapping_add(of_column, row_vector ? row_vector[i] : 0));
    }
}

} // namespace vorn
