#!/usr/bin/python3
"""make_box_fonts.py FILE: writes the package of the last font, which draws a box for every character.

Run it by hand (it needs python3-fonttools) and check the result in. The format is the one of ChunkedFileContainer.h.
"""
import io
import json
import struct
import sys
import zlib

from fontTools.fontBuilder import FontBuilder
from fontTools.pens.ttGlyphPen import TTGlyphPen
from fontTools.ttLib.tables._c_m_a_p import CmapSubtable

NAME_MASK = 0x6B3F91D4
END = 0x110000


def box():
    pen = TTGlyphPen(None)
    for x, y, right, top in ((60, 0, 540, 700), (110, 50, 490, 650)):
        corners = [(x, y), (x, top), (right, top), (right, y)]
        pen.moveTo(corners[0])
        for corner in corners[1:] if x == 60 else corners[:0:-1]:
            pen.lineTo(corner)
        pen.closePath()
    return pen.glyph()


def font():
    fb = FontBuilder(1000, isTTF=True)
    fb.setupGlyphOrder(['.notdef', 'box'])
    fb.setupCharacterMap({0x20: 'box'})
    cmap = CmapSubtable.newSubtable(13)  # many characters, one glyph: two ranges say it all
    cmap.platformID, cmap.platEncID, cmap.language, cmap.reserved = 3, 10, 0, 0
    cmap.cmap = {c: 'box' for c in range(0x20, END) if not 0xD800 <= c < 0xE000}
    fb.font['cmap'].tables = [cmap]
    fb.setupGlyf({'.notdef': TTGlyphPen(None).glyph(), 'box': box()})
    fb.setupHorizontalMetrics({'.notdef': (600, 0), 'box': (600, 60)})
    fb.setupHorizontalHeader(ascent=800, descent=-200)
    fb.setupOS2(sTypoAscender=800, sTypoDescender=-200, usWinAscent=800, usWinDescent=200)
    fb.setupNameTable({'familyName': 'Box', 'styleName': 'Regular', 'fullName': 'Box Regular', 'psName': 'Box-Regular',
                       'uniqueFontIdentifier': 'Box Regular', 'version': 'Version 1.0',
                       'description': 'kavello box font'}, mac=False)  # the library knows the font by it
    fb.setupPost(keepGlyphNames=False)
    fb.font['head'].created = fb.font['head'].modified = 0
    fb.font.recalcTimestamp = False
    out = io.BytesIO()
    fb.font.save(out)
    return out.getvalue()


def record(data):
    return struct.pack('<I', len(data)) + data + bytes(-len(data) % 4) + struct.pack('<I', zlib.crc32(data))


def package(files):
    entries, names, chunk = b'', b'', b''
    for name, data in files.items():
        entries += struct.pack('<4I', len(names), 0, len(chunk), len(data))
        names += name.encode() + b'\0'
        chunk += data
    names += bytes(-len(names) % 4)
    masked = b''.join(struct.pack('<I', word ^ NAME_MASK) for (word,) in struct.iter_unpack('<I', names))
    return record(entries) + record(masked) + record(b'\1' + zlib.compress(chunk, 9))


weights = (100, 200, 300, 500, 550, 600, 700, 800, 900, 1000)
metadata = {
    'fontList': [{'id': 'box', 'family': 'Box', 'coverage': f'U+1-{END:X}', 'ext': ['ttf'],
                  'variants': {f'{weight}{slant}': 'box' for weight in weights for slant in ('', 'I')}}],
    'matchPatterns': [{'type': 'All', 'target': 'box'}],
}
with open(sys.argv[1], 'wb') as f:
    f.write(package({'box.ttf': font(), 'fonts_metadata.json': json.dumps(metadata).encode()}))
