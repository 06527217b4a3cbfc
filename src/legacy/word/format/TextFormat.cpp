/*
 * Turns the modifiers of a piece of text into children of w:rPr, and finds out from the same lists
 * whether it was inserted, deleted or reformatted. TextFormatWriter looks a code up in tables for
 * the plain cases and leaves the rest to a switch; a code found in neither is dropped. The text's
 * own modifiers come first, then the piece's, with one writer for both, so what it remembers
 * carries over. PutFormerTextFormat takes the same path but stops at the mark of the change.
 * TextRevision reads its codes in a pass of its own and writes no XML.
 */
#include "legacy/word/format/TextFormat.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "legacy/word/format/BorderAndShading.h"
#include "legacy/word/format/OldNames.h"

namespace qox::Legacy {

namespace {

namespace el = XML::w::el;
using XML::Name;
using XML::Node;

// The code is also used to ask the styles whether they have the flag on, so a new row needs the
// code that styles know it by.
struct Flag {
  uint16_t code;
  Name element;
};
constexpr Flag kFlags[] = {
    {0x0835, el::b},         {0x0836, el::i},          {0x0837, el::strike},  {0x0838, el::outline},
    {0x0839, el::shadow},    {0x083A, el::smallCaps},  {0x083B, el::caps},    {0x083C, el::vanish},
    {0x0811, el::webHidden}, {0x0818, el::specVanish}, {0x0854, el::imprint}, {0x0858, el::emboss},
    {0x085A, el::rtl},       {0x085C, el::bCs},        {0x085D, el::iCs},     {0x0875, el::noProof},
    {0x0882, el::cs},        {0x2A53, el::dstrike},
};

struct Number {
  uint16_t code;
  Name element;
};
// The operand is read as a signed 16-bit number and written without conversion, so a row fits only
// where code and element count in the same unit, as with half points for w:sz. The sign is needed
// for lowered or condensed text.
constexpr Number kNumbers[] = {{0x4A43, el::sz},   {0x4A61, el::szCs}, {0x4845, el::position},
                               {0x484B, el::kern}, {0x4852, el::w},    {0x8840, el::spacing}};

// `get` translates the first byte of the operand. When it returns an empty name, Add writes
// nothing.
struct Named {
  uint16_t code;
  Name element;
  StringRef (*get)(int code);
};
// Code 0 and unknown codes give "baseline" rather than an empty name, so the element is written
// and can undo what a style raises or lowers.
StringRef GetVerticalAlignment(int code) {
  return code == 1 ? StringRef("superscript") : code == 2 ? StringRef("subscript") : StringRef("baseline");
}
constexpr Named kNamed[] = {{0x2A48, el::vertAlign, GetVerticalAlignment},
                            {0x2A0C, el::highlight, GetHighlight},
                            {0x2A3E, el::u, GetUnderline},
                            {0x2859, el::effect, GetTextEffect}};

struct Attribute {
  uint16_t code;
  Name attribute;
};
constexpr Attribute kFonts[] = {{0x4A4F, XML::w::Fonts::ascii.name},
                                {0x4A50, XML::w::Fonts::eastAsia.name},
                                {0x4A51, XML::w::Fonts::hAnsi.name},
                                {0x4A5E, XML::w::Fonts::cs.name}};
constexpr Attribute kLanguages[] = {{0x486D, XML::w::Language::val.name},
                                    {0x4873, XML::w::Language::val.name},
                                    {0x486E, XML::w::Language::eastAsia.name},
                                    {0x4874, XML::w::Language::eastAsia.name},
                                    {0x485F, XML::w::Language::bidi.name}};
constexpr uint16_t kOnlyFont = 0xFFFD;  // before Word 97, text has one font
constexpr uint16_t kNoLanguage = 0x400;

// Fits any table whose rows have a member `code`. Null means that the code isn't there, which
// makes Add try the next table.
template <size_t n, class Row>
const Row* FindRow(const Row (&rows)[n], uint16_t code) {
  const auto* row = std::ranges::find(rows, code, &Row::code);
  return row == std::end(rows) ? nullptr : row;
}

// Keeps state between modifiers: the style that flags are compared with, and whether a full colour
// or full shading has come. Modifiers must therefore be added in the order of the file, and
// another text needs a new writer.
class TextFormatWriter {
public:
  TextFormatWriter(XML::Tree& tree, const Node& properties, const FormatSource& source, size_t style)
      : m_tree(tree), m_properties(properties), m_source(source), m_style(style) {}

