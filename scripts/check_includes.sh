#!/usr/bin/env bash
# check_includes.sh FOLDER[,FOLDER]...: the layers of the source, lowest first. Names every include of a file in a later layer, and fails if there is one.
set -euo pipefail
cd "$(dirname "$0")/.."
IFS=, read -ra folders <<<"$(IFS=, && echo "$*")"
for i in "${!folders[@]}"; do [[ -d ${folders[i]} ]] || unset "folders[i]"; done # a library may name a folder before its first file
grep -rnE --include='*.h' --include='*.cpp' '^ *# *include "' "${folders[@]}" | sort -u | awk -F: -v layers="$*" '
    BEGIN {
        count = split(layers, layer, " ")
        for (i = 1; i <= count; i++)
            for (j = split(layer[i], folder, ","); j; j--) rank[folder[j] "/"] = i
    }
    function RankOf(path) { # by the innermost folder that is a layer
        while (sub("[^/]*/?$", "", path) && path != "")
            if (path in rank) return rank[path]
        return 0
    }
    {
        split($0, quoted, "\"")
        if (RankOf(quoted[2]) <= RankOf($1)) next
        print $1 ":" $2 ": " quoted[2] " belongs to a higher layer"
        failed = 1
    }
    END { exit failed }'
