/*
 * Builds three XML trees for a new Word document out of what was read from an old one: its styles,
 * its numbering and its fonts. Each of the three functions at the end takes the same FormatSource,
 * goes through the records in file order and leaves out those with nothing usable in them. Styles
 * and list levels share one helper that passes their raw format bytes on to the paragraph and text
 * writers. References between styles go by identifiers, those between lists by position, so the
 * numbers given here must agree with those that paragraphs use.
 */
#include "legacy/word/styles/StyleParts.h"

#include <algorithm>

#include "base/core/StringConcat.h"
#include "legacy/cfb/TextDecode.h"
#include "legacy/parts/OldNumberFormats.h"
#include "legacy/word/format/ParagraphFormat.h"
#include "legacy/word/format/TextFormat.h"
#include "legacy/word/styles/OldTableFormat.h"
#include "legacy/word/tables/OldLists.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
using XML::Name;
using XML::Node;

// By the table of built-in styles these are Normal, Default Paragraph Font, Normal Table and No
// List, one for each of paragraphs, text, tables and numbering.
constexpr uint16_t kUsualStyles[] = {0, 65, 105, 107};  // kinds of those that hold where nothing is said

// Writes the two format blocks that styles and list levels have in common. The style's own number
// goes to the paragraph writer, but that of its base to the text writer; a list level passes
// OldStyle::kNone for both.
void PutFormats(XML::Tree& tree, const Node& parent, const FormatSource& source, const std::optional<Bytes>& paragraph,
                const std::optional<Bytes>& text, size_t style, size_t base) {
  // An absent format and an empty one are treated alike, so that no empty pPr or rPr is written.
  if (paragraph && !paragraph->empty())
    PutParagraphFormat(tree, tree.Insert(parent, el::pPr), source, {*paragraph, {}}, style, true);
  if (text && !text->empty()) PutTextFormat(tree, tree.Insert(parent, el::rPr), source, {*text, {}}, base);
}

// Names the fonts that hold where no style says otherwise. The source gives them as indexes into
// the font table, the XML wants names.
void AddUsualFonts(XML::Tree& tree, const Node& styles, const FormatSource& source) {
  // The order must match that of GetUsualFonts(), as one index serves both.
  constexpr Name kScripts[] = {w::Fonts::ascii.name, w::Fonts::eastAsia.name, w::Fonts::hAnsi.name, w::Fonts::cs.name};
  const Node& defaults = tree.Insert(styles, el::docDefaults);
  const Node& fonts = tree.Insert(tree.Insert(tree.Insert(defaults, el::rPrDefault), el::rPr), el::rFonts);
  // An index beyond the font table leaves its attribute out: with 5 fonts, index 7 writes nothing
  // for that script.
  for (size_t i = 0; i < std::size(kScripts); ++i)
    if (const size_t font = source.styles.GetUsualFonts()[i]; font < source.fonts.size())
      SetText(tree, fonts, kScripts[i], source.fonts[font].name);
  // Stays empty, as no paragraph defaults are taken from the source.
  tree.Insert(defaults, el::pPrDefault);
}

// A table style's format is wrapped as a row with no second part, so that the table writer can
// serve for it too.
void AddTableStyle(XML::Tree& tree, const Node& style, const FormatSource& source, Bytes format) {
  PutTableFormat(tree, tree.Insert(style, el::tblPr), source, OldRow({format, {}}, source.file.GetForm()));
}

