#!/usr/bin/env python3
"""Packs files into a resource archive: pack_resources.py ARCHIVE FILE...

Each file becomes a resource with its name, without the extension. The format is that of
src/library/resource_archive.h; without files there is no archive, and the result is empty.
"""
import pathlib
import struct
import sys
import zlib
from xml.sax.saxutils import quoteattr


def main():
    archive, *files = map(pathlib.Path, sys.argv[1:])
    if not files:
        return archive.write_bytes(b"")
    index = ['<?xml version="1.0" encoding="utf-8"?><archive><resources>']
    data = b""
    for path in sorted(files):
        content = zlib.compress(path.read_bytes(), 9)
        index.append(f'<resource id={quoteattr(path.stem)} compressed="1" '
                     f'offset="{len(data)}" size="{len(content)}"/>')
        data += content
    index.append("</resources></archive>")
    packed = zlib.compress("".join(index).encode(), 9)
    header = struct.pack("<3I", 0, len(packed), len(data))
    archive.write_bytes(header + packed + data)


if __name__ == "__main__":
    main()
