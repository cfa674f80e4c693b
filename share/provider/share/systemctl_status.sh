#!/bin/sh
# The units of the service manager. The tool ends with 1 where none runs, which is no failure, but
# also where one doesn't answer: that ends with 2 here.
#
# Below them stands what the list doesn't tell, a word for each unit: "cron.service wanted".
#   wanted      it is started at boot, and not just named after a device, as some instances are, or
#               after the revision of a package
#   needed      the same, but nobody has enabled it: another unit asks for it, or a program has asked since
#               boot, as the first NFS mount does
#   removed     the same, but only its old script is left, which runs nothing
#   skipped     a condition has kept it from starting
#   refused     so has an assertion, which is a failure
#   ended       it has ended by itself, without an error
#   emptied     it counts as active, but its daemon has ended, as with old scripts
#   young       it has run for less than an hour
#   restarting  it ends by an error, or at once, and is started again each time
#   hanging     it has been starting or stopping for longer than that takes
#   masked      it can't be read, as it's another name of a masked unit
set -f
manager() { "${0%/*}/run_tool.sh" systemctl "$@"; }

# Whether a unit has last ended by an error: "yes", "no", or nothing where the journal can't be read.
has_failed() {
    failure=d9b373ed55a64feb8242e02dbe79a49c
    success=7ad2d189f7e94e70a38c781354912448
    case $(journalctl -q -n 1 -o json _PID=1 UNIT="$1" MESSAGE_ID=$failure MESSAGE_ID=$success 2>/dev/null) in
    *$failure*) echo yes ;;
    *$success*) echo no ;;
    esac
}

# The old scripts that packages have left: those of removed ones start nothing.
leftovers() {
    dpkg-query -W -f '${db:Status-Status}${Conffiles}\n' 2>/dev/null |
        awk '/^[^ ]/ { is_removed = $1 == "config-files" }
             { for (i = 1; i <= NF; i++) if ($i ~ "^/etc/init.d/") users[$i] += !is_removed && $NF != "obsolete" }
             END { for (script in users) if (!users[script]) print script }'
}

manager list-units --all --plain --full --no-pager
status=$?
[ $status != 1 ] || [ ! -d /run/systemd/system ] || status=2

for unit in $(manager list-units --all --plain --full --no-pager --no-legend --state=error 2>/dev/null | cut -d " " -f 1); do
    case $(manager show -p UnitFileState -- "$unit" 2>/dev/null) in *=masked*) echo "$unit masked" ;; esac
done

set -- $(manager list-dependencies --all --plain --full --no-pager default.target 2>/dev/null |
    awk 'NF == 1 && /^ *[^- ].*\.(service|mount|automount)$/')
boot_units=$#
set -- "$@" $(manager list-units --plain --full --no-pager --no-legend 2>/dev/null |
    boot_units=" $* " awk '{ sub(/^ *\* /, "") } $1 ~ /\.(service|mount|swap)$/ && !index(ENVIRON["boot_units"], " " $1 " ") { print $1 }')