// Writes one style. The number must be that of a filled slot, since the result of Find is used
// unchecked; MakeStyles sees to that.
void AddStyle(XML::Tree& tree, const Node& styles, const FormatSource& source, size_t number) {
  // Indexed by the stored type: 1 paragraph, 2 character, 3 table, 4 numbering. Type 0 and those
  // past the end, such as 7, become paragraph styles.
  constexpr StringRef kTypes[] = {"paragraph", "paragraph", "character", "table", "numbering"};
  const OldStyle& style = *source.styles.Find(number);
  const Node& node = tree.Insert(styles, el::style);
  SetText(tree, node, w::Style::type.name, kTypes[style.type < std::size(kTypes) ? style.type : 0]);
  if (std::ranges::find(kUsualStyles, style.kind) != std::end(kUsualStyles))
    SetText(tree, node, w::Style::default_.name, "1");
  SetText(tree, node, w::Style::styleId.name, style.id);
  PutValue(tree, node, el::name, style.name);
  // Writes a reference to another style by its identifier. It is left out for kNone and for a
  // number whose slot is empty or out of range, so that the XML does not point at a style that was
  // not written.
  const auto link = [&](Name element, uint16_t other) {
    const std::string id = source.styles.GetId(other);
    if (other != OldStyle::kNone && !id.empty()) PutValue(tree, node, element, id);
  };
  link(el::basedOn, style.base);
  link(el::next, style.next);
  // Here 0 means no link. Without the test it would become a link to the style in slot 0.
  if (style.link != 0) link(el::link, style.link);
  if (style.is_locked) tree.Insert(node, el::locked);
  if (style.is_hidden) tree.Insert(node, el::hidden);
  if (style.is_half_hidden) tree.Insert(node, el::semiHidden);
  PutFormats(tree, node, source, style.paragraph_format, style.text_format, number, style.base);
  if (style.table_format) AddTableStyle(tree, node, source, *style.table_format);
}

// The number of a picture that stands for the level's own; none unless it is switched on.
std::optional<uint32_t> FindPictureBullet(Bytes text_format, ModifierForm form) {
  // The switch and the number are separate modifiers that may come in either order, so the list is
  // read to its end before deciding. The last of each counts. A number without the switch gives
  // none; a switch without a number gives picture 0.
  bool is_on = false;
  uint32_t number = 0;
  Modifier modifier;
  for (Modifiers list(text_format, form); list.Next(modifier);) {
    if (modifier.code == 0x4888) is_on = modifier.Get<uint8_t>() & 1;
    if (modifier.code == 0x6887) number = modifier.Get<uint32_t>();
  }
  return is_on ? std::optional(number) : std::nullopt;
}

// Writes one level, either of a list itself or as a replacement within an override. Levels count
// from 0. The style is the paragraph style tied to the level, or OldList::kNoStyle.
void AddLevel(XML::Tree& tree, const Node& parent, const FormatSource& source, const OldLevel& level, size_t number,
              uint16_t style) {
  constexpr StringRef kFollows[] = {"tab", "space", "nothing"}, kSides[] = {"left", "center", "right", "both"};
  const Node& node = tree.Insert(parent, el::lvl);
  SetNumber(tree, node, w::Lvl::ilvl.name, static_cast<int64_t>(number));
  PutNumber(tree, node, el::start, level.first);
  SetToken(tree, tree.Put(node, el::numFmt), kVal, GetNumberFormat(level.format));
  // Without this element a level starts anew after any higher one. A value of 0 says that it never
  // does, others name the level, counted from 1, that makes it start anew.
  if (level.never_restarts) PutNumber(tree, node, el::lvlRestart, level.restarts_behind);
  const std::string id = style == OldList::kNoStyle ? std::string() : source.styles.GetId(style);
  if (!id.empty()) PutValue(tree, node, el::pStyle, id);
  if (level.is_legal) tree.Insert(node, el::isLgl);
  // Unchecked index: ReadLevel rejects levels whose value is above 2. The alignment further down
  // is masked to two bits and so fits its four names.
  PutValue(tree, node, el::suff, kFollows[level.follows]);
  PutValue(tree, node, el::lvlText, level.text);
  if (const auto picture = FindPictureBullet(level.text_format, source.file.GetForm()))
    PutNumber(tree, node, el::lvlPicBulletId, *picture);
  if (level.is_of_word_6) {
    const Node& legacy = tree.Insert(node, el::legacy);
    SetText(tree, legacy, w::LvlLegacy::legacy.name, "1");
    SetNumber(tree, legacy, w::LvlLegacy::legacySpace.name, level.space);
    SetNumber(tree, legacy, w::LvlLegacy::legacyIndent.name, level.indent);
  }
  PutValue(tree, node, el::lvlJc, kSides[level.alignment]);
  PutFormats(tree, node, source, level.paragraph_format, level.text_format, OldStyle::kNone, OldStyle::kNone);
}

