# For scripts that look at shared libraries: . "${0%/*}/libraries.sh"
LC_ALL=C
export LC_ALL

# The system's cache, with lines "NAME (KIND) => FILE".
library_cache=$("${0%/*}/ask_tool.sh" ldconfig -p) || exit

# The folders of LD_LIBRARY_PATH, one a line.
library_folders() {
    printf '%s\n' "$LD_LIBRARY_PATH" | tr : '\n' | sed '/^$/d'
}

# find_libraries PATTERN: the 64-bit libraries of that name, those first that programs find
# first.
find_libraries() {
    library_folders | while IFS= read -r folder; do
        find -H "$folder" -maxdepth 1 -name "$1" 2>/dev/null
    done
    printf '%s\n' "$library_cache" | sed -n '/x86-64/s/.* => //p' | while IFS= read -r file; do
        case ${file##*/} in $1) printf '%s\n' "$file" ;; esac
    done
}