  // How long the operand is depends on the code, so it is read both as 16 bits and as a byte, and
  // the branch uses the reading that fits. No code stands in two tables, so the order of the
  // lookups decides nothing.
  void Add(const Modifier& modifier) {
    const auto value = modifier.Get<int16_t>();
    const int byte = modifier.Get<uint8_t>();
    if (const auto* flag = FindRow(kFlags, modifier.code)) return AddFlag(*flag, byte);
    if (const auto* number = FindRow(kNumbers, modifier.code)) {
      PutNumber(m_tree, m_properties, number->element, value);
    } else if (const auto* named = FindRow(kNamed, modifier.code)) {
      if (const StringRef name = named->get(byte); !name.empty()) PutValue(m_tree, m_properties, named->element, name);
    } else if (const auto* font = FindRow(kFonts, modifier.code)) {
      AddFont(font->attribute, value);
    } else if (const auto* language = FindRow(kLanguages, modifier.code)) {
      // With this value nothing is written, so the language that the style gives still holds.
      if (value != kNoLanguage)
        SetText(m_tree, Gather(m_tree, m_properties, el::lang), language->attribute,
                GetLanguageTag(static_cast<uint16_t>(value)));
    } else {
      AddOther(modifier);
    }
  }

private:
  // With a bold style, 0x0835 with the value 0x81 gives w:b with w:val "false"; with a style that
  // isn't bold it gives a bare w:b. The value 0x80 writes nothing and leaves the flag to the
  // style.
  void AddFlag(const Flag& flag, int value) {
    constexpr int kSameAsStyle = 0x80, kOppositeOfStyle = 0x81;
    if (value == kSameAsStyle) return;
    const bool is_on = value == kOppositeOfStyle ? !m_source.styles.IsOn(m_style, flag.code) : value != 0;
    const Node& node = m_tree.Put(m_properties, flag.element);
    // Off has to be spelled out, because without the element the style's own value would show.
    if (!is_on) SetText(m_tree, node, kVal, "false");
  }

  void AddFont(Name attribute, int16_t number) {
    // The number is an index into the file's fonts, so it is checked before it is used. A number
    // out of range leaves the attribute unset.
    if (number < 0 || static_cast<size_t>(number) >= m_source.fonts.size()) return;
    const StringRef name = m_source.fonts[number].name;
    const bool has_lines_only = name == "MS LineDraw" && attribute == kFonts[0].attribute;
    if (!name.empty() && !has_lines_only) SetText(m_tree, Gather(m_tree, m_properties, el::rFonts), attribute, name);
  }

  void AddOther(const Modifier& modifier) {
    switch (modifier.code) {
      case 0x4A30:  // its own style, which flags are seen from then
        // Flags that come before this modifier were still compared with the former style. The
        // change holds even when the style has no id and w:rStyle is left out.
        m_style = modifier.Get<uint16_t>();
        if (const std::string id = m_source.styles.GetId(m_style); !id.empty())
          PutValue(m_tree, m_properties, el::rStyle, id);
        break;
      case kOnlyFont:
        AddFont(XML::w::Fonts::ascii.name, modifier.Get<int16_t>());
        AddFont(XML::w::Fonts::hAnsi.name, modifier.Get<int16_t>());
        break;
      case 0x2A42:
        // Text can carry both a colour from the palette and a full one. After a full one the
        // palette is ignored, while a full one is written whatever came before it.
        if (!m_has_full_colour) PutValue(m_tree, m_properties, el::color, GetColour(int{modifier.Get<uint8_t>()}));
        break;
      case 0x6870:
        PutValue(m_tree, m_properties, el::color, ReadColour(modifier.operand));
        m_has_full_colour = true;
        break;
      case 0x4866:
        if (!m_has_full_shading) PutShading(m_tree, m_properties, modifier.operand);
        break;
      case 0xCA71:
        PutShading(m_tree, m_properties, modifier.operand);
        m_has_full_shading = true;
        break;
      case 0x6865:
      case 0xCA72:
        WriteBorder(m_tree, m_tree.Put(m_properties, el::bdr), modifier.operand);
        break;
      default:
        break;
    }
  }

