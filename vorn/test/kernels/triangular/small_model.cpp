#include "small_model.h"

#include <array>
#include <cmath>

namespace vorn::test {
namespace {

using std::fma;

struct Factors {
    double x, y;
};
using Products = std::vector<Factors>;

// Which sum of which operation.
enum Use { alone, symmetric, tn_first, tn_second, tt_first, tt_second, tt_alone, ab, ba };

double add(double sum, Factors f, bool fused = true) {
    return fused ? fma(f.x, f.y, sum) : sum + f.x * f.y;
}

double dot_of_path_7(Use use, double seed, const Products& p) {
    const int vectors = std::array{4, 2, 2, 1, 2, 1, 4, 2, 1}[use];
    const std::size_t whole = p.size() / 32 * 32;
    double s[32] = {}, v[8];
    for (std::size_t t = 0; t < whole; ++t)
        s[t % (8 * vectors)] = add(s[t % (8 * vectors)], p[t]);
    for (int r = 0; r < 8; ++r)
        v[r] = (s[r] + s[8 + r]) + (s[16 + r] + s[24 + r]);
    for (std::size_t t = whole; t < p.size(); ++t)
        v[t % 8] = add(v[t % 8], p[t]);
    const double sum = ((v[0] + v[4]) + (v[2] + v[6])) + ((v[1] + v[5]) + (v[3] + v[7]));
    return p.empty() ? seed : sum + seed;
}

double dot_of_path_6(double seed, const Products& p) {
    double s[16] = {}, w[4];
    for (std::size_t t = 0; t < p.size(); ++t) {
        double& lane = s[t % (t < p.size() / 16 * 16 ? 16 : 8)];
        lane = add(lane, p[t]);
    }
    for (int r = 0; r < 4; ++r)
        w[r] = (s[r] + s[8 + r]) + (s[4 + r] + s[12 + r]);
    return ((w[1] + w[2]) + (w[0] + w[3])) + seed;
}

double dot_of_path_5(Use use, double sum, const Products& p) {
    std::size_t t = 0;
    // Whole blocks, over so many vectors of four; the first `fused` terms of each are fused.
    const auto stage = [&](std::size_t block, int vectors, std::size_t fused) {
        if (p.size() - t < block)
            return;
        double s[16] = {sum}, v[4];
        while (p.size() - t >= block)
            for (std::size_t r = 0; r < block; ++r)
                s[r % (4 * vectors)] = add(s[r % (4 * vectors)], p[t++], r < fused);
        for (int r = 0; r < 4; ++r)
            v[r] = (s[r] + s[4 + r]) + (s[8 + r] + s[12 + r]);
        sum = use == tt_alone ? ((s[0] + s[2]) + (s[4] + s[6])) + ((s[1] + s[3]) + (s[5] + s[7]))
                              : (v[0] + v[2]) + (v[1] + v[3]);
    };
    if (use == tt_alone) {
        stage(8, 2, 8);
    } else {
        stage(16,
              use == alone                                        ? 4
              : use == tn_second || use == tt_second || use == ba ? 1
                                                                  : 2,
              use == tn_second   ? 0
              : use == tt_second ? 4
              : use == ba        ? 8
                                 : 16);
        stage(4, 1, use == alone || use == tn_first || use == tn_second ? 0 : 4);
    }
    while (t < p.size())
        sum = add(sum, p[t++], false);
    return sum;
}

class Model {
public:
    Model(int path, const Operation& operation)
        : path(path), task(operation.task), a(operation.a), b(operation.b),
          out(operation.result()) {}

    Stored run() {
        for (i64 j = 0; j < out.cols; ++j)
            if (task.op == Params::dsymm)
                symmetric_column(j);
            else if (task.is_rank_update())
                for (i64 i = upper ? 0 : j; i < (upper ? j + 1 : task.m); ++i)
                    out.set(i, j, task.op == Params::dsyr2k ? rank_2k(i, j) : rank_k(i, j));
        if (task.is_triangular())
            for (i64 line = 0; line < (left ? task.n : task.m); ++line)
                triangular_line(line);
        return out;
    }

private:
    double dot(Use use, double seed, const Products& p) const {
        return path == 7   ? dot_of_path_7(use, seed, p)
               : path == 6 ? dot_of_path_6(seed, p)
                           : dot_of_path_5(use, seed, p);
    }

    double stored(i64 i, i64 j) const { return transposed ? a(j, i) : a(i, j); }
    double scaled(double old) const { return beta == 0 ? 0 : beta * old; }

    // The rows of the stored column i beside the diagonal.
    std::vector<i64> beside(i64 i) const {
        std::vector<i64> rows;
        for (i64 k = upper ? 0 : i + 1; k < (upper ? i : task.order()); ++k)
            rows.push_back(k);
        return rows;
    }

    // A column of B on the left side, a row on the right.
    void triangular_line(i64 line) {
        const i64 order = task.order();
        const bool solve = task.op == Params::dtrsm;
        std::vector<double> x(order);
        for (i64 i = 0; i < order; ++i)
            x[i] = (solve && (left || !transposed) ? alpha : 1) * (left ? b(i, line) : b(line, i));
        const bool ascending = (upper == (left == transposed)) == solve;
        for (i64 step = 0; step < order; ++step) {
            const i64 i = ascending ? step : order - 1 - step;
            const double diagonal = task.is_unit() ? 1 : stored(i, i);
            solve ? solve_step(x, i, diagonal) : multiply_step(x, i, diagonal);
        }
        for (i64 i = 0; i < order; ++i)
            left ? out.set(i, line, x[i]) : out.set(line, i, x[i]);
    }

