#!/bin/sh
# torvane.sh 8|16: multiplies matrices of integers with so many bits on all processors.
echo "taskset: $(command -v taskset)"
exec "${0%/*}/run_benchmark.sh" "torvane$1"
