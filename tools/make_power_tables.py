#!/usr/bin/env python3
"""Prints src/vector/power_tables.cpp.

Every entry is the exact value rounded once, which takes more digits than a double has. The build uses the
stored file.
"""
import struct
from decimal import Decimal, getcontext
from fractions import Fraction

getcontext().prec = 60


def floats_around(x):
    """The float that rounding by way of a double finds, and its neighbours."""
    bits, = struct.unpack("I", struct.pack("f", float(x)))
    return [struct.unpack("f", struct.pack("I", bits + step))[0] for step in (-1, 0, 1) if bits + step >= 0]


def nearest_float(x):
    return min(floats_around(x), key=lambda value: abs(Fraction(value) - Fraction(x)))


def float_below(x):
    return max(value for value in floats_around(x) if Fraction(value) <= Fraction(x))


def logarithms():
    for i in range(257):
        yield float((1 + Decimal(i) / 256).ln()), 256 / (256 + i)


def exponentials():
    for j in range(128):
        exact = Decimal(2) ** (Decimal(j) / 128)
        below = float_below(exact)
        yield below, nearest_float((exact - Decimal(below)) / Decimal(below))


def table(declaration, rows):
    print(f"\n{declaration} = {{")
    for row in rows:
        print("    {" + ", ".join("0" if value == 0 else value.hex() for value in row) + "},")
    print("};")


print("// Made by tools/make_power_tables.py.")
print('#include "vector/power_tables.h"')
table("const LogarithmRow kLogarithms[257]", logarithms())
table("const ExponentialRow kExponentials[128]", exponentials())
