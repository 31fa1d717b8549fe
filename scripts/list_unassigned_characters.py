#!/usr/bin/env python3
"""Writes gs/data/unassigned_characters.h, from the Unicode tables that come with Python."""
import pathlib
import sys
import textwrap
import unicodedata

unassigned = [unicodedata.category(chr(code)) == "Cn" for code in range(sys.maxunicode + 1)]
turns = [code for code in range(1, len(unassigned)) if unassigned[code] != unassigned[code - 1]]
numbers = textwrap.fill(", ".join(f"0x{code:X}" for code in turns), 120, initial_indent="    ", subsequent_indent="    ")

target = pathlib.Path(__file__).resolve().parent.parent / "gs/data/unassigned_characters.h"
target.write_text(f"""#pragma once
// Made by scripts/list_unassigned_characters.py.
// clang-format off

namespace gs::data {{

// Where Unicode {unicodedata.unidata_version} turns from assigned characters to unassigned ones, and back.
inline constexpr char32_t unassignedTurns[] = {{
{numbers}}};
}}
""", encoding="utf-8")
