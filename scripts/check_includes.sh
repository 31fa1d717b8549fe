#!/usr/bin/env bash
# check_includes.sh [--links BUILD] FOLDER[,FOLDER]...: the layers of the source, lowest first.
# Names every include that breaks a rule of the house, and fails if there is one:
# - A file includes nothing of a later layer.
# - Others include only the headers that lie directly in a feature's folder. Its subfolders are its own affair.
# With --links it looks at what was compiled in that folder instead: no file uses what is written in a later layer, though
# it may be declared in an earlier one. So a class has to be written where it is declared.
set -euo pipefail
cd "$(dirname "$0")/.."
build=
if [[ $1 == --links ]]; then
    build=$2
    shift 2
fi
features="effects ui animals world story progression events social hud services tools board/view board/screens"
# Views, screens and the flow all show effects, so each room of the powers has a face of its own.
features+=" board/powers/animals board/powers/boosters board/view/effects"
# So have the steps of flows, which others chain, and the tutorials.
features+=" ui/steps world/steps story/steps story/flow events/steps story/tutorials"
# So have the presents that animals give in the world, and the creatures of the board, which tutorials and stories show.
features+=" world/petting board/view/creatures"
# So have the shows of the board, which boosters and levels begin.
features+=" board/view/shows"
# So have the flights of rewards, which menus and stages show.
features+=" effects/flights"
# So have the parts of lists for developers, which the editors fill.
features+=" ui/dev"
# So have clans, their chat and challenges, which the game's client brings together with the server.
features+=" social/clans social/chat social/challenges"

# What may reach up all the same. Each line tells why.
read -rd '' exceptions <<'END' || true
services/assets/asset_loader.cpp animals/animal_base.h    finds the animal in what it has loaded, for all who load one
END

IFS=, read -ra folders <<<"$(IFS=, && echo "$*")"
for i in "${!folders[@]}"; do
    # A library may name a folder before its first file.
    [[ -d ${folders[i]} ]] || unset "folders[i]"
done

if [[ $build ]]; then
    scripts/list_links.sh "$build"
else
    grep -rnE --include='*.h' --include='*.cpp' '^ *# *include "' "${folders[@]}" | sort -u
fi |
    awk -F: -v layers="$*" -v features="$features" -v exceptions="$exceptions" '
    BEGIN {
        count = split(layers, layer, " ")
        for (i = 1; i <= count; i++)
            for (j = split(layer[i], folder, ","); j; j--) rank[folder[j] "/"] = i
        split(features, feature, " ")
        for (i in feature) faces[feature[i] "/"]
        count = split(exceptions, line, "\n")
        for (i = 1; i <= count; i++) {
            split(line[i], word, " ")
            excepted[word[1], word[2]]
        }
    }
    # The innermost folder that is a layer decides.
    function RankOf(path) {
        while (sub("[^/]*/?$", "", path) && path != "")
            if (path in rank) return rank[path]
        return 0
    }
    # The feature in whose subfolders a header lies; empty for all others. A folder that is a layer or a feature has a face
    # of its own.
    function OwnerOf(header,   i, folder) {
        if (header !~ /[.]h$/) return ""
        folder = header
        sub("[^/]*$", "", folder)
        if (folder in rank || folder in faces) return ""
        for (i in feature)
            if (header ~ "^" feature[i] "/.*/") return feature[i]
        return ""
    }
    function Name(problem) {
        print $1 ":" $2 ": " header " " problem
        failed = 1
    }
    {
        split($0, quoted, "\"")
        header = quoted[2]
        owner = OwnerOf(header)
        if (!RankOf(header)) Name("belongs to no layer")
        if (RankOf(header) > RankOf($1) && !(($1, header) in excepted)) Name("belongs to a higher layer")
        if (owner && index($1, owner "/") != 1) Name("is private to " owner)
    }
    END {
        if (!NR) print "there is nothing to check"
        exit failed || !NR
    }' |
    c++filt
