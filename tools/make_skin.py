#!/usr/bin/env python3
"""Draws a skin and packs it into a style file: make_skin.py SKIN.ini STYLE.yrf

Beside the .ini file, which names the colours, lie the definition (skin.xml) and the pictures (*.svg);
rsvg-convert draws them. Each <symbol> becomes an image of the size of its viewBox.
"""
import configparser
import copy
import pathlib
import re
import struct
import subprocess
import sys
import xml.etree.ElementTree as ET
import zlib

from pack_resources import write_archive

FONTS = {"sans": "DejaVuSansCondensed.ttf", "sansbold": "DejaVuSansCondensed-Bold.ttf",
         "sansitalic": "DejaVuSansCondensed-Oblique.ttf"}
FONT_FOLDER = pathlib.Path("/usr/share/fonts/truetype/dejavu")
SVG = "http://www.w3.org/2000/svg"


# ---- Colours. The arithmetic is that of the style, which recolours each picture when it loads it.

def hue_and_saturation(red, green, blue):
    top = max(red, green, blue)
    spread = top - min(red, green, blue)
    if spread == 0:
        return 0, 0
    if red == top:
        hue = int((green - blue) * 255 / (6 * spread))
    elif green == top:
        hue = int((blue - red) * 255 / (6 * spread)) + 85
    else:
        hue = int((red - green) * 255 / (6 * spread)) + 170
    return hue & 255, spread * 255 // top


def from_hsv(hue, saturation, value):
    if saturation == 0:
        return value, value, value
    sector, part = hue * 1530 // 65280, 6 * hue % 256
    low = (255 - saturation) * (value + 1) >> 8
    falling = (255 - ((saturation + 1) * part >> 8)) * (value + 1) >> 8
    rising = (255 - ((255 - part) * (saturation + 1) >> 8)) * (value + 1) >> 8
    return [(value, rising, low), (falling, value, low), (low, value, rising), (low, falling, value),
            (rising, low, value), (value, low, falling)][sector]


