#!/usr/bin/env python3
"""Holds every #include under src/ against the rooms that a room may use: check_arrows.py ROOMS

ROOMS is the file that configuring writes from the rooms in CMakeLists.txt, a line "room: what it may
use" for each. A room may include its own headers, too. Headers of the operating system are free in
platform/ alone; a few libraries are free where they are used.
"""
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent / "src"

# Headers that belong to the operating system although their names have no folder.
SYSTEM = re.compile(
    r"^(sys/|netinet/|arpa/|net/|linux/|X11/|xcb/|xkbcommon/|unistd|fcntl|dlfcn|pthread|poll|netdb|"
    r"signal\.h|spawn|dirent|pwd|sched|semaphore\.h|ftw|glob\.h|termios)")
INCLUDE = re.compile(r'^\s*#\s*include\s*([<"])([^>"]+)[>"]')


def read_rooms(path):
    lines = pathlib.Path(path).read_text().splitlines()
    return {room: uses.split() for room, uses in (line.split(":") for line in lines)}


def room_of(path, rooms):
    """The most specific room that holds a path relative to src/."""
    return next((str(folder) for folder in pathlib.PurePosixPath(path).parents if str(folder) in rooms),
                None)


def main():
    rooms = read_rooms(sys.argv[1])
    faults = []
    for source in sorted(ROOT.rglob("*")):
        if source.suffix not in (".h", ".cpp", ".inc"):
            continue
        name = source.relative_to(ROOT).as_posix()
        room = room_of(name, rooms)
        if room is None:
            faults.append(f"src/{name}: lies in no known room")
            continue
        for number, line in enumerate(source.read_text().splitlines(), 1):
            match = INCLUDE.match(line)
            if not match:
                continue
            quote, header = match.groups()
            place = f"src/{name}:{number}"
            if quote == "<":
                if room != "platform" and SYSTEM.match(header):
                    faults.append(f"{place}: only platform/ may include <{header}>")
                continue
            if not (ROOT / header).exists():
                faults.append(f'{place}: "{header}" is not a path below src/')
                continue
            target = room_of(header, rooms)
            if target != room and target not in rooms[room]:
                faults.append(f"{place}: {room}/ may not use {target}/")
    print("\n".join(faults) if faults else "Every include follows the allowed arrows.")
    return 1 if faults else 0


if __name__ == "__main__":
    sys.exit(main())
