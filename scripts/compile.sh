#!/usr/bin/env bash
# compile.sh COMPILER ARGUMENT...: compiles through ccache.
# GCC knows a header it has read before by the time of its file, which differs between checkouts of the same text. So
# a precompiled header is made anew, and ccache goes by the text of what it contains.
set -euo pipefail

# Nearly all files come straight from ccache, so this starts no other program for them.
project=${0%/scripts/compile.sh}
[[ $* =~ \ -o\ ([^ ]+) ]] && output=${BASH_REMATCH[1]} || output=
if [[ $output == *.@(gch|pch) ]]; then
    # All paths count from here, as those from ccache do: ninja can't read an apostrophe, which a folder's name may have.
    up=$(realpath --relative-to=. "$project")
    set -- "${@/#-I"$project"/"-I$up"}"
    "${@/#"$project"/"$up"}"
    grep -oE '([^ :]|\\ )+\.(h|hxx|hpp)' "$output.d" | sed 's#\\ # #g' | LC_ALL=C sort -u | xargs -d '\n' cat | md5sum >"$output.sum"
    exit
fi

export CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_PCH_EXTSUM=true
# What one checkout has compiled, the others needn't: paths count from the checkout.
export CCACHE_BASEDIR=$project CCACHE_NOHASHDIR=true
source=${*: -1}
[[ ${source#"$project"} == */groups/* ]] || exec ccache "$@"

# A group of files (cmake/houses.cmake) is compiled as one the first time. From then on each file is compiled alone, so that
# a change costs one of them: ccache has the others. That also helps when two files have a helper of the same name.
if [[ ! -e $output ]] && ccache "$@" -Wfatal-errors 2>/dev/null; then
    exit
fi
files=$(grep -oP '(?<=#include ").*(?=")' "$source")
parts=$output.parts
mkdir -p "$parts/$(dirname "${source##*/groups/}")"
command=("${@//"$output"/"$parts/{}.o"}")
xargs -P 3 -I{} ccache "${command[@]/#"$source"/"$project/{}"}" <<<"$files"
xargs -I{} echo "$parts/{}.o" <<<"$files" | xargs ld -r -o "$output"
xargs -I{} cat "$parts/{}.o.d" <<<"$files" | sed "s#^[^ ]*:#$output:#" >"$output.d"
