#!/bin/sh
# Multiplies matrices in single precision.
for tool in numactl taskset; do
    echo "$tool: $(command -v $tool)"
done
exec "${0%/*}/run_benchmark.sh" mossel
