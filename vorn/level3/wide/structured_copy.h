// Packs a block of a symmetric or a triangular matrix, strip by strip through DGEMM's copies, and
// rewrites a packed diagonal. `Path` has the register block and those four copies.
#pragma once

#include "kernels/cut.h"
#include "kernels/dgemm/wide/routines.h"
#include "level3/wide/blocks.h"

namespace vorn::wide {

// On the left the structured matrix goes into the A panel, on the right into the B panel.
enum class Side { left, right };

// A panel that is being filled from a block.
template <class Path, Side S>
class Packer {
public:
    static constexpr bool left = S == Side::left;
    static constexpr int width = left ? Path::m_r : Path::n_r;

    Packer(const Matrix& source, Matrix& panel, const double* scalar)
        : panel_(panel), scalar_(scalar) {
        panel.rows = left ? source.cols : source.rows;
        panel.cols = left ? source.rows : source.cols;
    }

    template <class Visit>
    void for_strips(Visit visit) const {
        cut<width>(panel_.cols, [&](i64 first, i64 count) { visit(Range{first, count}); });
    }

    // The nearest boundary between steps that the panel has.
    i64 clamp(i64 step) const { return std::clamp<i64>(step, 0, panel_.rows); }

    // Some steps of a strip, of which `x` is the first element. Either the steps of a line are
    // adjacent there, or the lines of a step.
    void copy(Range strip, Range steps, const double* x, i64 ld, bool steps_adjacent) const {
        PanelCopy* const routine = steps_adjacent ? (left ? Path::copyat : Path::copybn)
                                                  : (left ? Path::copyan : Path::copybt);
        double* const to = data_of(panel_) + strip.first * panel_.rows + steps.first * strip.count;
        routine(&steps.count, &strip.count, x, &ld, scalar_, to, &panel_.ld);
    }

private:
    const Matrix& panel_;
    const double* scalar_;
};

// The panel of the full block, read from the stored triangle alone. The source's steps are adjacent
// on both sides. The offset is its first step less its first line; null is 0.
template <class Path, Side S, bool Upper>
void symmetric_copy(const Matrix& source, Matrix& panel, const double* scalar, const i64* offset) {
    const Packer<Path, S> packer(source, panel, scalar);
    const i64 d = offset ? *offset : 0, ld = source.ld;
    const auto element = [&](i64 step, i64 line, bool mirrored) {
        return data_of(source) + (mirrored ? line - d + (step + d) * ld : step + line * ld);
    };

    packer.for_strips([&](Range strip) {
        const auto copy_whole = [&](Range steps, bool mirrored) {
            if (steps.count > 0)
                packer.copy(strip, steps, element(steps.first, strip.first, mirrored), ld,
                            !mirrored);
        };
        const Range band = from_to(packer.clamp(strip.first - d), packer.clamp(strip.end() - d));
        double gathered[Packer<Path, S>::width * Packer<Path, S>::width];
        double* next = gathered;
        for (i64 step = band.first; step < band.end(); ++step)
            for (i64 line = strip.first; line < strip.end(); ++line)
                *next++ = *element(step, line, (step + d > line) == Upper);

        copy_whole({0, band.first}, !Upper);
        packer.copy(strip, band, gathered, strip.count, false);
        copy_whole(from_to(band.end(), panel.rows), Upper);
    });
}

// Each strip gets the steps up to its diagonal square, or those from it on, and the whole square.
// The rest of the panel isn't written. The offset is the source's first line less its first step.
template <class Path, Side S, bool Before>
void triangular_copy(const Matrix& source, Matrix& panel, const double* scalar, const i64* offset) {
    const Packer<Path, S> packer(source, panel, scalar);
    if (!(source.flags & Matrix::plain) && !source.is_transposed())
        return;
    const bool steps_adjacent = source.is_transposed() == packer.left;

    packer.for_strips([&](Range strip) {
        const Range steps = Before ? from_to(0, packer.clamp(*offset + strip.end()))
                                   : from_to(packer.clamp(*offset + strip.first), panel.rows);
        const i64 first = steps_adjacent ? steps.first + strip.first * source.ld
                                         : strip.first + steps.first * source.ld;
        if (steps.count > 0)
            packer.copy(strip, steps, data_of(source) + first, source.ld, steps_adjacent);
    });
}

// Line i has its diagonal at step offset + i, if the panel has that step.
template <int Width, double Rewrite(double)>
void rewrite_diagonal(const Matrix& panel, i64 offset) {
    cut<Width>(panel.cols, [&](i64 first, i64 count) {
        double* const strip = data_of(panel) + first * panel.rows;
        for (i64 i = 0, step = offset + first; i < count; ++i, ++step)
            if (step >= 0 && step < panel.rows)
                strip[step * count + i] = Rewrite(strip[step * count + i]);
    });
}

inline double unit(double) {
    return 1;
}

// A solve packs its triangle negated, and its kernels multiply by the diagonal.
inline double negative_quotient(double x) {
    return -1 / x;
}

} // namespace vorn::wide

#define VORN_STRUCTURED_COPY(name, ...)                                                            \
    void name(const Matrix& source, Matrix& panel, const double* scalar, const i64* offset) {      \
        __VA_ARGS__(source, panel, scalar, offset);                                                \
    }

#define VORN_DIAGONAL(name, width, rewrite)                                                        \
    void name(const Matrix& panel, i64 offset) {                                                   \
        rewrite_diagonal<width, rewrite>(panel, offset);                                           \
    }
