# Whole collections, each case on a new cluster of this machine.
. "$(dirname "${BASH_SOURCE[0]}")/cases.sh"

cluster_size=5
set_up() {
    providers=
    export GORV_TEST_INSTALL_ROOT=/run/gorv PATH=/run/gorv/bin/kavro64:$PATH
    cp -rs "$installation" /run/gorv
}

nodes=/run/cluster/nodes
marker=54321 # seconds that no other process sleeps

said() { has output "$1"; }

# provider NAME COMMAND [SETTINGS]: adds a provider to those that run.
provider() {
    echo "<configuration><command>$2</command>${3:-}</configuration>" >"$GORV_TEST_INSTALL_ROOT/etc/providers/$1.xml"
    providers+="<provider>$1</provider>"
    echo "<configuration><framework_definition><fwd_desc>test</fwd_desc><providers>$providers</providers>
          </framework_definition></configuration>" >"$GORV_TEST_INSTALL_ROOT/etc/fwd/test.xml"
}

# collect STATUS [ENV...]: runs them all into t.db; what is said goes into output.
collect() {
    collect_only "$@"
    nothing_left
}

collect_only() {
    local status=0
    "${@:2}" gorv-collect -f $nodes -D t.db -F test >output 2>&1 || status=$?
    [[ $status == "$1" ]] || fail "exit status $status:"$'\n'"$(<output)"
}

# A provider's command that waits on all nodes until `meanwhile ACTION...` is done.
waiting="sh -c 'touch /run/work/waits.\$(hostname); until [ -e /run/work/done ]; do sleep 0.1; done'"
meanwhile() {
    until (($(compgen -G 'waits.*' | wc -l) == 5)); do sleep 0.1; done
    "$@" || true
    touch done
}

# until_sleeping COUNT: waits until so many "sleep $marker" run.
until_sleeping() {
    local i
    for i in {1..600}; do
        (($(ps -eo args | grep -c "^sleep $marker") == $1)) && return
        sleep 0.1
    done
    fail "the providers don't begin: $(<output)"
}

nothing_left() {
    same "left in the shared directory" "" "$(ls -A "$GORV_SHARED_TEMP_DIR")"
    local i left
    for i in {1..20}; do # what has only begun ends by itself
        left=$(ps -eo args | grep -E "^sleep $marker|[g]orv_run_provider") || return 0
        sleep 0.1
    done
    fail "left running: $left"
}

rows() { sqlite3 t.db "SELECT $1 FROM gorv_1 $2"; }
