#!/usr/bin/env bash
# build.sh FOLDER [TARGET] [CMAKE OPTION...]: sets this machine up, then configures the project into the folder and builds the target with all cores.
set -euo pipefail
cd "$(dirname "$0")/.."
folder=$1 target=${2:-all}

# Who starts it again, since a first build takes its time, would spoil both.
exec 9<.
# Some disks can't be locked, which ends with another code.
flock -n 9 2>/dev/null || [ $? != 1 ] || { echo "This folder is being built already. Waiting for that..." && flock 9; }
scripts/setup.sh 9<&- # or whatever a package starts would keep the lock
if [ -n "$(find "$folder" ! -writable ! -path '*/.git/*' -print -quit 2>/dev/null)" ]; then
    echo "Somebody else, maybe root, has built here. This makes all of it yours: sudo chown -R $(id -un) ${PWD@Q}"
    exit 1
fi
# Moved or copied along with the project, a build folder still leads to the old place.
place=$(grep -s ^CMAKE_HOME_DIRECTORY "$folder/CMakeCache.txt" || true)
[ -z "$place" ] || [ "${place#*=}" -ef . ] || rm -rf "$folder"
# A newer compiler may warn of right code, which keeps nobody from playing. Where CI runs, warnings are errors.
[ -f "$folder/build.ninja" ] || cmake -S . -B "$folder" -G Ninja -DCMAKE_COMPILE_WARNING_AS_ERROR="${CI:-OFF}" "${@:3}" >/dev/null
quiet=()
[ -t 1 ] || quiet=(--quiet) # in a log, only what goes wrong
ninja -C "$folder" "${quiet[@]}" "$target"