[ $# = 0 ] || manager show -p Id -p SourcePath -p Type -p ActiveState -p SubState -p Result \
    -p UtmpIdentifier -p UnitFileState -p NRestarts -p Restart -p RestartUSec -p ExecStop \
    -p ExecStopPost -p InactiveEnterTimestampMonotonic -p ConditionResult \
    -p ConditionTimestampMonotonic -p AssertResult -p AssertTimestampMonotonic \
    -p StateChangeTimestampMonotonic -p ActiveEnterTimestampMonotonic \
    -p ActiveExitTimestampMonotonic -p ExecMainCode -p ExecMainStartTimestampMonotonic \
    -p ExecMainExitTimestampMonotonic -- "$@" 2>/dev/null |
    awk -F = -v boot_units=$boot_units -v leftovers="$(echo $(leftovers))" \
        -v added="$(find /run/systemd/system -path "*.wants/*" -printf "%f " 2>/dev/null)" \
        -v uptime="$(cat /proc/uptime)" -v boot="$(manager show -p UserspaceTimestampMonotonic 2>/dev/null)" '
    function time(event) { return value[event "TimestampMonotonic"] / 1000000 }
    function since(event) { return time(event) > 0 ? uptime - time(event) : 0 }
    function say(word) { print value["Id"], word }

    # Many start again a few times until what they need is there, and then stay. A login prompt
    # ends with each login.
    function restarts(  lives, life) {
        lives = value["NRestarts"] + 1
        life = since("ActiveEnter")
        return lives > 3 && value["UtmpIdentifier"] == "" && (value["ActiveState"] == "activating" ||
            value["ActiveState"] == "active" && life < 180 && life < 2 * (uptime - boot) / lives)
    }

    # Seconds between an end and the next start; a minute stands for all that is longer.
    function pause(  text) {
        text = value["RestartUSec"]
        return text ~ /^[0-9.]+[mu]s/ ? 0 : text ~ /^[0-9.]+(s|$)/ ? text + 0 : 60
    }

    # What is started again after a while may be a task that is repeated. A daemon that puts itself
    # into the background leaves processes, which the manager has to end before the unit has ended.
    function is_task() {
        if (time("ExecMainExit") - time("ExecMainStart") + pause() < 2) return 0
        return pause() > 10 || "ExecStop" in value || "ExecStopPost" in value ||
            time("InactiveEnter") <= time("ActiveExit")
    }

    # While one runs again, its last result is forgotten: the journal may know it.
    function tell_restarts() {
        if (value["SubState"] ~ /^auto-restart/) {
            if (value["Result"] != "success" || !is_task()) say("restarting")
        } else if (restarts())
            say(value["Restart"] ~ /^on-[^s]/ ? "restarting" : pause() > 10 ? "returning" : "returning-soon")
    }

    # The manager usually gives up after 90 seconds, but may have been told to wait for ever. What
    # only does a task counts as starting until that is done.
    function hangs() {
        return value["ActiveState"] ~ /^(de)?activating$/ && value["SubState"] !~ /^auto-restart/ &&
            since("StateChange") > (value["Type"] != "oneshot" ? 90 : wanted ? 600 : uptime)
    }

    # One that was stopped leaves its state before its process ends, or would have been started again.
    # Daemons tell when they are ready.
    function ended() {
        return value["ActiveState"] == "inactive" && value["Type"] ~ /^(simple|exec|idle)$/ &&
            value["Result"] == "success" && value["ExecMainCode"] == 1 && value["Restart"] !~ /^(always|on-success)$/ &&
            time("ExecMainExit") <= time("ActiveExit")
    }

    # The mount of a snap package bears its revision, and nodes refresh these at different times.
    function is_package() { return value["Id"] ~ /^(var-lib-snapd-)?snap-.+-x?[0-9]+\.mount$/ }

    # Some packages enable an instance at each boot, as the manager does with the prompt of a console.
    function is_enabled() {
        return value["UnitFileState"] == "enabled" ||
            value["UnitFileState"] == "enabled-runtime" && value["UtmpIdentifier"] == ""
    }
    function boot_word(  is_added) {
        if (value["SourcePath"] in is_leftover && value["SubState"] != "running") return "removed"
        if (value["Id"] ~ /@/) return "wanted"
        is_added = value["UnitFileState"] == "enabled-runtime" && index(" " added, " " value["Id"] " ")
        return value["UnitFileState"] == "static" || is_added ? "needed" : "wanted"
    }

    function tell() {
        wanted = ++units <= boot_units && (value["Id"] !~ /@/ || is_enabled()) && !is_package()
        if (wanted) say(boot_word())
        if (wanted && value["ConditionResult"] == "no" && time("Condition") > 0) say("skipped")
        else if (value["AssertResult"] == "no" && time("Assert") > 0) say("refused")
        if (wanted && ended()) say("ended")
        if (wanted && value["SubState"] == "exited" && value["Type"] != "oneshot") say("emptied")
        if (wanted && value["ActiveState"] == "active" && since("ActiveEnter") < 3600) say("young")
        tell_restarts()
        if (hangs()) say("hanging")
        split("", value)
    }
    BEGIN { count = split(leftovers, scripts, " "); while (count) is_leftover[scripts[count--]] }
    BEGIN { uptime += 0; sub(/.*=/, "", boot); boot /= 1000000 }
    /^$/ { tell() }
    { value[$1] = $2 }
    END { if ("Id" in value) tell() }' |
    while read -r unit word; do
        case $word in returning*)
            case $word-$(has_failed "$unit") in
            *-yes | returning-soon-) word=restarting ;;
            *) continue ;;
            esac
            ;;
        esac
        printf '%s\n' "$unit $word"
    done
exit $status
