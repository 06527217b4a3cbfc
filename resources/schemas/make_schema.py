#!/usr/bin/env python3
"""make_schema.py TABLE FOLDER   packs the schemas of office files into TABLE and writes their names for C++ into FOLDER.

A line of the files here is a class of elements, in the namespace that stands in brackets above it:

  PageMar < Base @Group   top:twips r:id:text   |   first=First / second=Second third=x:Third / {Group}* / *

Its bases and groups of attributes, its attributes with the forms of their values (io/schema/Value.h), its children with
their classes. "/" starts the next position, braces hold a group of children, a star puts all of it at one position. A star
alone takes any element that can begin a part. Elements with a text alone are "Text" everywhere. "+" before a name adds to
the class, "@left" puts a child where "left" is, and an element whose prefix is empty has no namespace.
"""
import pathlib
import struct
import sys

HERE = pathlib.Path(__file__).parent
ROOT, TEXT, UNKNOWN, FIRST_TYPE = 1, 2, 3, 4  # Schema.h has the same
ANY, OPEN, SKIP = 1, 2, 4
LONE = [("mc", "Ignorable"), ("xml", "space")]  # attributes that any element may have
FORMS = {  # the C++ type of a value, and its Form
    "text": ("StringRef", "plain"), "token": ("Token", "plain"), "bool": ("bool", "plain"), "int": ("int32_t", "plain"),
    "uint": ("uint32_t", "plain"), "long": ("int64_t", "plain"), "double": ("double", "plain"),
    "hex2": ("uint32_t", "hex2"), "hex4": ("uint32_t", "hex4"), "hex6": ("uint32_t", "hex6"), "hex8": ("uint32_t", "hex8"),
    "percent": ("int32_t", "thousandths"), "fiftieths": ("int32_t", "fiftieths"), "emu": ("Emu", "plain"), "twips": ("Emu", "twips"),
    "halfpoints": ("Emu", "half_points")}
TAKEN = set("""alignas and asm auto bool break case char class const continue default delete do double else enum explicit
export extern false float for friend if inline int long mutable namespace new not operator or private protected public
register return short signed sizeof static struct switch template this throw true try typedef typename union unsigned using
virtual void volatile while xor major minor kType Name Attribute Form Token Emu""".split())
ODD = {"+-": "plus_minus", "-+": "minus_plus", "--": "minus_minus"}


def identifier(text):
    name = ODD.get(text) or "".join(c if c.isalnum() else "_" for c in text)
    return name + "_" if name in TAKEN else "_" + name if name[0].isdigit() else name


class Class:
    def __init__(self):
        self.bases, self.attributes, self.steps, self.flags = [], [], [], 0


