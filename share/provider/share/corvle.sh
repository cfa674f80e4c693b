#!/bin/sh
# The bandwidth of the file system. A run without any output would leave no fact, so its errors
# count as output.
exec "${0%/*}/run_benchmark.sh" corvle 2>&1
