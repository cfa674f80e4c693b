# For scripts that start ranks that greet: . "${0%/*}/mpi_greetings.sh"
. "${0%/*}/scratch.sh"

# Behind a firewall a job waits for ever: it is ended before the provider's time is over, so that
# the analysis sees a run that has failed.
patience=$((${GORV_TIMEOUT:-60} * 3 / 4))
deadline=$(($(date +%s) + patience))

in_time() {
    left=$((deadline - $(date +%s)))
    [ $left -gt 0 ] && timeout -k 5 $left "$@"
}

launch() { in_time "${0%/*}/mpi_run.sh" "$@"; }

# Compiles the program. Fails, and prints why, where the node lacks what that takes: nodes that
# only run programs may.
compile() {
    cp "${0%/*}/mpi_hello.c" "${0%/*}/mpi_hello.sh" "$scratch"
    if ! command -v mpicc >/dev/null 2>&1; then
        echo "there is no mpicc"
    elif [ ! -x "$scratch/mpi_hello.sh" ]; then
        echo "the shared folder allows no programs"
    elif ! (cd "$scratch" && in_time mpicc -c mpi_hello.c >&2); then
        echo "mpicc lacks a compiler or headers"
    else
        return 0
    fi
    return 1
}

# A library that can't be linked can't run programs either.
link_program() { (cd "$scratch" && in_time mpicc -o mpi_hello mpi_hello.o >&2); }

run_program() { launch "$scratch/mpi_hello" $patience; }

# The ranks are scripts, which use neither the MPI library nor the fabric.
run_launcher_only() { launch "${0%/*}/mpi_hello.sh"; }