  XML::Tree& m_tree;
  const Node& m_properties;
  const FormatSource& m_source;
  size_t m_style;
  bool m_has_full_colour = false, m_has_full_shading = false;
};

}  // namespace

void PutTextFormat(XML::Tree& tree, const Node& properties, const FormatSource& source, const ModifierLists& modifiers,
                   size_t paragraph_style) {
  TextFormatWriter writer(tree, properties, source, paragraph_style);
  Modifier modifier;
  for (const Bytes part : {modifiers.own, modifiers.piece})
    for (Modifiers list(part, source.file.GetForm()); list.Next(modifier);) writer.Add(modifier);
}

// A modifier stands between the former format and what came later.
void PutFormerTextFormat(XML::Tree& tree, const Node& properties, const FormatSource& source,
                         const ModifierLists& modifiers, size_t paragraph_style) {
  TextFormatWriter writer(tree, properties, source, paragraph_style);
  Modifier modifier;
  for (const Bytes part : {modifiers.own, modifiers.piece})
    for (Modifiers list(part, source.file.GetForm()); list.Next(modifier);) {
      // This leaves the function, not just the inner loop: if the mark stands in the own
      // modifiers, those of the piece aren't added either.
      if (modifier.code == 0x2A83 && modifier.Get<uint8_t>() == 1) return;
      writer.Add(modifier);
    }
}

// Codes may repeat and the last one counts, so whether text is deleted is known only after both
// lists. Until then the deletion's author and time wait in locals.
TextRevision::TextRevision(const ModifierLists& modifiers, ModifierForm form) {
  Modifier modifier;
  uint16_t deleted_by = 0;
  uint32_t deleted_at = 0;
  // Styles don't have marked changes: their opposite is on.
  const auto is_on = [](const Modifier& m) { return m.Get<uint8_t>() == 1 || m.Get<uint8_t>() == 0x81; };
  Bytes reformatted;  // 0 whether it was, 1 by whom, 3 when
  for (const Bytes part : {modifiers.own, modifiers.piece})
    for (Modifiers list(part, form); list.Next(modifier);) {
      if (modifier.code == 0x0800) is_deleted = is_on(modifier);
      if (modifier.code == 0x0801) is_inserted = is_on(modifier);
      if (modifier.code == 0x4804) author = modifier.Get<uint16_t>();
      if (modifier.code == 0x6805) time = modifier.Get<uint32_t>();
      if (modifier.code == 0x4863) deleted_by = modifier.Get<uint16_t>();
      if (modifier.code == 0x6864) deleted_at = modifier.Get<uint32_t>();
      if (modifier.code == 0x6815) formatted_in = modifier.Get<uint32_t>();
      if (modifier.code == 0x6816) written_in = modifier.Get<uint32_t>();
      if (modifier.code == 0x6817) deleted_in = modifier.Get<uint32_t>();
      if (modifier.code == 0xCA57 || modifier.code == 0xCA89) reformatted = modifier.operand;
    }
  const ByteFields change(reformatted);
  // There is room for one author and one time, so a change of format may claim them only if the
  // text is neither inserted nor deleted.
  is_reformatted = !is_inserted && !is_deleted && change.Get<uint8_t>(0) == 1;
  if (is_reformatted) {
    author = change.Get<uint16_t>(1);
    time = change.Get<uint32_t>(3);
  }
  // Text that was inserted and then deleted keeps both flags, but from here on author and time are
  // those of the deletion.
  if (!is_deleted) return;
  author = deleted_by;
  time = deleted_at;
}

std::string FormatTime(uint32_t time) {
  if (time == 0) return {};
  char text[40];
  // 0x68531C8 holds 104, 5, 6, 7 and 8 from the top bits down and gives "2004-05-06T07:08:00Z".
  // Seconds aren't stored, so they are written as 00.
  std::snprintf(text, sizeof text, "%04u-%02u-%02uT%02u:%02u:00Z", (time >> 20 & 511) + 1900, time >> 16 & 15,
                time >> 11 & 31, time >> 6 & 31, time & 63);
  return text;
}

}  // namespace qox::Legacy
