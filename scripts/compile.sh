#!/usr/bin/env bash
# compile.sh COMPILER ARGUMENT...: compiles through ccache.
# GCC knows a header it has read before by the time of its file, which differs between checkouts of the same text. So
# a precompiled header is made anew, and ccache goes by the text of what it contains.
set -euo pipefail

project=$(dirname "$(dirname "$(readlink -f "$0")")")
output=$(grep -oP '(?<= -o )\S+' <<<"$*" || true)
if [[ $output != *.gch ]]; then
    export CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_PCH_EXTSUM=true
    # What one checkout has compiled, the others needn't: paths count from the checkout.
    export CCACHE_BASEDIR=$project CCACHE_NOHASHDIR=true
    exec ccache "$@"
fi
"$@"
grep -oE '[^ :]+\.(h|hxx|hpp)' "$output.d" | sort -u | xargs cat | sed "s#$project/##" | md5sum >"$output.sum"
