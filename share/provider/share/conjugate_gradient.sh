#!/bin/sh
# conjugate_gradient.sh PROVIDER: the benchmark HPCG on the nodes of the run. It writes its rating
# into a file of the working directory.
. "${0%/*}/benchmark.sh"

program=$(find_program "$1" "$1" xhpcg hpcg) || exit 0
. "${0%/*}/scratch.sh"
cd "$scratch" || exit
# Left to itself it takes a grid that fits the caches, for a moment. This one takes 1 GB a rank;
# setting it up and checking it take minutes beside the time that is measured.
seconds=$((${GORV_TIMEOUT:-1200} / 20))
"${0%/*}/mpi_run.sh" "$program" $(arguments "$1" --nx=104 --ny=104 --nz=104 --rt=$((seconds < 60 ? seconds : 60)))
status=$?
find . -type f -exec cat {} +
exit $status
