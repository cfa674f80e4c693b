#!/bin/sh
# torvane.sh 8|16: multiplies matrices of integers with so many bits on all processors.
# The sizes take 1 GB at most. They are the same on every node: one that has lost a memory module
# must still be compared with its peers.

# Whoever started the checker may sit in a job, whose variables would allow a single thread.
for name in $(env | sed -En 's/^((MPI|OMPI|VELLOC|OMP|GOMP|VORN)_[A-Za-z0-9_]*)=.*/\1/p'); do
    unset "$name"
done

echo "taskset: $(command -v taskset)"
exec "${0%/*}/run_benchmark.sh" "torvane$1" 8192 8192 1120 20 2
