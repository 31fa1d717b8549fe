#!/usr/bin/env python3
"""Draws the pictures that follow a pattern: the pieces in all colours, the panels and buttons of the interface, what joins with its neighbours on the board, the slices of pies, a bough, and a sea of fog.

Writes content/Pictures/Pieces, content/Pictures/Interface, content/Pictures/Ways, parts of content/Pictures/Obstacles, content/Pictures/Effects/Bough and content/Pictures/World/Mist. Run it after every change here, and look at the pictures in a whole screen.
All other pictures are drawn by hand.
"""
import math
import pathlib
import random

PICTURES = pathlib.Path(__file__).resolve().parent.parent / "content/Pictures"


def write(name, width, height, content, attributes=""):
    file = PICTURES / f"{name}.svg"
    file.parent.mkdir(parents=True, exist_ok=True)
    lines = "\n".join("  " + line for line in content)
    file.write_text(f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="0 0 {width} {height}"{attributes}>\n{lines}\n</svg>\n')


def number(value):
    return f"{value:.1f}".rstrip("0").rstrip(".")


def rounded(points, radius):
    """A closed path through points, with round corners."""
    path = ""
    for i, (x, y) in enumerate(points):
        ends = []
        for otherX, otherY in (points[i - 1], points[(i + 1) % len(points)]):
            length = math.hypot(otherX - x, otherY - y)
            share = min(radius / length, 0.5)
            ends.append((x + (otherX - x) * share, y + (otherY - y) * share))
        (fromX, fromY), (toX, toY) = ends
        path += f"{'L' if path else 'M'}{number(fromX)} {number(fromY)} Q{number(x)} {number(y)} {number(toX)} {number(toY)} "
    return path + "Z"


def shade(name, light, middle, deep, x=38, y=30, radius=68):
    """The light that falls on everything from above left."""
    return (f'<radialGradient id="{name}" gradientUnits="userSpaceOnUse" cx="{x}" cy="{y}" r="{radius}">'
            f'<stop offset="0" stop-color="{light}"/><stop offset=".45" stop-color="{middle}"/><stop offset="1" stop-color="{deep}"/></radialGradient>')


def fall(name, top, bottom, begin, end):
    return (f'<linearGradient id="{name}" gradientUnits="userSpaceOnUse" x1="0" y1="{begin}" x2="0" y2="{end}">'
            f'<stop offset="0" stop-color="{top}"/><stop offset="1" stop-color="{bottom}"/></linearGradient>')


# ---- Pieces. Each is drawn in a box of 100 and fills 85 % of its cell.

COLORS = {
    "Red": ("#ff9d8f", "#ee4540", "#a51c30", "#6d1024", "M50 9 C75 9 92 27 92 50 C92 74 75 91 50 91 C25 91 8 74 8 50 C8 27 25 9 50 9Z"),
    "Blue": ("#9fe0ff", "#2f93e8", "#1a55b0", "#10346f", "M50 5 C58 22 86 40 86 62 C86 81 70 94 50 94 C30 94 14 81 14 62 C14 40 42 22 50 5Z"),
    "Green": ("#c8f29a", "#4fb83c", "#22803a", "#114f2a", "M90 10 C94 46 88 90 44 90 C20 90 9 74 10 56 C12 22 50 12 90 10Z"),
    "Orange": ("#ffd08a", "#fb8a1e", "#c2560c", "#7a3306", rounded([(96, 50), (73, 89.8), (27, 89.8), (4, 50), (27, 10.2), (73, 10.2)], 9)),
    "Purple": ("#e2b3ff", "#a24be0", "#6a25a5", "#421068", rounded([(50, 4), (92, 50), (50, 96), (8, 50)], 9)),
    "Yellow": ("#fff3a3", "#fbc916", "#d08f06", "#845604",
               "M47 9.2 Q50 4 53 9.2 L62.8 26 Q65.9 31.2 71.7 32.4 L90.7 36.6 Q96.6 37.9 92.6 42.3 L79.7 56.9 Q75.7 61.3 76.3 67.3 L78.2 86.7 "
               "Q78.8 92.6 73.3 90.2 L55.5 82.4 Q50 80 44.5 82.4 L26.7 90.2 Q21.2 92.6 21.8 86.7 L23.7 67.3 Q24.3 61.3 20.3 56.9 L7.4 42.3 "
               "Q3.4 37.9 9.3 36.6 L28.3 32.4 Q34.1 31.2 37.2 26Z"),
}


def glint(x, y, width=13, height=7, turn=-24):
    return f'<ellipse cx="{x}" cy="{y}" rx="{width}" ry="{height}" fill="#fff" fill-opacity=".6" transform="rotate({turn} {x} {y})"/>'


def piece(name, content):
    write(f"Pieces/{name}", 100, 100, ['<g transform="translate(7.5 7.5) scale(.85)">'] + ["  " + line for line in content] + ["</g>"])


def pieces():
    bar = [(0, 50), (22, 15), (33, 15), (33, 30), (67, 30), (67, 15), (78, 15), (100, 50), (78, 85), (67, 85), (67, 70), (33, 70), (33, 85), (22, 85)]
    for color, (light, middle, deep, edge, shape) in COLORS.items():
        body = f'fill="url(#light)" stroke="{edge}" stroke-width="5" stroke-linejoin="round"'

        def sign(x, y, size):  # of its colour, for those who tell pieces by their shape
            return f'<path d="{shape}" fill="#fff" fill-opacity=".92" transform="translate({x - size / 2} {y - size / 2}) scale({size / 100})"/>'

        light_here = shade("light", light, middle, deep)
        piece(color, [light_here, f'<path d="{shape}" {body}/>', glint(38, 30)])
        piece(color + "Row", [light_here, f'<path d="{rounded(bar, 6)}" {body}/>', glint(35, 38, 8, 4, 0), sign(50, 50, 34)])
        piece(color + "Column", [light_here, f'<path d="{rounded([(y, x) for x, y in bar], 6)}" {body}/>', glint(42, 24, 7, 5, -40), sign(50, 50, 34)])
        piece(color + "Bomb", [
            light_here,
            '<path d="M73 28 C78 14 86 12 91 17" fill="none" stroke="#5a3b22" stroke-width="6" stroke-linecap="round"/>',
            '<path d="M91 6 L94 14 L100 17 L94 21 L91 29 L88 21 L81 17 L88 14Z" fill="#ffe98a" stroke="#f7a81b" stroke-width="3" stroke-linejoin="round"/>',
            f'<path d="M60 22 L70 15 L84 33 L75 42Z" fill="{deep}" stroke="{edge}" stroke-width="5" stroke-linejoin="round"/>',
            f'<circle cx="46" cy="57" r="38" {body}/>', glint(30, 38, 11, 6, -40), sign(48, 60, 38)])
        wing = "M33 42 C22 26 5 25 3 37 C2 44 6 49 11 50 C9 58 14 64 21 64 C21 71 27 75 34 73Z"
        white = 'fill="#fffaf0" stroke="#6b5a4a" stroke-width="5" stroke-linejoin="round"'
        piece(color + "Rocket", [
            light_here,
            '<path d="M37 78 C37 90 45 92 50 99 C55 92 63 90 63 78Z" fill="#ffd95a" stroke="#c77a0a" stroke-width="4" stroke-linejoin="round"/>',
            f'<path d="{wing}" {white}/>',
            f'<path d="{wing}" transform="matrix(-1 0 0 1 100 0)" {white}/>',
            f'<path d="M50 2 C66 13 73 32 73 50 V72 Q73 80 65 80 H35 Q27 80 27 72 V50 C27 32 34 13 50 2Z" {body}/>',
            glint(42, 24, 8, 5, -58), sign(50, 53, 34)])

    # Six wedges around the middle of a white prism.
    middle, around = (50, 60), [(50, 22), (66, 50), (82, 79), (50, 79), (18, 79), (34, 50)]
    wedges = [f'<path d="M{middle[0]} {middle[1]} L{a[0]} {a[1]} L{b[0]} {b[1]}Z" fill="{color[1]}" stroke="{color[1]}" stroke-width="1.5" stroke-linejoin="round"/>'
              for a, b, color in zip(around, around[1:] + around[:1], [COLORS[name] for name in ("Red", "Orange", "Yellow", "Green", "Blue", "Purple")])]
    piece("Rainbow", [
        shade("light", "#ffffff", "#f2f5ff", "#aebfe6"),
        f'<path d="{rounded([(50, 0), (100, 90), (0, 90)], 15)}" fill="url(#light)" stroke="#2f3c66" stroke-width="5" stroke-linejoin="round"/>',
        *wedges,
        '<path d="M50 22 L82 79 L18 79Z" fill="none" stroke="#fff" stroke-width="4" stroke-linejoin="round"/>',
        '<path d="M50 22 L50 60 L18 79Z" fill="#fff" fill-opacity=".3"/>'])


# ---- Interface: slabs of paper and gold that stretch in nine parts.
# The shadow is part of the picture: a slab ends 5 above its rectangle's lower edge.

def slab(name, top, bottom, edge, corner=24, pressed=False, gloss=.7):
    border = corner + 6
    width, body = 2 * border + 8, 2 * border + 8
    height = body + 5
    shadow = 2 if pressed else 5  # closer to the ground; the face stays where it is, and so does what is written on it
    content = [
        fall("body", top, bottom, border * .4, body - border * .4),
        f'<rect x="1" y="{1 + shadow}" width="{width - 2}" height="{body - 2}" rx="{number(corner + 1.5)}" fill="#1d3038" fill-opacity=".28"/>',
        f'<rect x="2.5" y="2.5" width="{width - 5}" height="{body - 5}" rx="{corner}" fill="url(#body)" stroke="{edge}" stroke-width="3"/>']
    if pressed:
        content.append(f'<rect x="5.5" y="5.5" width="{width - 11}" height="{body - 11}" rx="{corner - 3}" fill="none" stroke="{edge}" stroke-width="3" stroke-opacity=".4"/>')
    if gloss:
        content.append(f'<rect x="5" y="5" width="{width - 10}" height="{body - 10}" rx="{number(corner - 2.5)}" fill="none" stroke="#fff" stroke-width="2" stroke-opacity="{gloss}"/>')
    write(f"Interface/{name}", width, height, content, f' data-border="{border} {border + 5} {border} {border}"')


def light(name):
    """A soft frame around a button, to be tinted."""
    rings = [f'<rect x="{15 - i}" y="{15 - i}" width="{50 + 2 * i}" height="{50 + 2 * i}" rx="{15 + i}" fill="none" stroke="#fff" stroke-width="3" stroke-opacity="{(1 - i / 14) ** 2 * .45:.3f}"/>' for i in range(14)]
    write(f"Interface/{name}", 80, 80, rings, ' data-border="36" data-edges="soft"')


def cloth(name, light, deep, back, edge, fold, thread, attributes=""):
    """With the name of a screen. Its ends hang behind the panel."""
    content = [fall("cloth", light, deep, 3, 79), fall("back", back, fold, 21, 97)]
    for turn in ("", ' transform="matrix(-1 0 0 1 468 0)"'):
        content += [f'<g{turn}>', '<path d="M84 26.2 H4 L26.8 64.2 L4 102.2 H84Z" fill="#1d3038" fill-opacity=".25"/>',
                    f'<path d="M84 21.2 H4 L26.8 59.2 L4 97.2 H84Z" fill="url(#back)" stroke="{edge}" stroke-width="3" stroke-linejoin="round"/>',
                    f'<path d="M84 77 H51 L84 97.2Z" fill="{fold}" stroke="{fold}" stroke-width="3" stroke-linejoin="round"/></g>']
    content += ['<rect x="48" y="8" width="372" height="76" rx="12" fill="#1d3038" fill-opacity=".28"/>',
                f'<rect x="48" y="3" width="372" height="76" rx="12" fill="url(#cloth)" stroke="{edge}" stroke-width="3"/>']
    for y, color, strength in ((11, thread, .75), (71, fold, .55)):
        content += [f'<path d="M{x} {y} h9" stroke="{color}" stroke-width="3" stroke-linecap="round" stroke-opacity="{strength}"/>' for x in range(63, 400, 17)]
    write(f"Interface/{name}", 468, 106, content, attributes)


def slot(name, fill, edge, width):
    """Lies in a panel. What is in it can't be pressed, unless it is a chosen one."""
    content = [f'<rect x="{width / 2}" y="{width / 2}" width="{64 - width}" height="{64 - width}" rx="20" fill="{fill}" stroke="{edge}" stroke-width="{width}"/>']
    write(f"Interface/{name}", 64, 64, content, ' data-border="26"')


def interface():
    cloth("ClothName", "#6ccb4e", "#34963a", "#3a9a3a", "#1f6b34", "#17502a", "#d6f7b4", ' data-border="93 0 103 0"')
    cloth("ClothHard", "#ff9a5a", "#d8452f", "#cf4a32", "#8a2318", "#6e1a12", "#ffe0b4")
    cloth("ClothSuperHard", "#b877e6", "#7434b4", "#7a3cb6", "#4a1d7c", "#3a1563", "#eed7ff")
    slot("Hollow", "#f1e4c9", "#dcc9a0", 2)
    slot("SlotChosen", "#dff4c4", "#4fb83c", 5)
    slab("Panel", "#fffaf0", "#f3e6cc", "#d9c39a")
    slab("Paper", "#fffaf0", "#f3e6cc", "#d9c39a", 20)
    slab("Pill", "#fffaf0", "#f3e6cc", "#d9c39a", 30)
    slab("PaperPressed", "#efe0c2", "#f5e9d0", "#cdb486", 20, pressed=True, gloss=0)
    slab("Gold", "#ffd95a", "#f7a81b", "#c77a0a", 20, gloss=.45)
    slab("GoldPressed", "#f5a81f", "#fbc042", "#b56c06", 20, pressed=True, gloss=0)
    slab("HardTag", "#ff9a5a", "#d8452f", "#8a2318", 14, gloss=.35)
    slab("SuperHardTag", "#b877e6", "#7434b4", "#4a1d7c", 14, gloss=.35)
    light("ButtonLight")
    slab("Disabled", "#efe5d0", "#dccfb3", "#c4b38f", 20, gloss=.5)


# ---- Moss and snow join with their neighbours. The number in a name says which sides are open: left 1, up 2, right 4, down 8.

LEFT, UP, RIGHT, DOWN = 1, 2, 4, 8


def rim(side, begin, end, inset=0.0):
    """Points along a side, from where it begins against the clock to its end. It bulges three times."""
    points = []
    for i in range(25):
        along = begin + (end - begin) * i / 24
        away = 6.3 - 3.3 * abs(math.sin(math.pi * along / 33.3)) + inset
        points.append({UP: (100 - along, away), LEFT: (away, along), DOWN: (along, 100 - away), RIGHT: (100 - away, 100 - along)}[side])
    return points


def through(points):
    return "M" + "L".join(f"{number(x)} {number(y)}" for x, y in points)


def arc(points, inset):
    """Around the corner to a point."""
    x, y = points[0]
    return f"A{number(20 - inset)} {number(20 - inset)} 0 0 0 {number(x)} {number(y)}"


def cover(name, sides, middle, light, deep, edge, marks):
    order = [UP, LEFT, DOWN, RIGHT]
    reach = {}  # where the rim of a side begins and ends: at a corner, or beyond the cell
    for i, side in enumerate(order):
        reach[side] = (23.6 if sides & order[i - 1] else -.4, 76.4 if sides & order[(i + 1) % 4] else 100.4)
    corners = {UP: (100.4, -.4), LEFT: (-.4, -.4), DOWN: (-.4, 100.4), RIGHT: (100.4, 100.4)}  # at the beginning of each side
    outline, strokes = "", []
    for i, side in enumerate(order):
        before = order[i - 1]
        if not sides & side:
            x, y = corners[side]
            if not sides & before:
                outline += f"{'L' if outline else 'M'}{x} {y}"
            continue
        points = rim(side, *reach[side])
        if sides & before:
            outline += (arc(points, 0) if outline else through(points[:1])) + "L" + through(points)[1:]
        else:
            outline += ("L" if outline else "M") + through(points)[1:]
    if sides & UP and sides & RIGHT:
        outline += arc(rim(UP, *reach[UP]), 0)
    body = [f'<path d="{outline}Z" fill="{middle}"/>']
    for side in order:
        if not sides & side:
            continue
        begin, end = reach[side]
        tone, strength = (light, .9) if side in (UP, LEFT) else (deep, .7)
        inner = rim(side, begin, end, 6)
        after = order[(order.index(side) + 1) % 4]
        body.append(f'<path d="{through(inner)}" fill="none" stroke="{tone}" stroke-opacity="{strength}" stroke-width="4.5" stroke-linecap="{"round" if sides & after else "butt"}"/>')
    body += marks
    for i, side in enumerate(order):
        if sides & side:
            points = rim(side, *reach[side])
            before = sides & order[i - 1]
            start = rim(order[i - 1], *reach[order[i - 1]])[-1:] if before else points[:1]
            strokes.append(through(start) + (arc(points, 0) if before else "") + "L" + through(points)[1:])
    if strokes:
        body.append(f'<path d="{" ".join(strokes)}" fill="none" stroke="{edge}" stroke-width="5" stroke-linejoin="round"/>')
    write(f"Obstacles/{name}{sides}", 100, 100, body)


def notches(name, corners, edge):
    """The inner corners of a cover: up left 1, up right 2, down right 4, down left 8."""
    places = {1: (0, 0), 2: (100, 0), 4: (100, 100), 8: (0, 100)}
    body = []
    for bit, (x, y) in places.items():
        if corners & bit:
            toX, toY = (1 if x == 0 else -1), (1 if y == 0 else -1)
            body.append(f'<path d="M{x - toX * .4} {y - toY * .4} H{x + toX * 8.8} Q{x + toX * 8} {y + toY * 8} {x - toX * .4} {y + toY * 8.8}Z" fill="{edge}"/>')
    write(f"Obstacles/{name}{corners}", 100, 100, body)


def covers():
    def mark(path, color, width, strength):
        return f'<path d="{path}" fill="none" stroke="{color}" stroke-width="{width}" stroke-linecap="round" stroke-opacity="{strength}"/>'

    tufts = [(19, 27, 0), (47, 18, 0), (80, 26, 1), (17, 55, 1), (80, 58, 0), (28, 78, 0), (56, 83, 0), (82, 79, 1), (50, 50, 1), (36, 44, 0), (67, 66, 1)]
    grass = [mark(f"M{x - 4} {y - 5} Q{x - 2.5} {y} {x} {y + 1} Q{x + 2.5} {y} {x + 4} {y - 5}", "#dfe8bd" if lit else "#65784a", 3.4, .75) for x, y, lit in tufts]
    drifts = [(16, 28), (64, 33), (17, 63), (60, 79)]
    hollows = [mark(f"M{x} {y} q8 -6 18 1", "#fff", 4.6, 1) + mark(f"M{x + 4} {y + 8} q6 -3 11 0", "#b7ccd8", 3.4, .8) for x, y in drifts]
    for sides in range(16):
        cover("MossSides", sides, "#9cb073", "#dfe8bd", "#65784a", "#364425", grass)
        cover("SnowSides", sides, "#e6eff3", "#ffffff", "#b7ccd8", "#6b8899", hollows)
    for corner in (1, 2, 4, 8):
        notches("MossCorner", corner, "#364425")
    for corners in range(1, 16):
        notches("SnowCorners", corners, "#6b8899")


# ---- Belts are brooks. A name tells the two sides that it joins.

def brooks():
    straight = ['<path d="M-.4 3 H100.4 V97 H-.4Z" fill="#c9ad72"/>', '<path d="M-.4 14 H100.4 V86 H-.4Z" fill="#6bbbd0"/>',
                '<path d="M-.4 14 H100.4 M-.4 86 H100.4" fill="none" stroke="#2c6f8c" stroke-width="4.5"/>',
                '<path d="M-.4 3.500 H100.4 M-.4 96.500 H100.4" fill="none" stroke="#55431f" stroke-width="5"/>',
                '<path d="M-.4 8.5 H100.4 M-.4 91.5 H100.4" fill="none" stroke="#e7d6a6" stroke-width="3" stroke-opacity=".8"/>']
    bend = ['<path d="M3 100.4 V26 Q3 3 26 3 H100.4 V97 H97 V100.4Z" fill="#c9ad72"/>',
            '<path d="M14 100.4 V34 Q14 14 34 14 H100.4 V86 H92 Q86 86 86 92 V100.4Z" fill="#6bbbd0"/>',
            '<path d="M14 100.4 V34 Q14 14 34 14 H100.4 M100.4 86 H92 Q86 86 86 92 V100.4" fill="none" stroke="#2c6f8c" stroke-width="4.5" stroke-linejoin="round"/>',
            '<path d="M3.500 100.4 V26 Q3.500 3.500 26 3.500 H100.4" fill="none" stroke="#55431f" stroke-width="5"/>',
            '<path d="M8.5 100.4 V30 Q8.5 8.5 30 8.5 H100.4" fill="none" stroke="#e7d6a6" stroke-width="3" stroke-opacity=".8"/>',
            '<path d="M100 92.500 A7.5 7.5 0 0 0 92.500 100 H100Z" fill="#55431f"/>']
    for name, body, turn in (("LeftRight", straight, 0), ("TopBottom", straight, 90), ("RightBottom", bend, 0), ("LeftBottom", bend, 90), ("LeftTop", bend, 180), ("RightTop", bend, 270)):
        write(f"Obstacles/Brook{name}", 100, 100, body if not turn else [f'<g transform="rotate({turn} 50 50)">'] + ["  " + part for part in body] + ["</g>"])


# ---- Pies: a plate with an empty place for each slice, and one slice to be tinted. It lies at the right of the top, the others are turned.

def pies():
    def wedge(slices, inner, radius):
        half = math.pi / slices
        tip = inner / math.sin(half)
        spare = math.asin(inner / radius)
        def point(angle, away):
            return 50 + away * math.sin(angle), 50 - away * math.cos(angle)
        (x0, y0), (x1, y1), (x2, y2) = point(half, tip), point(spare, radius), point(2 * half - spare, radius)
        return f"M{number(x0)} {number(y0)} L{number(x1)} {number(y1)} A{radius} {radius} 0 0 1 {number(x2)} {number(y2)}Z"

    def at(angle, away):
        return f"{50 + away * math.cos(angle):.1f} {50 + away * math.sin(angle):.1f}"

    crust = "".join(f"M{at(math.pi * i / 10, 37.5)}L{at(math.pi * i / 10 + .1, 42.5)}" for i in range(20))
    for slices in range(3, 7):
        places = [f'<path d="{wedge(slices, 3, 33)}" fill="#ecd9b2" stroke="#c79f62" stroke-width="2.6" stroke-linejoin="round" transform="rotate({number(360 / slices * i)} 50 50)"/>' for i in range(slices)]
        write(f"Obstacles/Pie{slices}", 100, 100, [
            shade("wood", "#f3d3a1", "#c58f57", "#8b5b33", 38, 30, 75), '<circle cx="50" cy="50" r="44" fill="url(#wood)" stroke="#4e3019" stroke-width="5"/>',
            '<path d="M14 42 A37 37 0 0 1 42 14" fill="none" stroke="#fff" stroke-width="4" stroke-opacity=".45" stroke-linecap="round"/>',
            f'<path d="{crust}" stroke="#8b5b33" stroke-width="3" stroke-linecap="round"/>', '<circle cx="50" cy="50" r="36" fill="#fbf1da"/>'] + places)
        write(f"Obstacles/PieSlice{slices}", 100, 100, [f'<path d="{wedge(slices, 3, 33)}" fill="#fff"/>'])
        write(f"Obstacles/PieShade{slices}", 100, 100, [f'<path d="{wedge(slices, 3, 33)}" fill="none" stroke="#fff" stroke-width="4.5" stroke-linejoin="round"/>'])


# ---- The ways of the companion and its rival. They join where they leave a cell, so they go a little beyond it.

SIDES = {"left": (-1, 50), "right": (101, 50), "top": (50, -1), "bottom": (50, 101)}
GROUNDS = {
    # edge, ground, light, shade
    "dirt": ("#5f4a24", "#dcc085", "#f4e3b5", "#a98b52"),
    "grass": ("#33451f", "#94b06a", "#cfe0a0", "#64814a"),
}


def line(path, color, width, moved=0, opacity=1):
    return (f'<path d="{path}" fill="none" stroke="{color}" stroke-width="{width}" stroke-opacity="{opacity}" stroke-linecap="round" '
            f'stroke-linejoin="round" transform="translate({moved} {moved})"/>')


def way(ground, ends, path):
    edge, middle, light, deep = GROUNDS[ground]
    # A ground is 58 wide. Its light comes from above left.
    picture = [line(path, edge, 62.5), line(path, deep, 53.5), line(path, light, 50, -1.5), line(path, middle, 46)]
    for x, y in ((44, 40), (61, 52), (42, 61)):
        if ground == "dirt":
            picture.append(f'<ellipse cx="{x}" cy="{y}" rx="4.6" ry="2.6" fill="{deep}" fill-opacity=".6"/>')
        else:
            picture.append(f'<path d="M{x - 4} {y - 3} L{x} {y + 2} L{x + 4} {y - 3}" fill="none" stroke="{deep}" stroke-width="2.8" stroke-linecap="round"/>')
    write(f"Ways/{ground}_way_{ends}", 100, 100, picture)


def ways():
    names = list(SIDES)
    for ground in GROUNDS:
        way(ground, "start", "M50 50H50.1")
        for i, first in enumerate(names):
            x, y = SIDES[first]
            way(ground, f"{first}_end", f"M{x} {y}L50 50")
            for second in names[i + 1:]:
                way(ground, f"{first}_{second}", f"M{x} {y}Q50 50 {SIDES[second][0]} {SIDES[second][1]}")


# ---- A bough with large leaves. Many of them close over the screen when it changes.

def bough():
    width, height, root = 620, 440, (10, 220)
    content = [fall("old", "#4da844", "#1d6b38", -90, 90), fall("green", "#86cf60", "#2f8f42", -90, 90), fall("young", "#b9e583", "#57b248", -90, 90),
               f'<path d="M{root[0]} {root[1]} C180 190 340 250 520 214" fill="none" stroke="#6b4423" stroke-width="13" stroke-linecap="round"/>']
    # x and y of the stalk, degrees, size: the leaves behind come first, the tip last.
    leaves = [(60, 206, -62, 1.15, "old"), (70, 216, 58, 1.15, "old"), (170, 206, -78, 1.2, "old"), (176, 214, 74, 1.2, "old"),
              (290, 226, -66, 1.2, "old"), (296, 230, 66, 1.2, "old"), (120, 206, -34, 1.2, "green"), (128, 212, 34, 1.2, "green"),
              (236, 218, -38, 1.25, "green"), (244, 222, 40, 1.25, "green"), (372, 230, -44, 1.2, "green"), (380, 230, 44, 1.15, "green"),
              (30, 212, -12, 1.1, "young"), (300, 226, -10, 1.2, "young"), (440, 222, -26, 1.05, "young"), (446, 220, 22, 1.05, "young")]
    for x, y, turn, size, tone in leaves:
        content.append(f'<g transform="translate({x} {y}) rotate({turn}) scale({size})">'
                       f'<path d="M0 0 C18 -56 82 -66 142 0 C82 66 18 56 0 0Z" fill="url(#{tone})" stroke="#14522b" stroke-width="4.5" stroke-linejoin="round"/>'
                       f'<path d="M12 0 H118 M40 0 L62 -24 M40 0 L62 24 M72 0 L92 -18 M72 0 L92 18" fill="none" stroke="#f0fbd0" stroke-opacity=".35" stroke-width="4" stroke-linecap="round"/></g>')
    write("Effects/Bough", width, height, content, f' data-pivot="{number(root[0] / width)} 0.5"')


# ---- A sea of fog, seen from above. It goes on beyond its edges.

def mist():
    size, chance = 640, random.Random(7)
    content = ['<radialGradient id="puff" gradientUnits="userSpaceOnUse" cx="-10" cy="-22" r="92"><stop offset="0" stop-color="#ffffff"/>'
               '<stop offset=".5" stop-color="#fafefd"/><stop offset=".78" stop-color="#e9f5f3" stop-opacity=".9"/><stop offset="1" stop-color="#dceeeb" stop-opacity="0"/></radialGradient>',
               f'<rect width="{size}" height="{size}" fill="#e3f2ef"/>']
    # In heaps: a large puff, with smaller ones before it.
    puffs = []
    for _ in range(24):
        x, y, large = chance.uniform(0, size), chance.uniform(0, size), chance.uniform(1, 1.5)
        heap = [(0, 0, large)] + [(side * chance.uniform(45, 90), chance.uniform(12, 40), large * chance.uniform(.45, .75)) for side in (-1, 1, -.3, .4)]
        puffs += [(y + below + up * size, x + aside + left * size, scale) for aside, below, scale in heap for up in (-1, 0, 1) for left in (-1, 0, 1)]
    # The nearer ones lie before the others.
    for y, x, scale in sorted(puffs):
        if -110 < x < size + 110 and -110 < y < size + 110:
            content.append(f'<circle r="72" transform="translate({number(x)} {number(y)}) scale({scale:.2f})" fill="url(#puff)"/>')
    write("World/Mist", size, size, content, ' data-wrap="repeat" data-edges="soft"')


if __name__ == "__main__":
    pieces()
    covers()
    brooks()
    pies()
    interface()
    ways()
    bough()
    mist()
