#include "level3/int/lookahead.h"

#include "level3/int/compute.h"
#include "service/buffer_cache.h"

#include <algorithm>
#include <memory>
#include <mutex>
#include <optional>

using namespace vorn;

namespace {

using Task = vorn_gemm_lookahead_task;
using Mailbox = vorn_gemm_lookahead_mailbox;

constexpr int SLOTS = 3, B_SLOT = 2;

// All that thread 0 allocates for the team. It does so at once, so that the flag of failure is
// settled before the first barrier.
class Memory {
public:
    explicit Memory(const Worker& w) : slots_(w.plan.team.work, SLOTS) {
        const Plan& plan = w.plan;
        const i64 groups = plan.team.size / plan.group_size;
        Work work = w.bind();
        work.nb /= plan.lookahead_depth;
        const i64 most_rows = work.mb * std::min(plan.team.size, 64);
        work.mb = std::min(plan.fast_memory_flag ? most_rows : plan.lookahead_rows, w.c.rows);
        work.buffer_mode = Work::a_only;
        std::ranges::fill(slots_, work);
        slots_[B_SLOT].buffer_mode = Work::b_copies;
        slots_[B_SLOT].copies = groups;

        for (Work& slot : slots_)
            w.allocate(slot);
        w.note_allocation((mailboxes_ = Buffer(groups * sizeof(Mailbox), 128)).get());
        w.note_allocation((current_ = Buffer(groups * sizeof(i64), 128)).get());
        if (*plan.failed)
            return;
        *plan.scheduler = {w.c.rows, w.c.cols, w.a.cols, work,
                           std::span(current_.as<i64>(), groups)};
        plan.scheduler->mailboxes = mailboxes_.as<Mailbox>();
        std::uninitialized_value_construct_n(plan.scheduler->mailboxes, groups);
    }
    ~Memory() {
        for (Work& slot : slots_)
            slot.release(slot);
    }

private:
    std::span<Work> slots_;
    Buffer mailboxes_, current_;
};

// The record whose B panel is one of the copies in `all`.
Work work_of_group(Work all, i64 group) {
    const i64 bytes = all.kb * all.nb * all.b_panel.elem_size + all.b_pad;
    all.buffer = all.b_panel.data =
        static_cast<char*>(all.b_panel.data) + all.b_pad + group * round_up(bytes, all.small_align);
    return all;
}

void count_finished(Mailbox& mailbox, int change) {
    const std::lock_guard lock(mailbox.lock);
    mailbox.finished += change;
}

// The leader's side of one pass. The second wait keeps a fast leader from posting the next pass
// before a slow member has seen the end of this one.
template <class Run>
void lead_pass(Mailbox& mailbox, int members, Task task, i64 index, Run run) {
    task.index = index;
    mailbox.task = task;
    mailbox.state = index;
    run(task);
    count_finished(mailbox, +1);
    wait_until([&] { return mailbox.finished == members; });
    mailbox.state = Task::finished;
    count_finished(mailbox, -1);
    wait_until([&] { return mailbox.finished == 0; });
}

void lead(int group, const Worker& w, const Work& own, const Work* slots) {
    vorn_gemm_lookahead_sched& schedule = *w.plan.scheduler;
    Mailbox& mailbox = schedule.mailboxes[group];
    const int members = w.plan.group_size;
    const auto run = [&](const Task& pass) {
        vorn_blas_gemm_s8u8s32_lookahead_task(0, members, w, pass, own, slots);
    };
    for (;;) {
        Task task;
        wait_until([&] {
#pragma omp critical(vorn_lookahead)
            task = schedule.take(group);
            return task.index != Task::wait;
        });
        if (task.index == Task::none)
            break;
        if (task.index >= 0)
            lead_pass(mailbox, members, task, Task::copy_b, run);
        lead_pass(mailbox, members, task, task.index, run);
#pragma omp critical(vorn_lookahead)
        schedule.finish(group);
    }
    mailbox.state = Task::none;
}

} // namespace

void vorn_blas_gemm_s8u8s32_lookahead_task(int member, int members, const Worker& w,
                                           const Task& task, const Work& own, const Work* slots) {
    const Blocking& blocking = w.desc.blocking;
    const auto& [p, depth] = task.depth;
    if (task.index == Task::copy_b) {
        const auto [j, cols] = slice(task.cols.count, members, member, blocking.n_r);
        if (cols > 0)
            pack_b(w.desc, w.params, block_of(w.b, p, depth, task.cols.first + j, cols),
                   lines_of(own.b_panel, depth, j, cols));
        return;
    }

    const auto [i, rows] =
        slice(task.rows.count, members * task.pieces, members * task.piece + member, blocking.m_r);
    if (rows == 0)
        return;
    const Matrix a_panel = lines_of(slots[task.a_buffer].a_panel, depth, i, rows);
    if (task.index == Task::copy_a)
        pack_a(w.desc, w.params, block_of(w.a, task.rows.first + i, rows, p, depth), a_panel);
    else
        multiply_panels(w.desc, a_panel, lines_of(own.b_panel, depth, 0, task.cols.count),
                        p == 0 ? w.params.beta : 1,
                        block_of(w.c, task.rows.first + i, rows, task.cols.first, task.cols.count),
                        p == 0 ? w.params.offsetc_code : Params::no_offset);
}

void vorn_blas_gemm_s8u8s32_lookahead_member(int group, int member, const Worker& w,
                                             const Work& own, const Work* slots) {
    Mailbox& mailbox = w.plan.scheduler->mailboxes[group];
    for (;;) {
        i64 state;
        wait_until([&] {
            state = mailbox.state;
            return state != Task::wait && state != Task::finished;
        });
        if (state == Task::none)
            return;
        vorn_blas_gemm_s8u8s32_lookahead_task(member, w.plan.group_size, w, mailbox.task, own,
                                              slots);
        count_finished(mailbox, +1);
        wait_until([&] { return mailbox.state == Task::finished; });
        count_finished(mailbox, -1);
    }
}

void vorn::look_ahead(const Worker& w) {
    const Plan::Team& team = w.plan.team;
    std::optional<Memory> memory;
    if (team.number == 0)
        memory.emplace(w);
    meet(team);
    if (*w.plan.failed) {
        memory.reset();
        if (team.number == 0)
            w.desc.fallback(w.params, w.a, w.b, w.c);
        return;
    }

    const int group = team.number / w.plan.group_size, member = team.number % w.plan.group_size;
    const Work* slots = team.work;
    const Work own = work_of_group(slots[B_SLOT], group);

    // Nothing can be computed before the first panel of A, so all threads pack that.
    Task first = w.plan.scheduler->tile(0);
    first.index = Task::copy_a;
    first.piece = team.number;
    first.pieces = team.size;
    vorn_blas_gemm_s8u8s32_lookahead_task(0, 1, w, first, own, slots);
    meet(team);

    if (member == 0)
        lead(group, w, own, slots);
    else
        vorn_blas_gemm_s8u8s32_lookahead_member(group, member, w, own, slots);
    meet(team);
}
