#!/usr/bin/env python3
"""measure_circles.py BUILD [MOST]: the circles of source files that need each other, the largest first, as the compiled
files in that folder have it. None of a circle can be read, tested or moved without the others.
With MOST it names only those of more files, and fails if there is one. The board's own rules are one circle of 50 by
their nature, since any piece can set off any other; they are left out."""
import collections
import pathlib
import re
import subprocess
import sys

links = subprocess.run([pathlib.Path(__file__).with_name("list_links.sh"), sys.argv[1]],
                       capture_output=True, text=True, check=True).stdout
needs, needed_by = collections.defaultdict(set), collections.defaultdict(set)
# With clang, the table of a class's functions comes along with uses of it that call none of them.
for user, writer in re.findall(r'^([^:]+):(?!_ZTV).*: "(.+)"$', links, re.MULTILINE):
    needs[user].add(writer)
    needed_by[writer].add(user)


def reach(start, ways):
    found, open_ends = {start}, [start]
    while open_ends:
        new = ways.get(open_ends.pop(), set()) - found
        found |= new
        open_ends.extend(new)
    return found


circles, left = [], set(needs)
while left:
    file = min(left)
    circle = reach(file, needs) & reach(file, needed_by)
    left -= circle
    circles.append(sorted(circle))
circles.sort(key=len, reverse=True)
if len(sys.argv) > 2:
    rules = re.compile("board/(model|obstacles|rules|level)/")
    circles = [circle for circle in circles if len(circle) > int(sys.argv[2]) and not all(map(rules.match, circle))]
for circle in circles[:8]:
    print(len(circle), *circle)
if not needs:
    sys.exit("there is nothing to measure")
sys.exit(len(sys.argv) > 2 and len(circles) > 0)
