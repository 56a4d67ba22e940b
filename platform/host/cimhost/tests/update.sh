#!/bin/sh
# The README's installation of the sample package, and the same without its signature.
# Usage: update.sh [EMULATOR] CIMHOST
service='/root/qzt:TRV_JQInstallationService.SystemCreationClassName="TRV_ComputerSystem",CreationClassName="TRV_JQInstallationService",SystemName="rack1-server7",Name="Orvane%20Updex%20Installer"'
port=$((20000 + $$ % 10000))
failed=0

# attempt PACKAGE COMMAND…: on the first port that is free. The connection must be made within 20 ticks, so a tick
# is longer than in the README: this may be an emulator on a busy computer.
attempt() {
    package=$1
    shift
    for port in $(seq "$port" $((port + 50))); do
        output=$("$@" --tick 200 --no-changes --updates "$port" call root/qzt "$service" InstallFromURI \
            "URI=http://127.0.0.1:$port/$package" 'InstallOptions:uint16[]=4' 'InstallOptionValues:string[]=' \
            Target=none 2>&1)
        code=$?
        case $output in
            *"Address already in use"*) ;;
            *) break ;;
        esac
    done
    output="$output
exit $code"
}

shows() {
    for line in "$@"; do
        echo "$output" | grep -q "$line\$" || {
            printf '%s\n' "$package: no line \"$line\" in:" "$output"
            failed=1
        }
    done
}

attempt sample.pkg "$@"
shows 'JobState = 7, PercentComplete = 100' 'ErrorCode = 0' '    Argument 1: -y' 'exit 0'
attempt unsigned.pkg "$@"
shows 'JobState = 10, PercentComplete = 100' 'ErrorCode = 7' 'ErrorDescription = .*bad signature' 'exit 1'
[ $failed -ne 0 ] || echo "The sample package is installed, and refused without its signature."
exit $failed
