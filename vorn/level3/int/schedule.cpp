#include "level3/int/schedule.h"

#include <algorithm>
#include <utility>

using namespace vorn;
using Schedule = vorn_gemm_lookahead_sched;

Schedule::vorn_gemm_lookahead_sched(i64 m, i64 n, i64 k, const Work& blocks, std::span<i64> current)
    : m_(m), n_(n), k_(k), mb_(blocks.mb), nb_(blocks.nb), kb_(blocks.kb),
      n_blocks_(ceil_div(n, nb_)), k_blocks_(ceil_div(k, kb_)),
      tiles_(ceil_div(m, mb_) * n_blocks_ * k_blocks_), a_front_(n_blocks_),
      pieces_(std::max<i64>(std::ssize(current), 8)), current_(current) {
    std::ranges::fill(current_, Task::none);
}

Schedule::Task Schedule::tile(i64 number) const {
    const auto block = [](i64 index, i64 size, i64 length) {
        return Share{index * size, std::min(size, length - index * size)};
    };
    const i64 run = number / n_blocks_;
    return {.rows = block(run / k_blocks_, mb_, m_),
            .cols = block(number % n_blocks_, nb_, n_),
            .depth = block(run % k_blocks_, kb_, k_),
            .index = number,
            .a_buffer = std::int32_t(run % 2)};
}

Schedule::Task Schedule::take(int group) {
    Task task;
    if (next_ == tiles_)
        return task;
    if (a_front_ < tiles_ && pieces_taken_ < pieces_ && a_front_ - done_ <= n_blocks_) {
        task = tile(a_front_);
        task.index = Task::copy_a;
        task.piece = pieces_taken_++;
        task.pieces = pieces_;
    } else if (next_ - done_ < n_blocks_ && next_ < a_front_) {
        task = tile(next_++);
    } else {
        task.index = Task::wait;
    }
    current_[group] = task.index;
    return task;
}

void Schedule::finish(int group) {
    const i64 index = std::exchange(current_[group], Task::none);
    if (index == Task::copy_a) {
        if (++pieces_done_ == pieces_) {
            pieces_taken_ = pieces_done_ = 0;
            a_front_ += n_blocks_;
        }
        return;
    }
    done_ = next_;
    for (const i64 running : current_)
        if (running >= 0)
            done_ = std::min(done_, running);
}
