#!/usr/bin/env bash
# build.sh FOLDER [TARGET] [CMAKE OPTION...]: sets this machine up, then configures the project into the folder and builds the target with all cores.
set -euo pipefail
cd "$(dirname "$0")/.."
folder=$1 target=${2:-all}

scripts/setup.sh
# A newer compiler may warn of right code, which keeps nobody from playing. Where CI runs, warnings are errors.
[ -f "$folder/build.ninja" ] || cmake -S . -B "$folder" -G Ninja -DCMAKE_COMPILE_WARNING_AS_ERROR="${CI:-OFF}" "${@:3}" >/dev/null
quiet=()
[ -t 1 ] || quiet=(--quiet) # in a log, only what goes wrong
ninja -C "$folder" "${quiet[@]}" "$target"