    void solve_step(std::vector<double>& x, i64 i, double diagonal) const {
        Products p;
        for (const i64 k : beside(i))
            p.push_back({-stored(k, i), x[k]});
        if (left && transposed)
            x[i] = dot(alone, x[i], p);
        if (!left && !transposed)
            for (const Factors f : p)
                x[i] = add(x[i], f);
        x[i] /= diagonal;
        if (left != transposed)
            for (const i64 k : beside(i))
                x[k] = fma(-stored(k, i), x[i], x[k]);
        if (!left && transposed)
            x[i] *= alpha;
    }

    void multiply_step(std::vector<double>& x, i64 i, double diagonal) const {
        const double old = x[i];
        if (left && transposed) {
            Products p;
            for (const i64 k : beside(i))
                p.push_back({stored(k, i), x[k]});
            x[i] = dot(alone, old * diagonal, p) * alpha;
        } else if (!left || old != 0) {
            x[i] = left ? alpha * old * diagonal : alpha * diagonal * old;
            for (const i64 k : beside(i))
                if (left)
                    x[k] = fma(alpha * old, stored(k, i), x[k]);
                else if (transposed)
                    x[k] = fma(alpha * stored(k, i), old, x[k]);
                else
                    x[i] = fma(alpha * stored(k, i), x[k], x[i]);
        }
    }

    double with_old(double x, i64 i, i64 j) const {
        return beta == 0 ? x : fma(beta, out(i, j), x);
    }

    // Row i of a left A, before the later rows add their parts.
    double own_row(i64 i, i64 j) const {
        Products p;
        for (const i64 k : beside(i))
            p.push_back({a(k, i), b(k, j)});
        const double t = alpha * b(i, j), base = with_old(t * a(i, i), i, j);
        if (task.m < 3 || task.m > 5)
            return base + alpha * dot(symmetric, 0, p);
        if (p.empty())
            return base;
        if (p.size() > 1)
            std::swap(p[0], p[1]);
        double s = p[0].x * p[0].y;
        if (!upper && task.m == 4 && i == 0)
            return base + fma(alpha, add(s, p[1]), p[2].x * p[2].y * alpha);
        for (std::size_t k = 1; k < p.size(); ++k)
            s = add(s, p[k]);
        const bool last = i == (upper ? task.m - 1 : 0);
        if (last && task.m == 3)
            return base + alpha * s;
        if (last && task.m == 5)
            return fma(t, a(i, i), with_old(alpha * s, i, j));
        if (beta != 0 || (upper && task.m == 5 && i == 3))
            return fma(s, alpha, base);
        return fma(t, a(i, i), alpha * s);
    }

    void symmetric_column(i64 j) {
        const auto whole = [&](i64 i, i64 k) { return (i < k) == upper ? a(i, k) : a(k, i); };
        for (i64 i = 0; i < task.m; ++i) {
            double sum = left ? own_row(i, j) : with_old(alpha * a(j, j) * b(i, j), i, j);
            if (left) {
                const i64 step = upper ? 1 : -1;
                for (i64 k = i + step; k >= 0 && k < task.m; k += step)
                    sum = fma(a(i, k), alpha * b(k, j), sum);
            } else {
                for (i64 k = 0; k < task.n; ++k)
                    if (k != j)
                        sum = fma(alpha * whole(k, j), b(i, k), sum);
            }
            out.set(i, j, sum);
        }
    }

    double rank_k(i64 i, i64 j) const {
        Products p;
        for (i64 l = 0; l < task.k; ++l)
            p.push_back({a(i, l), task.op == Params::dsyrk ? a(j, l) : b(l, j)});
        const bool tt = transposed && b.letter != 'N';
        if (!transposed || (tt && beta == 0)) {
            double sum = scaled(out(i, j));
            for (const Factors f : p)
                sum = fma(f.x, tt ? f.y : alpha * f.y, sum);
            return tt ? alpha * sum : sum;
        }
        const i64 place = upper ? i : i - j, last = upper ? j : task.m - 1;
        const Use use = beta == 0   ? alone
                        : place % 2 ? (tt ? tt_second : tn_second)
                        : i < last  ? (tt ? tt_first : tn_first)
                                    : (tt ? tt_alone : alone);
        return with_old(alpha * dot(use, 0, p), i, j);
    }

    double rank_2k(i64 i, i64 j) const {
        Products first, second;
        double sum = scaled(out(i, j));
        for (i64 l = 0; l < task.k; ++l) {
            first.push_back({a(i, l), b(l, j)});
            second.push_back({b(l, i), a(j, l)});
            if (a(j, l) != 0 || b(l, j) != 0)
                sum = fma(b(l, i), alpha * a(j, l), fma(a(i, l), alpha * b(l, j), sum));
        }
        if (!transposed)
            return sum;
        sum = dot(ab, 0, first) + dot(ba, 0, second);
        return beta != 0 && !upper && path != 6 ? fma(alpha, sum, beta * out(i, j))
                                                : with_old(alpha * sum, i, j);
    }

    const int path;
    const Task& task;
    const Stored &a, &b;
    Stored out;
    const double alpha = task.alpha, beta = task.beta;
    const bool left = task.is_left(), upper = task.is_upper(), transposed = a.letter != 'N';
};

} // namespace

Stored small_model(int path, const Operation& operation) {
    return Model(path, operation).run();
}

} // namespace vorn::test