class Palette:
    """The colours of a skin, by name."""

    def __init__(self, skin, main_colours):
        self.colours = {name: self.parse(text) for name, text in skin["colours"].items()}
        self.main = main_colours

    @staticmethod
    def parse(text):
        """Gives ((red, green, blue), main colour, weight, alpha)."""
        if "/" not in text:
            return tuple(bytes.fromhex(text)), 0, 0, 255
        grey, main, weight, *alpha = map(int, text.split("/"))
        return (grey,) * 3, main, weight, *(alpha or [255])

    def recolour(self, colour, main, weight):
        """What the style makes of a colour with the main colours of the first start."""
        red, green, blue, alpha = self.main[main]
        weight = (alpha + 1) * weight >> 8
        target = from_hsv(*hue_and_saturation(red, green, blue), max(colour))
        return tuple(c * (255 - weight) + t * weight >> 8 for c, t in zip(colour, target))

    def final(self, name):
        colour, main, weight, _ = self.colours[name]
        return self.recolour(colour, main, weight) if weight else colour

    def source(self, name, main, weight):
        """What to paint so that it comes out right in a picture that follows a main colour."""
        colour, own_main, own_weight, _ = self.colours[name]
        if weight == 0 or (own_main, own_weight) == (main, weight):
            return colour if weight else self.final(name)
        wanted = self.final(name)
        red, green, blue, alpha = self.main[main]
        tint, share = hue_and_saturation(red, green, blue), 255 - ((alpha + 1) * weight >> 8)
        candidates = []
        for value in range(256):
            target = from_hsv(*tint, value)
            mixed = [(256 * w + 128 - t * (255 - share)) // max(share, 1) for w, t in zip(wanted, target)]
            candidates.append(tuple(min(max(c, 0), value) for c in mixed))
        return min(candidates, key=lambda c: sum(
            (a - b) ** 2 for a, b in zip(self.recolour(c, main, weight), wanted)))


def hexadecimal(colour, alpha=255):
    return bytes(colour).hex().upper() + (f"{alpha:02X}" if alpha < 255 else "")


# ---- Pictures

class Sheet:
    """All symbols of the SVG files, drawn side by side."""
    WIDTH = 256
    GAP = 4  # room for halos

    def __init__(self, folder, fill_in, palette, halo):
        self.palette = palette
        self.root = ET.Element(f"{{{SVG}}}svg")
        self.follows = {}
        self.cells = {}
        for path in sorted(folder.glob("*.svg")):
            for element in ET.fromstring(fill_in(path.read_text())):
                self.paint(element, None)
                self.root.append(element)
        self.root.append(ET.fromstring(
            f'<filter xmlns="{SVG}" id="halo" color-interpolation-filters="sRGB" '
            f'filterUnits="userSpaceOnUse" x="-2" y="-2" width="36" height="36">'
            f'<feGaussianBlur in="SourceAlpha" stdDeviation="1"/>'
            f'<feComponentTransfer><feFuncA type="linear" slope="{halo}"/></feComponentTransfer>'
            f'<feMerge><feMergeNode/><feMergeNode in="SourceGraphic"/></feMerge></filter>'))

    def paint(self, element, base):
        """Puts real colours in place of names, for an element and all below it."""
        name = element.attrib.pop("follows", None)
        if name:
            base = self.palette.colours[name][1:3]
        if element.tag == f"{{{SVG}}}symbol":
            self.follows[element.get("id")] = base
        for child in list(element):
            self.paint(child, base)
        for key in ("fill", "stroke", "color"):
            names = element.get(key, "").split()
            if not names or names[0] not in self.palette.colours:
                continue
            colours = ["#" + hexadecimal(self.palette.source(name, *(base or (0, 0)))) for name in names]
            if len(colours) == 2:
                gradient = f"gradient{len(self.root)}"
                self.root.append(ET.fromstring(
                    f'<linearGradient xmlns="{SVG}" id="{gradient}" x2="0" y2="1"><stop stop-color="{colours[0]}"/>'
                    f'<stop offset="1" stop-color="{colours[1]}"/></linearGradient>'))
                colours = [f"url(#{gradient})"]
            element.set(key, colours[0])

    def place(self, doubled):
        """Arranges the symbols, and those in `doubled` once more in twice the size, as "name@2".

        A dark skin has each icon in a second colour, as "displayicon…", for its displays, which are light."""
        x = y = row = 0
        symbols = {symbol.get("id"): symbol for symbol in self.root.iter(f"{{{SVG}}}symbol")}
        names = [*symbols, *(f"{name}@2" for name in doubled)]
        if "displayicon" in self.palette.colours:
            names += ["display" + name for name in names if name.startswith("icon")]
        for name in names:
            on_display = name.startswith("displayicon")
            symbol, _, scale = (name.removeprefix("display") if on_display else name).partition("@")
            scale = int(scale or 1)
            width, height = (scale * int(side) for side in symbols[symbol].get("viewBox").split()[2:])
            if x + width > self.WIDTH:
                x, y, row = 0, y + row + self.GAP, 0
            self.cells[name] = x, y, width, height, symbols[symbol].get("hot")
            use = {"href": "#" + symbol, "width": str(width), "height": str(height),
                   "transform": f"translate({x} {y})"}
            if on_display:
                use["color"] = "#" + hexadecimal(self.palette.final("displayicon"))
            elif symbol.startswith("icon"):
                use["color"] = "#" + hexadecimal(self.palette.final("icon"))
                use["filter"] = "url(#halo)"
            for style in ("border", "core") if symbol.startswith("cursor") else ("",):
                ET.SubElement(self.root, f"{{{SVG}}}use", {**use, "class": style})
            x, row = x + width + self.GAP, max(row, height)
        self.root.set("width", str(self.WIDTH))
        self.root.set("height", str(y + row))

    def draw(self, doubled):
        """Yields each symbol's name, its TGA file and its hot spot."""
        self.place(doubled)
        png = subprocess.run(["rsvg-convert"], input=ET.tostring(self.root), stdout=subprocess.PIPE,
                             check=True).stdout
        rows = read_png(png)
        for name, (x, y, width, height, hot) in self.cells.items():
            pixels = bytearray()
            for row in rows[y:y + height]:
                cell = row[4 * x:4 * (x + width)]
                cell[0::4], cell[2::4] = cell[2::4], cell[0::4]
                pixels += cell
            # Uncompressed true colour, 32 bits with 8 of alpha, the top row first.
            header = struct.pack("<3B5x4H2B", 0, 0, 2, 0, 0, width, height, 32, 0x28)
            yield name, header + pixels, hot


def read_png(data):
    """The rows of an RGBA picture as rsvg-convert writes it."""
    width, height = struct.unpack(">II", data[16:24])
    packed, position = b"", 8
    while position < len(data):
        length, kind = struct.unpack(">I4s", data[position:position + 8])
        if kind == b"IDAT":
            packed += data[position + 8:position + 8 + length]
        position += length + 12
    raw = zlib.decompress(packed)
    rows, above = [], bytearray(4 * width)
    for start in range(0, height * (4 * width + 1), 4 * width + 1):
        method, row = raw[start], bytearray(raw[start + 1:start + 4 * width + 1])
        for i in range(4 * width):
            left, corner = (row[i - 4], above[i - 4]) if i >= 4 else (0, 0)
            up = above[i]
            if method == 4:
                guess = left + up - corner
                near = min((abs(guess - left), 0, left), (abs(guess - up), 1, up), (abs(guess - corner), 2, corner))[2]
            else:
                near = (0, left, up, (left + up) // 2)[method]
            row[i] = row[i] + near & 255
        rows.append(row)
        above = row
    return rows


# ---- The definition

def expand(element):
    """Writes out elements that are "like" an earlier one beside them, or "for" several names."""
    done = {}
    for child in list(element):
        model = done.get(child.attrib.pop("like", None))
        if model is not None:
            child.attrib = {**model.attrib, **child.attrib}
            child.extend(copy.deepcopy(list(model)))
        names = child.attrib.pop("for", "").split()
        for name in names:
            ET.SubElement(element, name, child.attrib)
        if names:
            element.remove(child)
        done[child.tag] = child
        expand(child)


def colour(element, palette, follows, inherited=None):
    """Puts the colours of "fill" and "frame" into a state, and tells what its pictures follow."""
    names = [element.attrib.pop("fill", None), element.attrib.pop("frame", None)]
    base = inherited
    if "id" in element.attrib:
        base = follows.get(element.get("id").partition("@")[0])
    elif any(names):
        base = palette.colours[names[0] or names[1]][1:3]
    if base != inherited:
        if inherited and inherited[1]:
            element.set(f"changecolortomain{inherited[0]}", "0")
        if base and base[1]:
            element.set(f"changecolortomain{base[0]}", str(base[1]))
    for key, name in zip(("color", "rectanglecolor"), names):
        if name:
            element.set(key, hexadecimal(palette.source(name, *base), palette.colours[name][3]))
    for child in element:
        colour(child, palette, follows, base)


def main():
    skin_path, style_path = map(pathlib.Path, sys.argv[1:])
    folder = skin_path.parent
    skin = configparser.ConfigParser()
    skin.read_string(skin_path.read_text())
    definition = (folder / "skin.xml").read_text()
    main_colours = [tuple(bytes.fromhex(text)) for text in re.findall(r'maincolor\d="(\w+)"', definition)]
    palette = Palette(skin, main_colours)

    def fill_in(text):
        values = {**{name: hexadecimal(palette.final(name)) for name in palette.colours}, **skin["values"]}
        return re.sub(r"\{(\w+)\}", lambda match: values[match[1]], text)

    sheet = Sheet(folder, fill_in, palette, skin["values"]["iconhalo"])
    root = ET.fromstring(fill_in(definition).encode())
    expand(root)
    colour(root, palette, sheet.follows)

    resources = []
    # The style enlarges these by itself, and looks for better ones first.
    enlarged = ("icon", "bitmap", "check", "radio", "row", "knob", "rotatordot")
    doubled = [name for name in sheet.follows if name.startswith(enlarged) and name != "knobsize"]
    doubled += ["hscrollbar", "vscrollbar"]
    doubled += dict.fromkeys(re.findall(r'"(\w+)@2"', definition))
    for name, image, hot in sheet.draw(doubled):
        more = dict(zip(("hotx", "hoty"), hot.split())) if hot else {}
        resources.append((name, image, True, more))
    # Fonts are read where they lie, so they can't be compressed.
    resources += [(name, (FONT_FOLDER / file).read_bytes(), False, {}) for name, file in FONTS.items()]
    style_path.parent.mkdir(parents=True, exist_ok=True)
    write_archive(style_path, root, resources)


if __name__ == "__main__":
    main()
