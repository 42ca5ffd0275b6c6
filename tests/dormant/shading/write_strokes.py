"""Prints a property list of three strokes, one for each form of the point list, without using the program's code."""

import plistlib
import struct

DIGITS = ".ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+"


def block(data):
    bits = int.from_bytes(data, "little")
    return f"{len(data)}." + "".join(DIGITS[bits >> at & 63] for at in range(0, 8 * len(data), 6))


def plist(values):
    return plistlib.dumps({key: str(value) for key, value in values.items()}).decode()


tagged = block(struct.pack("<2i12f", 258, 2, 2, 3, 1, 0, 0, 0, 9.5, 3, 0.5, 0, 0, 0))
untagged = block(struct.pack("<i4f", 2, 2, 3, 9.5, 3))
keyed = plist({"Count": 2, "Item=0ValueX": 2, "Item=0ValueY": 3, "Item=1ValueX": 9.5, "Item=1ValueY": 3})

print(plist({f"stroke{index}": plist({"mLine": line, "mColor.green": 20, "mOpacity": 0.5, "mDiameter": 4})
             for index, line in enumerate([tagged, untagged, keyed])}))
