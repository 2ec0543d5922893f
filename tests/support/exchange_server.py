#!/usr/bin/env python3
"""Plays the makers' server for the plug-in, on this machine alone.

    exchange_server.py [--port 8099] [--mood good] [--version 7.11] [--multiplier 1] [--presets FILE]

It checks what the plug-in sends by its own reading of the protocol. Each request is one line of JSON on the
standard output: the path, the fields, what is wrong with it, and the names of presets that came with it. GET
/mood?garbage changes the mood while it runs:

    good       answers as it should          silent     says nothing before the mood changes
    drip       a byte a second               error      500
    elsewhere  redirects to /stolen on port + 1, where it notes whatever arrives
    garbage    random bytes                  zeros      a zlib stream that unpacks to 1 GB of zeros
"""
import argparse
import datetime
import hashlib
import http.server
import json
import random
import re
import select
import socketserver
import threading
import time
import unicodedata
import urllib.parse
import xml.etree.ElementTree as ElementTree
import zlib

PRESETS = """<?xml version="1.0" encoding="utf-8"?>
<presets><preset name="Sent by a friend" ExchangeIndex="3" parametergain="-1.5"/></presets>"""


def parse_form(text):
    """The fields in their order; the values are percent-encoded UTF-8."""
    fields = [part.split("=", 1) for part in text.split("&")] if text else []
    return [(name, urllib.parse.unquote(value, errors="strict")) for name, value in fields]


def without_accents(text):
    """What is hashed of a text: the low 8 bits of each UTF-16 unit, and of letters those without an accent."""
    units = memoryview(text.encode("utf-16-le")).cast("H")
    return bytes(ord(unicodedata.normalize("NFD", chr(unit))[0]) & 0xFF for unit in units)


def unpack(digits, fault):
    """An XML document from upper-case hexadecimal digits."""
    if not re.fullmatch("([0-9A-F]{2})+", digits):
        fault("not upper-case hexadecimal")
    return bytes.fromhex(digits)


class Server(socketserver.ThreadingMixIn, http.server.HTTPServer):
    daemon_threads = True
    allow_reuse_address = True


class Handler(http.server.BaseHTTPRequestHandler):
    settings = None

    def do_GET(self):
        self.handle_request("")

    def do_POST(self):
        self.handle_request(self.rfile.read(int(self.headers["Content-Length"])).decode("ascii"))

    def handle_request(self, body):
        address = urllib.parse.urlsplit(self.path)
        if address.path == "/mood":
            self.settings.mood = address.query
            return self.answer(b"")
        note = {"line": self.requestline, "faults": []}
        fault = note["faults"].append
        try:
            reply = self.read_request(address, body, note, fault)
        except Exception as error:  # whatever it is, the plug-in has caused it
            fault(repr(error))
            reply = b"ERROR"
        print(json.dumps(note), flush=True)
        self.answer_in_mood(reply)

    def read_request(self, address, body, note, fault):
        if self.request_version != "HTTP/1.0":
            fault("version")
        fields = parse_form(body or address.query)
        note["fields"] = {name: value[:200] for name, value in fields}
        names = [name for name, _ in fields]
        values = dict(fields)
        if body and self.headers["Content-Type"] != "application/x-www-form-urlencoded":
            fault("content type")
        if address.path == "/updatecheck.php":
            if fields != [("cmd", "check"), ("product", "YCorvane")]:
                fault("fields")
            return f"OK\n{self.settings.version}\n".encode()
        if address.path == "/yonlinepresetexchange.php":
            if values["id"] != "YCorvane" or names[:2] != ["id", "cmd"]:
                fault("fields")
            if values["cmd"] == "receive":
                return zlib.compress(self.settings.presets.encode())
            root = ElementTree.fromstring(zlib.decompress(unpack(values["data"], fault)))
            note["presets"] = [preset.get("name") for preset in root.iter("preset")]
            note["root"] = dict(root.attrib)
            return b"OK"
        if address.path == "/submitnoteprog.php":
            self.read_note(fields, names, values, note, fault)
            return b""
        fault("path")
        return b""

    def read_note(self, fields, names, values, note, fault):
        if names not in (["email", "text", "subject", "hash"],
                         ["email", "text", "subject", "hash", "attachementname", "attachementhex"]):
            fault("fields")
        year = datetime.datetime.now(datetime.timezone.utc).year
        check = (year * self.settings.multiplier + 2**31) % 2**32 - 2**31
        text = f"{check}{values['subject']}{values['email']}"
        if values["hash"] != hashlib.md5(without_accents(text)).hexdigest().upper():
            fault("hash")
        if values["subject"] not in ("YCORVANE (PROG)", "YCORVANE (PRESET)"):
            fault("subject")
        if "attachementhex" in values:
            root = ElementTree.fromstring(unpack(values["attachementhex"], fault))
            if [root.tag] + [child.tag for child in root] != ["TESTINGPRESET", "preset", "AUTHOR"]:
                fault("document")
            note["presets"] = [root[0].get("name")]
            note["author"] = [dict(root[1].attrib), root[1].text]

    # ---- Answers

    def answer(self, body, status=200, headers=()):
        self.send_response_only(status)
        for name, value in headers:
            self.send_header(name, value)
        self.end_headers()
        self.wfile.write(body)

    def has_hung_up(self):
        return select.select([self.connection], [], [], 0)[0] and not self.connection.recv(1)

    def answer_in_mood(self, reply):
        while self.settings.mood == "silent" and not self.has_hung_up():
            time.sleep(0.05)
        mood = self.settings.mood
        try:
            if mood == "good" or self.server.server_port != self.settings.port:
                self.answer(reply)
            elif mood == "drip":
                for byte in b"HTTP/1.0 200 OK\r\n\r\n" + bytes(3600):
                    self.wfile.write(bytes([byte]))
                    time.sleep(1)
            elif mood == "error":
                self.answer(b"", 500)
            elif mood == "elsewhere":
                there = f"http://127.0.0.1:{self.settings.port + 1}/stolen"
                self.answer(b"", 302, [("Location", there)])
            elif mood == "garbage":
                self.answer(random.randbytes(100_000))
            elif mood == "zeros":
                packer = zlib.compressobj()
                self.answer(b"".join(packer.compress(bytes(2**20)) for _ in range(1024)) + packer.flush())
        except OSError:
            pass  # it has hung up


def main():
    parser = argparse.ArgumentParser()
    parser.add_argument("--port", type=int, default=8099)
    parser.add_argument("--mood", default="good")
    parser.add_argument("--version", default="7.11")
    parser.add_argument("--multiplier", type=int, default=1)
    parser.add_argument("--presets", type=argparse.FileType(), help="what it offers, as XML")
    settings = parser.parse_args()
    settings.presets = settings.presets.read() if settings.presets else PRESETS
    Handler.settings = settings
    other = Server(("127.0.0.1", settings.port + 1), Handler)
    threading.Thread(target=other.serve_forever, daemon=True).start()
    Server(("127.0.0.1", settings.port), Handler).serve_forever()


if __name__ == "__main__":
    main()
