# Sourced by the scripts beside the README: `need PACKAGE…` installs the Debian packages that are missing.

need() {
    local package kinds missing=() sudo=""
    for package in "$@"; do
        # A plain name means this computer's architecture; dpkg-query would answer for any.
        [[ $package == *:* ]] && kinds=${package#*:} || kinds="all|$(dpkg --print-architecture)"
        dpkg-query -W -f '${Architecture} ${Status}\n' "$package" 2>/dev/null | grep -Eq "^($kinds) .*ok installed" ||
            missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing ${missing[*]}" >&2
    [ "$(id -u)" -eq 0 ] || sudo=sudo
    [[ "${missing[*]} " != *":i386 "* ]] || $sudo dpkg --add-architecture i386
    $sudo apt-get update -qq
    $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >&2
}

BUILD_PACKAGES=(g++ cmake ninja-build nlohmann-json3-dev zlib1g-dev libcurl4-openssl-dev libssl-dev openssl)
HOST32_PACKAGES=(g++-multilib zlib1g-dev:i386 libcurl4-openssl-dev:i386 libssl-dev:i386)
