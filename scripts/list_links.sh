#!/usr/bin/env bash
# list_links.sh BUILD: which source file needs what another one writes, as the objects in that build folder have it. A line
# for each name, as the compiler writes it. Files that were compiled as one (cmake/houses.cmake) go by the name of the first,
# so whoever wants to know it exactly takes a build folder without groups.
#     hud/game_menu_controller.cpp:_ZN8GameFlow6OnQuitEv: "app/game/game_manager.cpp"
set -euo pipefail
cd "$(dirname "$0")/.."
set -- "$(realpath --relative-to=. "$1")" # without the spaces that the project's own path may have
find "$1/CMakeFiles" -name '*.cpp.o' |
    while read -r object; do
        source=${object#*.dir/}
        # The object of a file or group that is gone may still lie there.
        [[ ! -e ${source%.o} && ! -e $1/${source%.o} ]] || echo "$object"
    done |
    xargs nm -A -P -g |
    awk '
    {
        sub("^.*[.]dir/(groups/)?", "", $1)
        sub("[.]o:$", "", $1)
    }
    # What several files may write, such as a template, belongs to none of them. Nor does the name of a class, which comes
    # along with each use of it.
    $3 ~ /[TDBR]/ && $2 !~ /^_ZT[IS]/ { writer[$2] = $1 }
    $3 == "U" { user[++count] = $1; name[count] = $2 }
    END {
        for (i = 1; i <= count; i++)
            if (name[i] in writer) print user[i] ":" name[i] ": \"" writer[name[i]] "\""
    }'
