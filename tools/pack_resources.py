#!/usr/bin/env python3
"""Packs files into a resource archive: pack_resources.py ARCHIVE FILE...

Each file becomes a resource with its name, without the extension. Without files there is no archive, and
the result is empty.
"""
import pathlib
import struct
import sys
import xml.etree.ElementTree as ET
import zlib


def write_archive(path, index, resources):
    """Writes the archive format of src/library/resource_archive.h.

    `index` is the root of the index document. A resource is a name, its bytes, whether to compress them,
    and a dictionary of what else its element says.
    """
    entries = ET.SubElement(index, "resources")
    data = b""
    for name, content, compress, more in resources:
        if compress:
            content = zlib.compress(content, 9)
        ET.SubElement(entries, "resource", id=name, compressed=str(int(compress)), offset=str(len(data)),
                      size=str(len(content)), **more)
        data += content
    packed = zlib.compress(ET.tostring(index, encoding="utf-8", xml_declaration=True), 9)
    path.write_bytes(struct.pack("<3I", 0, len(packed), len(data)) + packed + data)


def main():
    archive, *files = map(pathlib.Path, sys.argv[1:])
    if not files:
        return archive.write_bytes(b"")
    write_archive(archive, ET.Element("archive"),
                  [(path.stem, path.read_bytes(), True, {}) for path in sorted(files)])


if __name__ == "__main__":
    main()