class Schemas:
    def __init__(self):
        self.namespaces = [("", "", [])]  # prefix, marks, URIs
        for line in self.lines("namespaces.txt"):
            prefix, marks, *uris = line.split()
            self.namespaces.append((prefix, marks, uris))
        self.index = {row[0]: i for i, row in enumerate(self.namespaces)}
        self.classes = {}  # (prefix, name); groups keep their "{}" or "@"
        files = sorted(p.name for p in HERE.glob("*.txt") if p.name not in ("namespaces.txt", "tokens.txt"))
        for name in sorted(files, key=lambda n: n == "later-editions.txt"):
            for line in self.lines(name):
                self.read(line)

    @staticmethod
    def lines(name):
        text = (HERE / name).read_text(encoding="utf-8")
        return [line for line in text.splitlines() if line and not line.startswith("#")]

    def read(self, line):
        if line.startswith("["):
            self.prefix = line.strip("[]")
            return
        if line.startswith("~"):
            mark, *names = line[1:].split()
            for name in names:
                self.classes[self.prefix, name].flags |= {"open": OPEN, "skip": SKIP}[mark]
            return
        head, _, children = line.partition("|")
        name, *words = head.split()
        key = self.prefix, name.lstrip("+")
        if (key in self.classes) != (name[0] == "+"):
            sys.exit(f"{self.prefix}:{name} is {'there already' if key in self.classes else 'not there'}")
        row = self.classes.setdefault(key, Class())
        for word in words:
            if ":" in word and word[0] != "@" and word.rpartition(":")[2] in FORMS:
                row.attributes.append(self.attribute(word))
            elif word != "<":
                row.bases.append(self.key(word))
        for step in children.split("/") if children.strip() else []:
            self.add_step(row, step.split())

    def add_step(self, row, items):
        beside = [i for i in items if "@" in i]
        for item in beside:
            child, _, sibling = item.partition("@")
            next(s for s in row.steps if any(i.startswith(sibling + "=") for i, _ in s)).append((child, self.prefix))
        rest = [(i, self.prefix) for i in items if i not in beside]
        if rest:
            row.steps.append(rest)

    def key(self, word, prefix=None):
        mark = word[0] if word[0] in "@{" else ""
        first, colon, rest = word.lstrip("@{").partition(":")
        return (first, mark + rest) if colon else (prefix or self.prefix, word)

    def attribute(self, word):
        name, _, form = word.rpartition(":")
        prefix, _, local = name.rpartition(":")
        own = self.prefix if "q" in self.namespaces[self.index[self.prefix]][1] else ""
        return (prefix or own, local), identifier(f"{prefix}_{local}" if prefix else local), form

    def attributes(self, key):
        row = self.classes[key]
        return [a for base in row.bases for a in self.attributes(base)] + row.attributes

    def children(self, key):
        """Each (element, class, position), and the number of positions; the element "*" stands for any."""
        result, position = [], 0
        row = self.classes[key]
        for base in row.bases:
            if base[1][0] != "@":
                more, width = self.children(base)
                result += [(e, c, position + p) for e, c, p in more]
                position += width
        for step in row.steps:
            widest = 1
            for item, prefix in step:
                if item == "*":
                    result.append(("*", None, position))
                elif item[0] == "{":
                    more, width = self.children(self.key(item.rstrip("*"), prefix))
                    many = item.endswith("*")
                    result += [(e, c, position + (0 if many else p)) for e, c, p in more]
                    widest = max(widest, 1 if many else width)
                else:
                    element, _, kind = item.partition("=")
                    kind = self.key(kind, prefix)
                    result.append((self.key(element, prefix), kind if kind in self.classes else ("xml", kind[1]), position))
            position += widest
        return result, position


def hash_name(namespace, text):
    value = 2166136261 ^ namespace
    for byte in text.encode():
        value = (value ^ byte) * 16777619 & 0xFFFFFFFF
    return value ^ value >> 15


def hash_child(parent, name):
    value = (parent << 16 | name) * 0x9E3779B1 & 0xFFFFFFFF
    return value ^ value >> 15


def slots(hashes, load=0.75):
    """For each slot of an open table the number of its entry, from 1."""
    size = 16
    while size * load < len(hashes):
        size *= 2
    table = [0] * size
    for number, value in enumerate(hashes, 1):
        while table[value % size]:
            value += 1
        table[value % size] = number
    return table


class Texts:
    def __init__(self):
        self.bytes, self.known = bytearray(), {}

    def add(self, text):
        if text not in self.known:
            self.known[text] = len(self.bytes)
            self.bytes += text.encode() + b"\0"
        return self.known[text]


def pack(schemas, names, tokens, types):
    texts = Texts()
    uris = [(uri, i) for i, row in enumerate(schemas.namespaces) for uri in row[2]]
    first = [next((n for n, u in enumerate(uris) if u[1] == i), 0) for i in range(len(schemas.namespaces))]
    children = {}
    for key, number in types.items():
        for element, kind, position in schemas.children(key)[0]:
            if element == "*":
                schemas.classes[key].flags |= ANY
            else:
                children.setdefault((number, names[element]), (types[kind], position))
    for prefix, name in schemas.classes:
        if name == "{Roots}":
            for element, kind, _ in schemas.children((prefix, name))[0]:
                children.setdefault((ROOT, names[element]), (types[kind], 0))
    keys = list(children)
    child_slots = slots([hash_child(*k) for k in keys])
    name_slots = slots([hash_name(schemas.index[p], n) for p, n in names])
    token_slots = slots([hash_name(0, t) for t in tokens])
    flags = bytes([0, ANY, 0, 0] + [schemas.classes[k].flags for k in types])
    sections = [
        b"".join(struct.pack("<IHH", texts.add(u), len(u), i) for u, i in uris),
        b"".join(struct.pack("<IBBH", texts.add(p), len(p), "i" in marks, first[i])
                 for i, (p, marks, _) in enumerate(schemas.namespaces)),
        b"".join(struct.pack("<IHH", texts.add(n), len(n), schemas.index[p]) for p, n in [("", "")] + list(names)),
        b"".join(struct.pack("<II", texts.add(t), len(t)) for t in [""] + list(tokens)),
        b"".join(struct.pack("<HHHH", *keys[s - 1], *children[keys[s - 1]]) if s else bytes(8) for s in child_slots),
        struct.pack(f"<{len(name_slots)}H", *name_slots),
        struct.pack(f"<{len(token_slots)}H", *token_slots),
        flags, bytes(texts.bytes)]
    counts = [len(uris), len(schemas.namespaces), len(names) + 1, len(tokens) + 1, len(child_slots), len(name_slots),
              len(token_slots), len(flags)]
    offset, offsets, body = 4 * (len(counts) + len(sections)), [], b""
    for section in sections:
        pad = -(offset + len(body)) % 8
        body += bytes(pad)
        offsets.append(offset + len(body))
        body += section
    return struct.pack(f"<{len(counts) + len(offsets)}I", *counts, *offsets) + body, len(keys)


