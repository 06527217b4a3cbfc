#!/usr/bin/env python3
"""Packs the resource file that is built into the library: a PDF whose trailer leads to

  /F  font name -> font dictionary, with its program, of the standard 14 fonts
  /C  CMap name -> CMap stream, of the predefined CMaps and whatever they use
  /JS compiled.js -> the script runtime of forms

Its one page shows the fonts. PROGRAMS gets the font programs as they are, each behind a line with its size.

                                    usage: pack_resources.py CMAP_NAMES SCRIPTS OUTPUT PROGRAMS
"""
import pathlib
import re
import sys
import zlib

TEX_GYRE = pathlib.Path("/usr/share/texmf/fonts")
URW = pathlib.Path("/usr/share/fonts/type1/urw-base35")
CMAPS = pathlib.Path("/usr/share/poppler/cMap")

# The parts of the script runtime, each after those that it needs while it is loaded
SCRIPTS = "names color dates util fields events document app formats host".split()

FIXED, SERIF, SYMBOLIC, NONSYMBOLIC, ITALIC = 1, 2, 4, 32, 64
# Programs of other names stand in for the fonts; the descriptors keep the metrics that documents rely on.
# name: program, flags, italic angle, ascent, descent, cap height, stem width, box
FONTS = {
    "Times-Roman": ("qtmr", SERIF | NONSYMBOLIC, 0, 683, -217, 662, 84, (-168, -218, 1000, 898)),
    "Times-Bold": ("qtmb", SERIF | NONSYMBOLIC, 0, 683, -217, 676, 139, (-168, -218, 1000, 935)),
    "Times-Italic": ("qtmri", SERIF | NONSYMBOLIC | ITALIC, -15.5, 683, -217, 653, 76, (-169, -217, 1010, 883)),
    "Times-BoldItalic": ("qtmbi", SERIF | NONSYMBOLIC | ITALIC, -15, 683, -217, 669, 121, (-200, -218, 996, 921)),
    "Helvetica": ("qhvr", NONSYMBOLIC, 0, 718, -207, 718, 76, (-166, -225, 1000, 931)),
    "Helvetica-Bold": ("qhvb", NONSYMBOLIC, 0, 718, -207, 718, 140, (-170, -228, 1003, 962)),
    "Helvetica-Oblique": ("qhvri", NONSYMBOLIC | ITALIC, -12, 718, -207, 718, 76, (-170, -225, 1116, 931)),
    "Helvetica-BoldOblique": ("qhvbi", NONSYMBOLIC | ITALIC, -12, 718, -207, 718, 140, (-174, -228, 1114, 962)),
    "Courier": ("qcrr", FIXED | SERIF | NONSYMBOLIC, 0, 629, -157, 562, 51, (-23, -250, 715, 805)),
    "Courier-Bold": ("qcrb", FIXED | SERIF | NONSYMBOLIC, 0, 629, -157, 562, 106, (-113, -250, 749, 801)),
    "Courier-Oblique": ("qcrri", FIXED | SERIF | NONSYMBOLIC | ITALIC, -12, 629, -157, 562, 51, (-27, -250, 849, 805)),
    "Courier-BoldOblique": ("qcrbi", FIXED | SERIF | NONSYMBOLIC | ITALIC, -12, 629, -157, 562, 106, (-57, -250, 869, 801)),
    "Symbol": ("StandardSymbolsPS", SYMBOLIC, 0, 1010, -293, 673, 85, (-180, -293, 1090, 1010)),
    "ZapfDingbats": ("D050000L", SYMBOLIC, 0, 820, -143, 691, 90, (-1, -143, 981, 820)),
}

