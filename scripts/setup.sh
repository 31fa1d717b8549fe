#!/usr/bin/env bash
# setup.sh [PACKAGE...]: installs the Debian packages that the project needs and this machine lacks, and those named.
set -euo pipefail

packages=(
    g++ cmake ninja-build pkg-config   # the build
    ccache mold                        # and what makes it fast
    libsdl2-dev                        # window and input
    libsdl2-image-dev                  # pictures
    libfreetype-dev libharfbuzz-dev    # text
    libfribidi-dev                     # from right to left
    fonts-quicksand fonts-tlwg-garuda-ttf fonts-noto-core fonts-noto-cjk # and its letters
    libopenal-dev libsndfile1-dev      # sound
    libssl-dev                         # digests
    git                                # the editor compares levels with those of a release
    libcurl4-openssl-dev zlib1g-dev    # the network
    libgles-dev libegl1 libgl1-mesa-dri # drawing, without a graphics chip too
    tzdata                             # time zones
    libsqlite3-dev                     # the records of the stand-in server
    libgtest-dev libbenchmark-dev      # tests and benchmarks
    nlohmann-json3-dev                 # a yardstick in the benchmarks
    "$@"
)

installed=$(dpkg-query -W -f '${Package} ${db:Status-Status}\n' "${packages[@]}" 2>/dev/null || true)
missing=()
for package in "${packages[@]}"; do
    grep -qxF "$package installed" <<<"$installed" || missing+=("$package")
done
[ ${#missing[@]} -gt 0 ] || exit 0

root=()
[ "$(id -u)" = 0 ] || root=(sudo)
Install() {
    type dpkg-query apt-get "${root[@]}" &>/dev/null || return
    echo "Installing missing packages: ${missing[*]}"
    "${root[@]}" apt-get update -qq &&
        "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}
if ! Install; then
    # What is there by other means will do, so the build goes on.
    echo "As root, please install what is missing of these packages: ${missing[*]}"
    echo "(So Debian calls them. Other systems may have other names, and libbacktrace as a package of its own.)"
fi
