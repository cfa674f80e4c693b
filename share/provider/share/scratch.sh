# For scripts that need a folder: . "${0%/*}/scratch.sh" makes $scratch, which goes when the script
# ends. It lies in the run's folder, which all nodes see and which the collection removes even
# after it has killed the script.
scratch=$(mktemp -d -p "${GORV_RUN_DIR:-}" gorv-scratch.XXXXXX 2>/dev/null || mktemp -d) || exit
trap 'cd / && rm -rf "$scratch"' EXIT
trap 'exit 1' HUP INT TERM