# Glyph names of WinAnsiEncoding from code 32 on
WIN_ANSI = """space exclam quotedbl numbersign dollar percent ampersand quotesingle parenleft parenright asterisk plus
comma hyphen period slash zero one two three four five six seven eight nine colon semicolon less equal greater question
at A B C D E F G H I J K L M N O P Q R S T U V W X Y Z bracketleft backslash bracketright asciicircum underscore
grave a b c d e f g h i j k l m n o p q r s t u v w x y z braceleft bar braceright asciitilde bullet
Euro bullet quotesinglbase florin quotedblbase ellipsis dagger daggerdbl circumflex perthousand Scaron guilsinglleft OE
bullet Zcaron bullet bullet quoteleft quoteright quotedblleft quotedblright bullet endash emdash tilde trademark scaron
guilsinglright oe bullet zcaron Ydieresis
space exclamdown cent sterling currency yen brokenbar section dieresis copyright ordfeminine guillemotleft logicalnot
hyphen registered macron degree plusminus twosuperior threesuperior acute mu paragraph periodcentered cedilla
onesuperior ordmasculine guillemotright onequarter onehalf threequarters questiondown
Agrave Aacute Acircumflex Atilde Adieresis Aring AE Ccedilla Egrave Eacute Ecircumflex Edieresis Igrave Iacute
Icircumflex Idieresis Eth Ntilde Ograve Oacute Ocircumflex Otilde Odieresis multiply Oslash Ugrave Uacute Ucircumflex
Udieresis Yacute Thorn germandbls agrave aacute acircumflex atilde adieresis aring ae ccedilla egrave eacute ecircumflex
edieresis igrave iacute icircumflex idieresis eth ntilde ograve oacute ocircumflex otilde odieresis divide oslash ugrave
uacute ucircumflex udieresis yacute thorn ydieresis""".split()


class PdfWriter:
    """Objects in the order of their numbers; a reference is the text "N 0 R"."""

    def __init__(self):
        self.objects = []

    def add(self, body):
        self.objects.append(body.encode("latin-1") if isinstance(body, str) else body)
        return f"{len(self.objects)} 0 R"

    def add_stream(self, data, entries=""):
        packed = zlib.compress(data, 9)
        head = f"<</Filter/FlateDecode/Length {len(packed)}{entries}>>stream\n"
        return self.add(head.encode() + packed + b"\nendstream")

    def file(self, trailer):
        out = bytearray(b"%PDF-1.7\n%\xe2\xe3\xcf\xd3\n")
        offsets = []
        for number, body in enumerate(self.objects, 1):
            offsets.append(len(out))
            out += b"%d 0 obj\n%s\nendobj\n" % (number, body)
        start = len(out)
        size = len(self.objects) + 1
        out += b"xref\n0 %d\n0000000000 65535 f \n" % size
        out += b"".join(b"%010d 00000 n \n" % offset for offset in offsets)
        out += f"trailer\n<</Size {size}{trailer}>>\nstartxref\n{start}\n%%EOF\n".encode()
        return bytes(out)


def dictionary(entries):
    return "<<" + "".join(f"/{name} {value}" for name, value in entries.items()) + ">>"


def font_program(path):
    """The clear, the encrypted and the closing part of a Type 1 program, with or without segment headers."""
    data = path.read_bytes()
    if data[0] == 0x80:
        segments = []
        while data[1] != 3:
            length = int.from_bytes(data[2:6], "little")
            segments.append(data[6:6 + length])
            data = data[6 + length:]
        data = b"".join(segments)
    private = re.search(rb"currentfile eexec[\r\n]", data).end()
    closing = re.search(rb"(?:0{64}\s+){8}cleartomark", data).start()
    return data[:private], with_standard_names(data[private:closing]), data[closing:]


def standard_names(data):
    """Some of the programs name a few glyphs otherwise than the encodings of PDF do."""
    return re.sub(rb"\b(one|two|three)\.superior\b", rb"\1superior", data)


def with_standard_names(encrypted):
    """The encrypted part of a Type 1 program with its glyphs renamed."""
    def crypt(data, next_key):
        key, out = 55665, bytearray()
        for c in data:
            p = c ^ (key >> 8)
            key = (next_key(c, p) + key) * 52845 + 22719 & 0xFFFF
            out.append(p)
        return bytes(out)
    plain = crypt(encrypted, lambda cipher, _: cipher)
    renamed = standard_names(plain)
    return encrypted if renamed == plain else crypt(renamed, lambda _, cipher: cipher)


def glyph_widths(path):
    """Widths by glyph name, and the names that the font's own encoding gives to codes."""
    widths, names = {}, {}
    text = standard_names(path.read_bytes()).decode("latin-1")
    for code, width, name in re.findall(r"^C (-?\d+) ; WX (\d+) ; N (\S+)", text, re.M):
        widths[name] = int(width)
        names[int(code)] = name
    return widths, names