// A number that a paragraph of Word 6 describes: 0 format, 1 and 2 how many letters stand before and behind it, 3 bits
// 0 and 1 alignment, 4 to 8 what is set, 11 to 15 to what: bold, italic, small capitals, capitals, struck out; 9
// underlined; 10 first number, 20 the letters
void AddOlderList(XML::Tree& tree, const Node& numbering, StringRef description, int number) {
  // Only a view of the description's memory, which must outlive the fields read from it.
  const Bytes bytes(description.Bytes(), description.size());
  const ByteFields fields(bytes);
  const Node& list = tree.Insert(numbering, el::abstractNum);
  SetNumber(tree, list, w::AbstractNum::abstractNumId.name, number);
  PutValue(tree, list, el::multiLevelType, "singleLevel");
  const Node& level = tree.Insert(list, el::lvl);
  SetNumber(tree, level, w::Lvl::ilvl.name, 0);
  // A first number of 0 leaves the element out.
  if (const auto first = fields.Get<uint16_t>(10)) PutNumber(tree, level, el::start, first);
  SetToken(tree, tree.Put(level, el::numFmt), kVal, GetNumberFormat(fields.Get<uint8_t>(0)));
  PutValue(tree, level, el::suff, "space");
  // The letters before and behind the number stand directly after each other from byte 20 on, one
  // byte each. With lengths 1 and 1 and the bytes "()", the level text becomes "(%1)".
  const size_t before = fields.Get<uint8_t>(1), behind = fields.Get<uint8_t>(2);
  PutValue(tree, level, el::lvlText,
           CleanText(DecodeText(fields.GetPart(20, before), e_page_western)) + "%1" +
               CleanText(DecodeText(fields.GetPart(20 + before, behind), e_page_western)));
  constexpr StringRef kSides[] = {"left", "center", "right", "both"};
  PutValue(tree, level, el::lvlJc, kSides[fields.Get<uint8_t>(3) & 3]);
  // Read as 16 bits, so it spans bytes 3 and 4; the bit numbers above count from the start of byte
  // 3.
  const int look = fields.Get<uint16_t>(3);
  constexpr std::pair<int, Name> kFlags[] = {
      {0, el::b}, {1, el::i}, {2, el::smallCaps}, {3, el::caps}, {4, el::strike}};
  // Each property has two bits: one says that it is set at all, the one 7 higher to what. So
  // 0x0810 gives bold, 0x0010 gives bold with the value "false", which switches it off explicitly,
  // and 0 writes nothing.
  for (const auto& [bit, element] : kFlags)
    if (look >> (4 + bit) & 1) {
      const Node& flag = tree.Put(Gather(tree, level, el::rPr), element);
      if (!(look >> (11 + bit) & 1)) SetText(tree, flag, kVal, "false");
    }
  if (look >> 9 & 1) PutValue(tree, Gather(tree, level, el::rPr), el::u, "single");
  // The list has one use, which bears the same number as its definition.
  const Node& use = tree.Insert(numbering, el::num);
  SetNumber(tree, use, w::Num::numId.name, number);
  PutNumber(tree, use, el::abstractNumId, number);
}

}  // namespace

// Styles keep their slot numbers as they are passed on, since base, next and link refer to those;
// empty slots are passed over.
XML::Tree MakeStyles(const FormatSource& source) {
  XML::Tree tree;
  const Node& styles = tree.Insert(tree.Root(), el::styles);
  AddUsualFonts(tree, styles, source);
  for (size_t i = 0; i < source.styles.GetCount(); ++i)
    if (source.styles.Find(i)) AddStyle(tree, styles, source, i);
  return tree;
}

