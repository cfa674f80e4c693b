#!/bin/sh
# conjugate_gradient.sh PROVIDER: the benchmark HPCG on the nodes of the run. It writes its rating
# into a file of the working directory.
. "${0%/*}/benchmark.sh"

program=$(find_program "$1" "$1" xhpcg hpcg) || exit 0
. "${0%/*}/scratch.sh"
cd "$scratch" || exit
"${0%/*}/mpi_run.sh" "$program" $(arguments "$1")
status=$?
find . -type f -exec cat {} +
exit $status