def add_font(pdf, programs, name, program, flags, angle, ascent, descent, cap_height, stem, box):
    if flags & SYMBOLIC:
        afm, t1 = URW / f"{program}.afm", URW / f"{program}.t1"
    else:
        afm, t1 = TEX_GYRE / f"afm/public/tex-gyre/{program}.afm", TEX_GYRE / f"type1/public/tex-gyre/{program}.pfb"
    widths, names = glyph_widths(afm)
    if not flags & SYMBOLIC:
        names = dict(enumerate(WIN_ANSI, 32))
    parts = font_program(t1)
    programs.append(b"".join(parts))
    lengths = "".join(f"/Length{i} {len(part)}" for i, part in enumerate(parts, 1))
    descriptor = pdf.add(dictionary({
        "Type": "/FontDescriptor", "FontName": "/" + name, "Flags": flags, "ItalicAngle": angle, "Ascent": ascent,
        "Descent": descent, "CapHeight": cap_height, "StemV": stem, "FontBBox": "[%d %d %d %d]" % box,
        "FontFile": pdf.add_stream(programs[-1], lengths)}))
    font = {"Type": "/Font", "Subtype": "/Type1", "BaseFont": "/" + name, "FirstChar": 32, "LastChar": 255,
            "Widths": "[" + " ".join(str(widths[names[c]]) if c in names else "0" for c in range(32, 256)) + "]",
            "FontDescriptor": descriptor}
    if not flags & SYMBOLIC:
        font["Encoding"] = "/WinAnsiEncoding"
    return pdf.add(dictionary(font))


def add_cmaps(pdf, wanted):
    files = {path.name: path for path in CMAPS.rglob("*") if path.is_file()}
    added = {}
    while wanted:
        name = wanted.pop()
        if name in added:
            continue
        lines = files[name].read_bytes().splitlines()
        program = b"\n".join(line for line in lines if not line.startswith(b"%"))
        wanted += [used.decode() for used in re.findall(rb"/(\S+)\s+usecmap", program)]
        added[name] = pdf.add_stream(program)
    return dict(sorted(added.items()))


def add_scripts(pdf, folder):
    """The parts become one function, which gets the global object."""
    parts = "\n".join((folder / f"{name}.js").read_text() for name in SCRIPTS)
    return dictionary({"compiled.js": pdf.add_stream(f'(function (document) {{\n"use strict";\n{parts}}})(this);'.encode())})


def add_specimen(pdf, fonts):
    """A page with a line in each font; returns the document's catalog."""
    lines = [f"/{name} 18 Tf (AaBbCc 0123 \\251 \\344) Tj /Helvetica 8 Tf (  {name}) Tj 0 -36 Td" for name in fonts]
    content = pdf.add_stream(f"BT 72 740 Td {' '.join(lines)} ET".encode())
    pages = f"{len(pdf.objects) + 2} 0 R"
    page = pdf.add(dictionary({"Type": "/Page", "Parent": pages, "MediaBox": "[0 0 595 842]", "Contents": content,
                               "Resources": dictionary({"Font": dictionary(fonts)})}))
    pdf.add(dictionary({"Type": "/Pages", "Kids": f"[{page}]", "Count": 1}))
    return pdf.add(dictionary({"Type": "/Catalog", "Pages": pages}))


def main(names, scripts, output, programs_output):
    pdf, programs = PdfWriter(), []
    fonts = {name: add_font(pdf, programs, name, *record) for name, record in FONTS.items()}
    cmaps = add_cmaps(pdf, re.sub(r"#.*", "", pathlib.Path(names).read_text()).split())
    trailer = (f"/Root {add_specimen(pdf, fonts)}/F {pdf.add(dictionary(fonts))}/C {pdf.add(dictionary(cmaps))}"
               f"/JS {add_scripts(pdf, pathlib.Path(scripts))}")
    pathlib.Path(output).write_bytes(pdf.file(trailer))
    pathlib.Path(programs_output).write_bytes(b"".join(b"%d\n%s" % (len(p), p) for p in programs))


main(*sys.argv[1:])
