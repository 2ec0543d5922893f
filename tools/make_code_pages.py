#!/usr/bin/env python3
"""Writes src/io/files/code_pages.inc: the names of every single-byte encoding and what its upper half means.

Python's codecs follow the newest edition of each standard. Three pages keep an older one, because files
that name them were written with it.
"""
import pathlib

UNDEFINED = 0xFFFD
PAGES = [
    ("koi8_r", ["KOI8-R"]),
    ("koi8_u", ["KOI8-U", "KOI8-RU"]),
    ("iso8859_2", ["ISO-8859-2", "latin2", "iso-ir-101"]),
    ("iso8859_3", ["ISO-8859-3", "latin3", "iso-ir-109"]),
    ("iso8859_4", ["ISO-8859-4", "latin4", "iso-ir-110"]),
    ("iso8859_5", ["ISO-8859-5", "cyrillic", "iso-ir-144"]),
    ("iso8859_6", ["ISO-8859-6", "ISO-8859-6-I", "ECMA-114", "ASMO-708", "arabic", "iso-ir-127"]),
    ("iso8859_7", ["ISO-8859-7", "ECMA-118", "greek", "iso-ir-126"]),
    ("iso8859_8", ["ISO-8859-8", "ISO 8859-8-I", "iso-ir-138", "hebrew"]),
    ("iso8859_9", ["ISO-8859-9", "iso-ir-148", "latin5"]),
    ("iso8859_10", ["ISO-8859-10", "iso-ir-157", "latin6", "ISO-8859-10:1992"]),
    ("iso8859_13", ["ISO-8859-13"]),
    ("iso8859_14", ["ISO-8859-14", "iso-ir-199", "latin8", "iso-celtic"]),
    ("iso8859_16", ["ISO-8859-16", "iso-ir-226", "latin10"]),
    ("cp850", ["IBM850", "CP850"]),
    ("cp874", ["IBM874", "CP874"]),
    ("cp866", ["IBM866", "CP866"]),
    ("cp1250", ["windows-1250", "CP1250"]),
    ("cp1251", ["windows-1251", "CP1251"]),
    ("cp1252", ["windows-1252", "CP1252", "ISO-8859-1"]),
    ("cp1253", ["windows-1253", "CP1253"]),
    ("cp1254", ["windows-1254", "CP1254"]),
    ("cp1255", ["windows-1255", "CP1255"]),
    ("cp1256", ["windows-1256", "CP1256"]),
    ("cp1257", ["windows-1257", "CP1257"]),
    ("cp1258", ["windows-1258", "CP1258"]),
    ("mac_roman", ["Apple Roman"]),
    ("hp_roman8", ["roman8", "hp-roman8"]),
]
OLDER_EDITIONS = {
    "iso8859_7": {0xA4: UNDEFINED, 0xA5: UNDEFINED, 0xAA: UNDEFINED},
    "iso8859_8": {0xAF: 0x203E, 0xFD: UNDEFINED, 0xFE: UNDEFINED},
    "hp_roman8": {byte: UNDEFINED for byte in range(0x80, 0xA0)},
}


def meaning(codec, byte):
    older = OLDER_EDITIONS.get(codec, {})
    return older.get(byte, ord(bytes([byte]).decode(codec, "replace")))


lines = ["// Written by tools/make_code_pages.py."]
for codec, names in PAGES:
    lines.append("{{" + ", ".join(f'"{name}"' for name in names) + "},")
    units = [f"0x{meaning(codec, byte):04X}" for byte in range(0x80, 0x100)]
    rows = [", ".join(units[start:start + 12]) for start in range(0, 128, 12)]
    lines.append(" {" + ",\n  ".join(rows) + "}},")
target = pathlib.Path(__file__).resolve().parent.parent / "src/io/files/code_pages.inc"
target.write_text("\n".join(lines) + "\n")
