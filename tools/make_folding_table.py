#!/usr/bin/env python3
"""Writes src/text/folding_table.inc: accented characters and the base letter that each folds to.

The table covers what Unicode 4.1 decomposed; the Balinese script came later and stays out, so that names
compare alike on every version of the system.
"""
import pathlib
import unicodedata


def folds(code):
    if code == 0x0344 or 0xAC00 <= code <= 0xD7A3 or 0x1B06 <= code <= 0x1B43:
        return False
    mapping = unicodedata.decomposition(chr(code))
    return bool(mapping) and not mapping.startswith("<") and len(mapping.split()) >= 2


pairs = [(code, ord(unicodedata.normalize("NFD", chr(code))[0]))
         for code in range(0xC0, 0x10000) if folds(code)]
assert len(pairs) == 988, len(pairs)

lines = ["// Written by tools/make_folding_table.py."]
for start in range(0, len(pairs), 5):
    lines.append("".join(f"{{0x{c:04X}, 0x{b:04X}}}, " for c, b in pairs[start:start + 5]).rstrip())
target = pathlib.Path(__file__).resolve().parent.parent / "src/text/folding_table.inc"
target.write_text("\n".join(lines) + "\n")
