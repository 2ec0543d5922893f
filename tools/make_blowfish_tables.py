#!/usr/bin/env python3
"""Writes src/io/crypto/blowfish_tables.inc: the digits of pi behind the point, in words of 32 bits. The
cipher takes 18 words for its subkeys and four times 256 for its boxes."""
import pathlib

WORDS = 18 + 4 * 256


def arctan_inverse(x, one):
    """one * arctan(1 / x), by the series."""
    total = term = one // x
    divisor = 1
    while term:
        term //= -x * x
        divisor += 2
        total += term // divisor
    return total


guard = 64
one = 1 << (32 * WORDS + guard)
pi = 4 * (4 * arctan_inverse(5, one) - arctan_inverse(239, one))
digits = (pi - 3 * one) >> guard
words = [digits >> 32 * (WORDS - 1 - i) & 0xFFFFFFFF for i in range(WORDS)]
lines = [", ".join(f"0x{word:08X}" for word in words[i:i + 8]) for i in range(0, WORDS, 8)]
target = pathlib.Path(__file__).resolve().parent.parent / "src/io/crypto/blowfish_tables.inc"
target.write_text("// Made by tools/make_blowfish_tables.py.\n" + ",\n".join(lines) + ",\n")
