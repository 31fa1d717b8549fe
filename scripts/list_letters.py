#!/usr/bin/env python3
"""Writes gs/expr/letters.h, from the Unicode tables that come with Python."""
import pathlib
import sys
import textwrap
import unicodedata

categories = [unicodedata.category(chr(code)) for code in range(sys.maxunicode + 1)]


def turns(belongs):
    """Where characters begin and cease to belong."""
    found = [code for code in range(1, len(categories)) if belongs(categories[code]) != belongs(categories[code - 1])]
    numbers = ", ".join(f"0x{code:X}" for code in found)
    return textwrap.fill(numbers, 120, initial_indent="    ", subsequent_indent="    ")


target = pathlib.Path(__file__).resolve().parent.parent / "gs/expr/letters.h"
target.write_text(f"""#pragma once
// Made by scripts/list_letters.py.
// clang-format off

namespace gs::expr {{

// Where Unicode {unicodedata.unidata_version} turns to the letters of all alphabets, and back to other characters.
inline constexpr char32_t letterTurns[] = {{
{turns(lambda category: category.startswith("L"))}}};

// The same for decimal digits.
inline constexpr char32_t digitTurns[] = {{
{turns(lambda category: category == "Nd")}}};
}}
""", encoding="utf-8")
