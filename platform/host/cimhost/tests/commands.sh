#!/bin/sh
# The command line of cimhost as a user meets it: exit code, and what is printed, of each command.
# Usage: commands.sh CIMHOST
cimhost=$1
machine=$(dirname "$0")/machine
machines=$(dirname "$0")/../../../machines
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
mine=$(mktemp -d)
trap 'rm -rf "$out" "$mine"' EXIT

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
expect 0 'StartupStatus = Not Running' --machine "$machines/sample" --no-changes dump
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

# describe MACHINE [JSON]: $mine becomes a copy of the machine, with one more file.
describe() {
    rm -rf "$mine"/*
    cp -r "$machines/$1"/* "$mine"
    echo "${2:-"{}"}" >"$mine/faults.json"
}
# change TICK VALUES
change() {
    echo "{ \"after\": $1, \"set\": { $2 } }"
}
changes() {
    echo "{ \"changes\": [$(change 9 "$1")] }"
}

# The fault comes and goes, so that the suite sees it however slowly it starts.
flapping=$(change 0 '')
for tick in $(seq 100 200 12000); do
    flapping="$flapping, $(change "$tick" '"/arrays/0/drives/1/working": false')"
    flapping="$flapping, $(change $((tick + 100)) '"/arrays/0/drives/1/working": true')"
done
describe blade "{ \"changes\": [$flapping] }"
story 'VolumeIndication .* \[Logical Volume 1 \(RAID 1\)\]$' --machine "$mine"
shows 'DiskDriveIndication .* \[Physical Volume Port: 1I Box: 1 Bay: 2\]$'
columns=$(awk '/Indication +event/ { print index($0, " event ") }' "$out" | sort -u | wc -l)
[ "$columns" -eq 1 ] || { echo "the alerts' columns aren't in line"; failed=1; }

# Slips in a description. The blade has two fans.
refused() {
    describe blade "$2"
    expect 1 "faults.json: $1" --machine "$mine" enumerate root/qzt TRV_Fan
}
refused '/hostName should be a text' '{ "hostName": 7 }'
refused '/hostName should be a text' "$(changes '"/hostName": 7')"
refused "/diskFull can't be null" "$(changes '"/diskFull": null')"
refused '/owners/~1tmp~1TRV.test should be a number' '{ "owners": { "/tmp/TRV.test": "root" } }'
refused 'the change of /fan/0/status: nothing reads "fan"' "$(changes '"/fan/0/status": 3')"
refused 'the change of "fans/0/status"' "$(changes '"fans/0/status": 3')"
refused 'the change of /fans/3/status: /fans is a list of 2' "$(changes '"/fans/3/status": 3')"
refused 'the change of /fans/status: /fans is a list of 2' "$(changes '"/fans/status": 3')"
refused 'the change of /leds/1/state: /leds is a list of 0' "$(changes '"/leds/1/state": 3')"
refused 'the change of /fans/3:' "{ \"changes\": [$(change 9 '"/fans/-": {}'), $(change 5 '"/fans/3": {}')] }"
refused '"devices": /dev/x has the unknown "driver" "vrx"' '{ "devices": { "/dev/x": { "driver": "vrx" } } }'
refused '"devices": /dev/x has the unknown "driver"' "$(changes '"/devices/~1dev~1x/driver": "vrx"')"
refused '"devices": /dve/x is in none' "$(changes '"/devices/~1dve~1x": {}')"
refused '"changes" must be a list' "{ \"changes\": $(change 9 '') }"
refused '/changes/0 needs "after"' '{ "changes": [{ "set": {} }] }'
refused '/changes/0 needs "after"' "{ \"changes\": [$(change -1 '')] }"
refused '/changes/0 needs "set"' '{ "changes": [{ "after": 9, "/fans/0/status": 3 }] }'

# logs TEXT: $mine logs that; with an empty text, nothing.
logs() {
    complaints=$("$cimhost" --machine "$mine" dump 2>&1 >"$out") || complaints="$complaints, and fails"
    case $complaints in
        *"$1"*) [ -n "$1" ] || [ -z "$complaints" ] && return ;;
    esac
    echo "$(cat "$mine/faults.json") logs \"$complaints\", not \"$1\""
    failed=1
}
describe blade "$(changes '"/fans/0/status": "failed", "/arrays/0/drives/0/working": 0, "/memory/dimms/1/1/failed": 1')"
logs '/fans/0/status should be a number, not a text'
logs '/arrays/0/drives/0/working should be true or false'
logs '/memory/dimms/1/1/failed should be true or false'
describe blade '{ "fan": [] }'
logs 'faults.json: nothing reads "fan"'
sed -i 's/"bus": 3/"bus": "3"/' "$mine/hardware.json"
logs 'hardware.json: /pci/1/bus should be a number'

describe sample
logs ''
describe blade "{ \"changes\": [$(change 9000 '"/fans/4/status": 3, "/diskFull": true, "/hostName": null'),
    $(change 8000 '"/fans/-": {}, "/fans/3": {}, "/arrays/0/drives/7": {}, "/bmc/records/0/reading": -5')] }"
logs ''

# The README sends newcomers to the blade.
describe blade
logs ''
shows ':TRV_BladeEnclosureCS\.'
exit $failed
