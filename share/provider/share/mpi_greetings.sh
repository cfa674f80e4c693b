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

# For ranks that would end at once: Open MPI 5 may lose one that does, and then waits for ever.
launch_command() { launch /bin/sh -c 'sleep 1; "$@"' sh "$@"; }

# Compiles the program. Where that fails it prints why: nodes that only run programs may lack what it
# takes.
compile() {
    cp "${0%/*}/mpi_hello.c" "${0%/*}/mpi_hello.sh" "$scratch"
    if ! command -v mpicc >/dev/null 2>&1; then
        echo "there is no mpicc"
    elif [ ! -x "$scratch/mpi_hello.sh" ]; then
        echo "the shared folder allows no programs"
    elif ! said=$(cd "$scratch" && in_time mpicc -c mpi_hello.c 2>&1); then
        printf '%s\n' "$said" >&2
        complaint=$(printf '%s\n' "$said" | sed -n '/error\|annot\|not found\|No such\|No space/{p;q;}')
        [ -n "$complaint" ] || complaint=$(printf '%s\n' "$said" | grep -m 1 '[[:alpha:]]')
        echo "mpicc says: $complaint" | cut -c -200
    else
        return 0
    fi
    return 1
}

# Compilers and MPI libraries keep files in the node's own folder for that. Where it is full or
# read-only, no MPI program runs.
takes_temporary_files() {
    file=$(mktemp) || return
    head -c 1000000 /dev/zero >"$file"
    written=$?
    rm -f "$file"
    return $written
}

# A library that can't be linked can't run programs either.
link_program() { (cd "$scratch" && in_time mpicc -o mpi_hello mpi_hello.o >&2); }

run_program() { launch "$scratch/mpi_hello" $patience; }

# say_how_it_ended STATUS: of a job whose ranks have all greeted, and so have reached each other. The
# plug-ins know these words.
say_how_it_ended() {
    [ "$1" = 0 ] || echo "all ranks have greeted, but the job doesn't end well (exit status $1)" >&2
}

# The ranks are scripts, which use neither the MPI library nor the fabric.
run_launcher_only() { launch_command "${0%/*}/mpi_hello.sh"; }
