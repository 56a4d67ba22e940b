#!/bin/sh
# The command line of cimhost as a user meets it: exit code, and what is printed, of each command.
# Usage: commands.sh CIMHOST
cimhost=$1
machine=$(dirname "$0")/machine
service='/root/cimv2:VMware_UserAuthorizationService.ElementName="Users",Name="VMware:UserAuthorizationService"'
failed=0

# expect CODE TEXT WORD…: TEXT must be somewhere in the output; a failure is a single line on standard error.
expect() {
    code=$1 text=$2
    shift 2
    output=$("$cimhost" --machine "$machine" "$@" 2>&1 >"$out")
    got=$?
    [ "$code" -eq 0 ] && output=$(cat "$out")
    [ "$code" -eq 0 ] || [ "$(echo "$output" | wc -l)" -eq 1 ] || got="$got, more than a line"
    case $output in
        *"$text"*) [ "$got" = "$code" ] && return ;;
    esac
    echo "cimhost $*: exit $got, printed: $output"
    failed=1
}

out=$(mktemp)
trap 'rm -f "$out"' EXIT

"$cimhost" --machine "$machine" run >"$out" &
until grep -q Waiting "$out" || ! kill -0 "$!" 2>/dev/null; do sleep 0.1; done
kill -STOP "$!"
kill -CONT "$!"
sleep 0.2
grep -q Stopping "$out" && { echo "run ends when it is continued"; failed=1; }
kill "$!"
wait "$!" && grep -q Stopping "$out" || { echo "run doesn't stop cleanly on a signal"; failed=1; }

# story PATTERN WORD…: a line that matches must come while the suite runs on a server whose fan has failed.
story() {
    pattern=$1
    shift
    : >"$out"
    "$cimhost" --machine "$machine/../failed-fan" --tick 5 "$@" run 60 >"$out" 2>/dev/null &
    until grep -Eq "$pattern" "$out" || ! kill -0 "$!" 2>/dev/null; do sleep 0.1; done
    kill "$!" 2>/dev/null
    wait "$!"
    shows "$pattern"
}
shows() {
    grep -Eq "$1" "$out" || { echo "run doesn't show $1"; failed=1; }
}

story '^ +TRV_FanCollection = Error$'
shows '^TRVFan +7 objects, 10 associations$'
shows '^tick [0-9]+ +Health of the server = Error$'
grep -Eq '^/|Collection = OK' "$out" && { echo "run shows objects, or parts that are well"; failed=1; }
story '^tick [0-9]+ +[A-Za-z]+ +TRV_BaseServerIndication +event [0-9]+ +trap 6025 '
shows '^tick [0-9]+ +Information +TRV_BaseServerIndication +event 1 +no trap +.* have started\.$'
story '^    Summary = ASR reboot occurred$' --verbose
shows '^//.*:TRV_Fan\..*  Fan 1 at '

expect 0 'Stopping.' --tick 10 run 1
expect 0 'StartupStatus = Not Running' --machine "$machine/../../../../machines/sample" --no-changes dump
expect 0 'Usage:' --help
expect 0 "$service" enumerate root/cimv2 CIM_Service
expect 0 'ElementName = Users' enumerate root/cimv2 "$service"
expect 0 'Users' associators root/cimv2 CIM_Service
expect 0 'Return value = 5' call root/cimv2 VMware_UserAuthorizationService CheckPermissions User=root
expect 1 'CIM_Srvice' enumerate root/cimv2 CIM_Srvice
expect 1 'no method Reset' call root/cimv2 VMware_UserAuthorizationService Reset
expect 1 '"x" is no uint16' call root/cimv2 CIM_Service Reset 'List:uint16[]=1,x'
expect 1 'not supported' modify root/cimv2 "$service" Name=x
expect 2 'no command "enumrate"' enumrate root/cimv2 CIM_Service
expect 2 'after "modify"' modify root/cimv2 CIM_Service
expect 2 'log level' --log-level loud run

# The README sends newcomers to the blade.
complaints=$("$cimhost" --machine "$(dirname "$0")/../../../machines/blade" dump 2>&1 >"$out")
[ -z "$complaints" ] || { echo "the blade logs: $complaints"; failed=1; }
shows ':TRV_BladeEnclosureCS\.'
exit $failed
