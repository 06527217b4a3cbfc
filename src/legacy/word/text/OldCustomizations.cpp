/*
 * Walks the records of the customization table once, collects keys, macro names and toolbars, and
 * writes them as a part related to the document. Most record kinds state no length of their own in
 * bytes, so the functions that skip must consume exactly what belongs to a record; one byte too
 * few and Read takes the next kind from the wrong place. Toolbars are walked just to find where
 * they end, and their bytes then go unchanged into a second part. Keys find their macro's name
 * when they are written, so the two records may come in either order.
 */
#include "legacy/word/text/OldCustomizations.h"

#include <cstdio>
#include <map>

#include "base/text/XmlEscape.h"
#include "legacy/cfb/TextDecode.h"
#include "legacy/word/file/StringTable.h"

namespace qox::Legacy {

namespace {

// A macro rather than a constant, because the literals behind it are joined to it while compiling.
#define QOX_WORD_2006 "http://schemas.microsoft.com/office/2006/relationships/"

struct Key {
  uint16_t code;
  int16_t macro;  // 0: something else
};

struct Customizations {
  std::vector<Key> keys;
  // By the number that Key::macro holds. When a number comes twice, the later name replaces the
  // earlier one.
  std::map<int16_t, std::string> macros;
  Bytes toolbars;  // with the kind of their record
};

// The length byte counts units of 16 bits: a 5 skips 10 bytes.
void SkipWideText(ByteReader& reader) { reader.Skip(size_t{2} * reader.Read<uint8_t>()); }

// The stated size is 10 more than what follows here: 50 skips 40 bytes. At 10 or below nothing is
// skipped, as the unsigned difference would wrap.
void SkipPicture(ByteReader& reader) {
  constexpr uint32_t kHead = 10;
  const auto size = reader.Read<uint32_t>();
  reader.Skip(size > kHead ? size - kHead : 0);
}

// The last piece of a control, whose layout depends on its type. Types that aren't listed have
// nothing here.
void SkipControlData(ByteReader& reader, uint8_t type, uint16_t id) {
  switch (type) {
    case 1:
    case 16: {  // buttons
      const auto flags = reader.Read<uint8_t>();
      // The comma keeps both pictures under the condition. The pieces follow in the order of these
      // tests, not in that of the bits.
      if (flags & 8) SkipPicture(reader), SkipPicture(reader);
      if (flags & 16) reader.Skip(2);
      if (flags & 4) SkipWideText(reader);
      break;
    }
    case 10:
    case 12:
    case 13:
    case 14:  // menus
      if (reader.Read<uint32_t>() == 1) SkipWideText(reader);
      break;
    case 2:
    case 3:
    case 4:
    case 6:
    case 7:
    case 9:
    case 20:  // lists and boxes to type in
      // For other commands than 1 these types store nothing more, so even the count must not be
      // read.
      if (id != 1) break;
      // The count is signed, so a negative one means no texts. The test for the end keeps a wrong
      // count from looping on after the data.
      for (auto count = reader.Read<int16_t>(); count > 0 && !reader.AtEnd(); --count) SkipWideText(reader);
      reader.Skip(8);
      SkipWideText(reader);
      break;
    default:
      break;
  }
}

// 0 signature and version, 2 flags, 3 type, 4 command; then what the flags say
void SkipControl(ByteReader& reader) {
  // Controls of this type end behind their head; not even the byte of text flags follows.
  constexpr uint8_t kWithoutData = 22;
  reader.Skip(2);
  const auto flags = reader.Read<uint8_t>(), type = reader.Read<uint8_t>();
  const auto id = reader.Read<uint16_t>();
  reader.Skip(5);
  if (flags & 16) reader.Skip(4);
  // These two commands lack the 4 bytes that others have here.
  if (id != 1 && id != 0x1051) reader.Skip(4);
  if (type == kWithoutData) return;
  const auto texts = reader.Read<uint8_t>();
  // The flags add up: 3 skips one text for bit 0, then two for bit 1.
  if (texts & 1) SkipWideText(reader);
  if (texts & 2) SkipWideText(reader), SkipWideText(reader);
  if (texts & 4) {
    SkipWideText(reader);
    reader.Skip(4);
    for (int i = 0; i < 3; ++i) SkipWideText(reader);
    reader.Skip(2);
  }
  SkipControlData(reader, type, id);
}

// Of a toolbar that came with the program: 18 bytes a change; else the whole toolbar.
void SkipToolbar(ByteReader& reader) {
  constexpr int32_t kDifference = 18, kOwnHead = 112, kLook = 100;
  const bool is_own = reader.Read<int32_t>() == 0;
  reader.Skip(2);
  const auto changes = reader.Read<int16_t>();
  // Three changes skip 54 bytes, and a negative count skips none.
  if (!is_own) return reader.Skip(static_cast<size_t>(std::max<int32_t>(changes, 0)) * kDifference);
  reader.Skip(size_t{2} * reader.Read<uint16_t>());
  // The stated size includes 112 bytes that don't follow here: 212 leaves 100, and with the look
  // and 8 more bytes 208 are skipped.
  reader.Skip(static_cast<size_t>(std::max(reader.Read<int32_t>() - kOwnHead, 0)) + kLook + 8);
  // Controls vary in length and state none, so they have to be walked one by one.
  for (auto count = reader.Read<int32_t>(); count > 0 && !reader.AtEnd(); --count) SkipControl(reader);
}

Bytes ReadToolbars(ByteReader& reader, Bytes table) {
  // Read has taken the kind already; one step back includes it in the result.
  const size_t begin = reader.Tell() - 1;
  // Passes 7 bytes and the 16 bits of size, which isn't used: the end is where the reader stands
  // after the last toolbar.
  reader.Skip(9);
  const auto changes = reader.Read<int16_t>();
  reader.Skip(reader.Read<uint32_t>());
  for (int i = 0; i < changes && !reader.AtEnd(); ++i) SkipToolbar(reader);
  return table.subspan(begin, reader.Tell() - begin);
}

void ReadKeys(ByteReader& reader, std::vector<Key>& keys) {
  constexpr size_t kSize = 14;
  constexpr uint8_t kMacro = 2;
  for (size_t count = reader.ReadCount(kSize); count > 0; --count) {
    const ByteFields key(reader.ReadBytes(kSize));
    // Both must hold: 0 at 8, and 2 in the lowest three bits at 10. A 0x2A there counts, as 0x2A &
    // 7 is 2.
    const bool is_macro = key.Get<int16_t>(8) == 0 && (key.Get<uint8_t>(10) & 7) == kMacro;
    keys.push_back({key.Get<uint16_t>(4), is_macro ? key.Get<int16_t>(12) : int16_t{0}});
  }
}

void ReadMacros(ByteReader& reader, std::map<int16_t, std::string>& macros) {
  for (auto count = reader.Read<int16_t>(); count > 0 && !reader.AtEnd(); --count) {
    const auto number = reader.Read<int16_t>();
    // The inner read of the length runs first, as an argument, so the bytes taken start behind it.
    macros[number] = CleanText(DecodeText(reader.ReadBytes(size_t{2} * reader.Read<uint16_t>()), e_page_utf16));
    reader.Skip(2);
  }
}

// Unknown records end it.
Customizations Read(Bytes table) {
  Customizations result;
  // Starts behind the version byte.
  ByteReader reader(table, 1);
  while (!reader.AtEnd()) {
    switch (reader.Read<uint8_t>()) {
      case 1:
        reader.Skip(reader.ReadCount(24) * 24);
        break;
      case 2:
        reader.Skip(reader.ReadCount(4) * 4);
        break;
      case 3:
      case 4:
        ReadKeys(reader, result.keys);
        break;
      case 16:
        // The texts aren't kept; the table is built for its size alone, which counts from the
        // reader's place.
        reader.Skip(StringTable(table.subspan(reader.Tell()), StringTable::Kind::word_97).size);
        break;
      case 17:
        ReadMacros(reader, result.macros);
        break;
      case 18:
        result.toolbars = ReadToolbars(reader, table);
        break;
      default:
        // The length of an unknown record can't be told, so reading can't go on behind it. What
        // was found before is kept.
        return result;
    }
  }
  return result;
}

std::string WriteKeys(const Customizations& all) {
  std::string text = "<wne:keymaps>";
  for (const Key& key : all.keys) {
    char code[32] = "";
    // Four digits at least, as 024d for 0x24D. A key without a code gets no attribute.
    if (key.code) std::snprintf(code, sizeof code, " wne:kcmPrimary=\"%04x\"", key.code);
    const auto macro = all.macros.find(key.macro);
    text.append("<wne:keymap").append(code).append("><wne:macro");
    if (macro != all.macros.end()) text += " wne:macroName=\"" + XMLEscapeAttribute(macro->second) + "\"";
    text += "/></wne:keymap>";
  }
  return text + "</wne:keymaps>";
}

}  // namespace

void AddCustomizations(opc::Part& document, Bytes table) {
  const Customizations all = Read(table);
  // Names of macros alone are no reason for a part, since they show just through keys.
  if (all.keys.empty() && all.toolbars.empty()) return;
  opc::Part& part = document.GetPackage().AddRelatedPart(
      document.GetRelationships(), QOX_WORD_2006 "keyMapCustomizations", "customizations.xml",
      "application/vnd.ms-word.keyMapCustomizations+xml", opc::PartConflict::number_new);
  std::string text =
      "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n"
      "<wne:tcg xmlns:wne=\"http://schemas.microsoft.com/office/word/2006/wordml\" "
      "xmlns:r=\"http://schemas.openxmlformats.org/officeDocument/2006/relationships\">" +
      WriteKeys(all);
  if (!all.toolbars.empty()) {
    std::string id;
    // Related to the new part and not to the document, because the id is used in that part's XML.
    opc::Part& toolbars = document.GetPackage().AddRelatedPart(
        part.GetRelationships(), QOX_WORD_2006 "attachedToolbars", "attachedToolbars.bin",
        "application/vnd.ms-word.attachedToolbars", opc::PartConflict::number_new, &id);
    toolbars.SetData(ByteSpan(std::vector<unsigned char>(all.toolbars.begin(), all.toolbars.end())));
    text += "<wne:toolbars><wne:toolbarData r:id=\"" + id + "\"/></wne:toolbars>";
  }
  text += "</wne:tcg>";
  part.SetData(ByteSpan(std::vector<unsigned char>(text.begin(), text.end())));
}

}  // namespace qox::Legacy
