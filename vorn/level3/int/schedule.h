// The order of the tasks of a product that looks ahead. A tile is one block each of m, k and n; the
// tiles are numbered with n fastest, so that a run of `n_blocks` of them needs one panel of A.
// While groups of threads compute one run, others pack the next run's panel into a second buffer.
#pragma once

#include "level3/int/records.h"
#include "level3/share.h"
#include "service/lock.h"

#include <span>

struct vorn_gemm_lookahead_task {
    // What `index` holds in place of the number of a tile to compute.
    enum Index : vorn::i64 { copy_a = -1, copy_b = -2, finished = -997, wait = -998, none = -999 };

    vorn::Share rows{}, cols{}, depth{}; // of the tile
    vorn::i64 index = none;
    vorn::i64 piece = 0, pieces = 1; // of the panel, for `copy_a`
    std::int32_t a_buffer = 0;
};

// How a group's leader hands one pass of a task to the other members.
struct vorn_gemm_lookahead_mailbox {
    vorn_gemm_lookahead_task task;
    vorn::SpinLock lock;
    // The index of the pass to run; `wait` or `finished` between passes; `none` at the end.
    std::atomic<vorn::i64> state = vorn_gemm_lookahead_task::wait;
    // The threads that have done the pass; changed under the lock.
    std::atomic<std::int32_t> finished = 0;
};

// One thread at a time may take or finish a task.
struct vorn_gemm_lookahead_sched {
    using Task = vorn_gemm_lookahead_task;

    vorn_gemm_lookahead_sched() = default;
    // `current` has a cell for each group. The first panel of A counts as packed, in buffer 0.
    vorn_gemm_lookahead_sched(vorn::i64 m, vorn::i64 n, vorn::i64 k, const vorn::Work& blocks,
                              std::span<vorn::i64> current);

    // The task that computes this tile.
    Task tile(vorn::i64 number) const;
    // A tile or a piece of a panel of A; `wait` if all that is left depends on running tasks,
    // `none` if nothing is left. Tiles of one block of C never run at the same time, and come in
    // the order of k. A buffer is packed only when all of its last tiles are finished.
    Task take(int group);
    void finish(int group);

    vorn_gemm_lookahead_mailbox* mailboxes = nullptr; // one for each group

private:
    vorn::i64 m_ = 0, n_ = 0, k_ = 0, mb_ = 0, nb_ = 0, kb_ = 0;
    vorn::i64 n_blocks_ = 0, k_blocks_ = 0, tiles_ = 0;
    vorn::i64 done_ = 0;    // all tiles below it are finished
    vorn::i64 next_ = 0;    // the next tile to hand out
    vorn::i64 a_front_ = 0; // the first tile whose panel isn't packed
    vorn::i64 pieces_ = 0, pieces_taken_ = 0, pieces_done_ = 0;
    std::span<vorn::i64> current_; // the index of each group's task
};
