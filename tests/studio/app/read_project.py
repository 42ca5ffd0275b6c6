"""Lists a project file: the size of its thumbnail, then every short value."""
import struct
import sys
import zlib

data = open(sys.argv[1], "rb").read()
tag, offset, length = struct.unpack("<4sii", data[:12])
assert tag == b"VER3" and offset > 12 and offset + length == len(data), "header"

picture = data[offset:]
assert picture[:2] == b"\xff\xd8" and picture[-2:] == b"\xff\xd9", "thumbnail"
at = 2
while not 0xC0 <= picture[at + 1] <= 0xC3:
    at += 2 + struct.unpack(">H", picture[at + 2 : at + 4])[0]
height, width = struct.unpack(">HH", picture[at + 5 : at + 9])
print("thumbnail", width, "x", height)

assert data[12:16] == b"CPRP", "compressed set"
body = zlib.decompress(data[16:offset])
texts = body[4:].split(b"\0")
assert texts.pop() == b"" and len(texts) == 2 * struct.unpack("<i", body[:4])[0], "pairs"

for key, value in zip(texts[::2], texts[1::2]):
    if len(value) < 200:
        print(key.decode(), "=", value.decode())
