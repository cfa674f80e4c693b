#!/bin/sh
# Starts ranks that greet. Behind a firewall a launcher waits for ever: it is ended before the
# provider's time is over, so that the analysis sees a run that has failed.
exec timeout -k 5 $((${GORV_TIMEOUT:-60} * 3 / 4)) "${0%/*}/mpi_run.sh" "${0%/*}/mpi_hello.sh"