// Lists come from two places: descriptions found in paragraphs, which bring their own numbers, and
// the list tables, which are read for Word 97 files alone.
XML::Tree MakeNumbering(const FormatSource& source) {
  XML::Tree tree;
  const Node& numbering = tree.Insert(tree.Root(), el::numbering);
  for (const auto& [description, number] : source.older_lists) AddOlderList(tree, numbering, description, number);
  if (!source.file.GetInfo().IsWord97()) return tree;
  const std::vector<OldList> lists = ReadLists(source.file);
  for (size_t i = 0; i < lists.size(); ++i) {
    const Node& list = tree.Insert(numbering, el::abstractNum);
    SetNumber(tree, list, w::AbstractNum::abstractNumId.name, static_cast<int64_t>(i));
    PutValue(tree, list, el::multiLevelType, lists[i].levels.size() == 1 ? "singleLevel" : "multilevel");
    // A damaged level is skipped but still counted, so the levels behind it keep their numbers and
    // their styles.
    for (size_t k = 0; k < lists[i].levels.size(); ++k)
      if (lists[i].levels[k]) AddLevel(tree, list, source, *lists[i].levels[k], k, lists[i].styles[k]);
  }
  int number = 0;
  for (const OldListOverride& one : ReadListOverrides(source.file)) {
    // Counted before anything is skipped, because paragraphs name an override by its place from 1
    // on. If the second of three names an unknown list, the other two still get 1 and 3.
    ++number;
    const auto list = std::ranges::find(lists, one.list, &OldList::id);
    if (list == lists.end()) continue;
    const Node& node = tree.Insert(numbering, el::num);
    SetNumber(tree, node, w::Num::numId.name, number);
    // The position in the vector is the abstractNumId that the loop above gave to the list.
    PutNumber(tree, node, el::abstractNumId, list - lists.begin());
    for (const OldListOverride::Level& level : one.levels) {
      // An entry with neither a first number nor a level changes nothing.
      if (!level.first && !level.level) continue;
      const Node& changed = tree.Insert(node, el::lvlOverride);
      SetNumber(tree, changed, w::NumLvl::ilvl.name, level.number);
      if (level.first) PutNumber(tree, changed, el::startOverride, *level.first);
      // A replaced level carries no style, as the nine style numbers belong to the list.
      if (level.level) AddLevel(tree, changed, source, *level.level, level.number, OldList::kNoStyle);
    }
  }
  return tree;
}

// Nameless fonts are left out. That shifts no references made here, since styles name their fonts
// by name and not by position.
XML::Tree MakeFonts(const FormatSource& source) {
  // An unknown family falls back to "auto". The pitch is masked to two bits, so it needs four
  // names, the last of which repeats "default".
  constexpr StringRef kFamilies[] = {"auto", "roman", "swiss", "modern", "script", "decorative"},
                      kPitches[] = {"default", "fixed", "variable", "default"};
  constexpr XML::Attribute<uint32_t> kSignature[] = {w::FontSig::usb0, w::FontSig::usb1, w::FontSig::usb2,
                                                     w::FontSig::usb3, w::FontSig::csb0, w::FontSig::csb1};
  XML::Tree tree;
  const Node& fonts = tree.Insert(tree.Root(), el::fonts);
  for (const OldWordFont& font : source.fonts) {
    if (font.name.empty()) continue;
    const Node& node = tree.Insert(fonts, el::font);
    SetText(tree, node, w::Font::name.name, font.name);
    if (!font.other_name.empty()) PutValue(tree, node, el::altName, font.other_name);
    PutValue(tree, node, el::panose1, StringConcat(ConcatPiece::HexBytes(AsText(font.panose))));
    PutValue(tree, node, el::charset, StringConcat(ConcatPiece::HexBytes(AsText({&font.charset, 1}))));
    PutValue(tree, node, el::family, kFamilies[font.family < std::size(kFamilies) ? font.family : 0]);
    PutValue(tree, node, el::pitch, kPitches[font.pitch & 3]);
    const Node& signature = tree.Insert(node, el::sig);
    // The six numbers are taken in the order of kSignature: four for Unicode ranges, then two for
    // code pages.
    for (size_t i = 0; i < std::size(kSignature); ++i) tree.Set(signature, kSignature[i], font.signature[i]);
  }
  return tree;
}

}  // namespace qox::Legacy