def write_changed(path, data):
    path.parent.mkdir(parents=True, exist_ok=True)
    if not path.exists() or path.read_bytes() != data:
        path.write_bytes(data)


def header(title, lines, include="io/schema/Node.h"):
    return "\n".join([f"// {title} Made by resources/schemas/make_schema.py.", "#pragma once", "", f'#include "{include}"', "",
                      "namespace qox::XML {", ""] + lines + ["", "}  // namespace qox::XML", ""]).encode()


def write_header(folder, schemas, prefix, names, types):
    space = identifier(prefix)
    lines = [f"namespace {space} {{", "", "namespace el {  // elements"]
    elements = sorted({e for k in types for e, _, _ in schemas.children(k)[0] if e != "*" and e[0] == prefix} |
                      {e for k in schemas.classes if k[1] == "{Roots}" for e, _, _ in schemas.children(k)[0] if e[0] == prefix})
    lines += [f"inline constexpr Name {identifier(n)}{{{names[p, n]}}};" for p, n in elements]
    lines += ["}  // namespace el", ""]
    lines += [f"inline constexpr Name {identifier(n)}{{{names[p, n]}}};" for p, n in LONE if p == prefix]
    for key, number in types.items():
        if key[0] != prefix:
            continue
        lines.append(f"struct {identifier(key[1])} {{")
        lines.append(f"  static constexpr uint16_t kType = {number};")
        seen = {key[1]}
        for name, label, form in schemas.attributes(key):
            label += "_" if label == identifier(key[1]) else ""
            if label not in seen:
                kind, value = FORMS[form]
                lines.append(f"  static constexpr Attribute<{kind}> {label}{{Name{{{names[name]}}}, Form::{value}}};")
            seen.add(label)
        lines.append("};")
    lines += ["", f"}}  // namespace {space}"]
    write_changed(folder / f"{prefix}.h", header(f"The elements, classes and attributes of the namespace {prefix}.", lines))


def names_of(schemas, classes):
    attributes = {a[0] for k in classes if k[1][0] not in "@{" for a in schemas.attributes(k)}
    return attributes | {e for k in classes if k[1][0] != "@" for e, _, _ in schemas.children(k)[0] if e != "*"}


def main():
    table, folder = map(pathlib.Path, sys.argv[1:])
    schemas = Schemas()
    tokens = [t for line in schemas.lines("tokens.txt") for t in split_quoted(line)]
    types = {key: i for i, key in enumerate(sorted(k for k in schemas.classes if k[1][0] not in "@{"), FIRST_TYPE)}
    # Attributes without a namespace sort first. Those that only fixed pages have come last, so that the names of office
    # files keep their numbers, and what includes them its bytes.
    office = names_of(schemas, [k for k in schemas.classes if k[0] <= "xml"]) | set(LONE)
    names = {key: i for i, key in enumerate(sorted(office) + sorted(names_of(schemas, schemas.classes) - office), 1)}
    packed, children = pack(schemas, names, tokens, types)
    write_changed(table, packed)
    for prefix in {k[0] for k in types}:
        write_header(folder, schemas, prefix, names, types)
    lines = [f"inline constexpr Token {identifier(t)}{{{i}}};" for i, t in enumerate(tokens, 1)]
    write_changed(folder / "Tokens.h", header("The literals of all enumerations.",
                                              ["namespace tok {"] + lines + ["}  // namespace tok"], "io/schema/Value.h"))
    print(f"{len(types)} classes, {len(names)} names, {len(tokens)} literals, {children} children, {len(packed)} bytes")


def split_quoted(line):
    parts = line.split('"')
    return [w for i, part in enumerate(parts) for w in ([part] if i % 2 else part.split())]


main()
