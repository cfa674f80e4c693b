#include "level3/int/records.h"

namespace vorn {

std::int32_t offset_code(const char* letter) {
    if (!letter)
        return Params::no_offset;
    return is_letter(*letter, 'F')   ? Params::fixed
           : is_letter(*letter, 'R') ? Params::per_column
           : is_letter(*letter, 'C') ? Params::per_row
                                     : -1;
}

Matrix::Address* offset_routine(std::int32_t code) {
    return code == Params::fixed        ? vorn_l3_offset_fixed
           : code == Params::per_column ? vorn_l3_offset_per_col
           : code == Params::per_row    ? vorn_l3_offset_per_row
                                        : nullptr;
}

template <class Types>
Operands describe(const Product<Types>& p, Params::Operation op) {
    const auto with_offset = [](Matrix matrix, const void* offset, std::int32_t code) {
        matrix.offset = offset;
        matrix.offset_at = offset_routine(code);
        return matrix;
    };
    const std::int32_t kind = offset_code(p.offsetc);
    return {{.transa = p.transa,
             .transb = p.transb,
             .offsetc = p.offsetc,
             .alpha = p.alpha,
             .beta = p.beta,
             .transa_code = transposition_code(p.transa),
             .transb_code = transposition_code(p.transb),
             .offsetc_code = kind,
             .op = op,
             .ao = p.ao,
             .bo = p.bo,
             .co = p.co},
            with_offset(describe(p.transa, p.m, p.k, p.a, sizeof *p.a, p.lda), p.ao, Params::fixed),
            with_offset(describe(p.transb, p.k, p.n, p.b, sizeof *p.b, p.ldb), p.bo, Params::fixed),
            with_offset(describe(nullptr, p.m, p.n, p.c, sizeof *p.c, p.ldc), p.co, kind)};
}

template Operands describe(const Product<S8U8>&, Params::Operation);
template Operands describe(const Product<S16S16>&, Params::Operation);

} // namespace vorn
