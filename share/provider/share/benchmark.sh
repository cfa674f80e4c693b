# For scripts that run a benchmark: . "${0%/*}/benchmark.sh"
# The provider options "program" and "arguments" replace what the provider would run.

set -f # arguments are split at blanks, and that is all

# option PROVIDER NAME: prints the option; fails when the site hasn't set it.
option() {
    printenv "$(echo "GORV_PROVIDER_$1_$2" | LC_ALL=C tr a-z A-Z)"
}

# arguments PROVIDER [DEFAULT...]: prints those of the site, else the default.
arguments() {
    option "$1" arguments || { shift && echo "$*"; }
}

# find_program PROVIDER NAME...: prints the absolute path of the site's program, else of the first
# of the names that there is. On other nodes a launcher wouldn't search the caller's path.
find_program() {
    if name=$(option "$1" program); then set -- "$name"; else shift; fi
    for name; do
        file=$(command -v -- "$name") && [ -f "$file" ] && [ -x "$file" ] || continue
        case $file in /*) echo "$file" ;; *) echo "$PWD/$file" ;; esac
        return
    done
    "${0%/*}/not_found.sh" "$1"
    return 1
}
