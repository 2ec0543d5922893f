#!/usr/bin/env python3
"""Holds every #include under src/ against the rooms that a room may use.

A room may include its own headers and those of the rooms listed for it. Headers of the operating
system are free in platform/ alone; a few libraries are free where they are used.
"""
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent / "src"

MAY_USE = {
    "platform": [],
    "core": ["io", "platform"],
    "io": ["core", "platform"],
    "presets": ["core", "io"],
    "presets/window": ["presets", "core", "io", "platform", "dsp", "vector", "gui"],
    "vector": [],
    "dsp": ["vector", "presets", "core", "io"],
    "gui": ["dsp", "vector", "presets", "core", "io", "platform"],
    "plugin": ["dsp", "vector", "presets", "core", "io", "platform"],
    "plugin/editor": ["plugin", "gui", "dsp", "vector", "presets", "core", "io", "platform"],
    "effect": ["plugin", "dsp", "vector", "core", "io"],
    "effect/editor": ["effect", "gui", "plugin", "dsp", "vector", "core", "io"],
    "shell": ["effect", "effect/editor", "gui", "plugin", "plugin/editor", "presets",
              "presets/window", "dsp", "vector", "core", "io", "platform"],
    "module": ["shell", "effect", "effect/editor", "gui", "plugin", "plugin/editor", "presets",
               "presets/window", "dsp", "vector", "core", "io", "platform"],
}

# Headers that belong to the operating system although their names have no folder.
SYSTEM = re.compile(
    r"^(sys/|netinet/|arpa/|net/|linux/|X11/|unistd|fcntl|dlfcn|pthread|poll|netdb|signal\.h|spawn|"
    r"dirent|pwd|sched|semaphore\.h|ftw|glob\.h|termios)")
INCLUDE = re.compile(r'^\s*#\s*include\s*([<"])([^>"]+)[>"]')


def room_of(path):
    """The most specific room that holds a path relative to src/."""
    parts = pathlib.PurePosixPath(path).parts
    for name in ("/".join(parts[:2]), parts[0]):
        if name in MAY_USE:
            return name
    return None


def main():
    faults = []
    for source in sorted(ROOT.rglob("*")):
        if source.suffix not in (".h", ".cpp", ".inc"):
            continue
        name = source.relative_to(ROOT).as_posix()
        room = room_of(name)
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
            target = room_of(header)
            if target != room and target not in MAY_USE[room]:
                faults.append(f"{place}: {room}/ may not use {target}/")
    print("\n".join(faults) if faults else "Every include follows the allowed arrows.")
    return 1 if faults else 0


if __name__ == "__main__":
    sys.exit(main())
