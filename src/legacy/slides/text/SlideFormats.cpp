/*
 * Reads the masked formats of runs and paragraphs, lays them over one another and writes them as
 * DrawingML. A value that the mask doesn't name stays an empty optional, which `LayOver` passes
 * over and the writers leave out. Formats lie one behind another without a length, so the readers
 * must consume the bytes of fields that nobody uses too; otherwise the next format would begin in
 * the wrong place.
 */
#include "legacy/slides/text/SlideFormats.h"

#include "base/text/Unicode.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "legacy/slides/file/OldSlide.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using XML::Node;
using XML::Token;

// 1587.5 EMUs a unit, so 288 units, half an inch, become 457200.
constexpr double kEmusOfUnit = 914400 / 576.0;
// DrawingML counts percents in thousandths: 100 percent is 100000.
constexpr int32_t kPercent = 1000;

// A stated zero counts as stated and replaces the value below; just an empty optional lets it
// through.
template <class T>
void Take(std::optional<T>& into, const std::optional<T>& top) {
  if (top) into = top;
}

XML::Emu ToEmu(int32_t units) { return static_cast<XML::Emu>(units * kEmusOfUnit); }

// 0x01000000 means number 1 of the scheme. From 8 on the top byte is cut off and the lower 24 bits
// are the colour, so callers must sort out 0xFF with `HasColour` first.
void WriteColour(XML::Tree& tree, const Node& parent, uint32_t colour) {
  constexpr uint32_t kSchemeSize = 8;
  const uint32_t number = colour >> 24;
  WriteSlideColour(tree, parent, number < kSchemeSize ? e_colour_by_number | number : colour & 0xFFFFFF);
}

bool HasColour(uint32_t colour) { return colour >> 24 != 0xFF; }

// Writes nothing if no font is stated or its name is empty, so the inherited font stays.
void WriteFont(XML::Tree& tree, const Node& properties, XML::Name name, std::optional<uint16_t> font,
               const OldDeck& deck) {
  const StringRef typeface = font ? deck.GetFont(*font) : StringRef();
  if (!typeface.empty()) tree.Set(tree.Insert(properties, name), a::TextFont::typeface, typeface);
}

// The sign chooses the unit. 90 is 90 percent of a line and becomes 90000; -48 is a length of 48
// units, an eighth of a point each, and becomes 600, which is 6 points.
void WriteSpacing(XML::Tree& tree, const Node& properties, XML::Name name, std::optional<int16_t> spacing) {
  constexpr double kHundredthsOfUnit = 12.5;  // of a point
  if (!spacing) return;
  const Node& parent = tree.Insert(properties, name);
  if (*spacing >= 0)
    tree.Set(tree.Insert(parent, a::el::spcPct), a::TextSpacingPercent::val, *spacing * kPercent);
  else
    tree.Set(tree.Insert(parent, a::el::spcPts), a::TextSpacingPoint::val,
             static_cast<int32_t>(-*spacing * kHundredthsOfUnit));
}

// The lower half is an index into the kinds, the upper half the first number: 0x00050003 is
// arabicPeriod from 5 on. Unknown kinds become arabicPeriod too, and a start of 1 is left out, as
// it is the default.
void WriteNumbering(XML::Tree& tree, const Node& properties, uint32_t numbering) {
  constexpr Token kKinds[] = {tok::alphaLcPeriod,    tok::alphaUcPeriod, tok::arabicParenR,     tok::arabicPeriod,
                              tok::romanLcParenBoth, tok::romanLcParenR, tok::romanLcPeriod,    tok::romanUcPeriod,
                              tok::alphaLcParenBoth, tok::alphaLcParenR, tok::alphaUcParenBoth, tok::alphaUcParenR,
                              tok::arabicParenBoth,  tok::arabicPlain,   tok::romanUcParenBoth, tok::romanUcParenR};
  const uint32_t kind = numbering & 0xFFFF;
  const Node& number = tree.Insert(properties, a::el::buAutoNum);
  tree.Set(number, a::TextAutonumberBullet::type, kind < std::size(kKinds) ? kKinds[kind] : tok::arabicPeriod);
  if (const uint32_t first = numbering >> 16; first > 1) tree.Set(number, a::TextAutonumberBullet::startAt, first);
}

// Takes the whole format, not just what a paragraph states, as the bullet is written as one. The
// elements follow the order of the schema: colour, size, font, then the number or letter.
void WriteBullet(XML::Tree& tree, const Node& properties, const SlideParagraphFormat& format, const OldDeck& deck) {
  constexpr char16_t kUsualBullet = u'•';
  using Flag = SlideParagraphFormat::Flag;
  if (!(format.flags & Flag::has_bullet)) {
    // Stated outright, since without any element the bullet of a lower level would show.
    tree.Insert(properties, a::el::buNone);
    return;
  }
  // A flag that isn't known doesn't hold back a value; one that is known and off does. With known
  // flags 5 and flags 1, a stated colour is ignored; with known flags 1 it is used.
  const auto has = [&format](Flag flag) { return !(format.known_flags & flag) || format.flags & flag; };
  if (format.bullet_colour && has(Flag::has_bullet_colour) && HasColour(*format.bullet_colour))
    WriteColour(tree, tree.Insert(properties, a::el::buClr), *format.bullet_colour);
  // Above 0 percents, below 0 points: 75 becomes 75000, -12 becomes 1200 hundredths. 0 writes
  // nothing.
  if (const int size = format.bullet_size.value_or(0); size != 0 && has(Flag::has_bullet_size)) {
    if (size > 0)
      tree.Set(tree.Insert(properties, a::el::buSzPct), a::TextBulletSizePercent::val, size * kPercent);
    else
      tree.Set(tree.Insert(properties, a::el::buSzPts), a::TextBulletSizePoint::val, -size * 100);
  }
  // A number replaces the letter and its font, but keeps the colour and size written above.
  if (format.numbering) return WriteNumbering(tree, properties, *format.numbering);
  if (has(Flag::has_bullet_font)) WriteFont(tree, properties, a::el::buFont, format.bullet_font, deck);
  const char16_t bullet = format.bullet.value_or(kUsualBullet);
  tree.Set(tree.Insert(properties, a::el::buChar), a::TextCharBullet::char_,
           Uni::FromUTF16Native(UStringRef(&bullet, 1)));
}

void WriteTabs(XML::Tree& tree, const Node& properties, const std::vector<SlideTab>& tabs) {
  constexpr Token kKinds[] = {tok::l, tok::ctr, tok::r, tok::dec};
  // An empty list of tabs still writes its element.
  const Node& list = tree.Insert(properties, a::el::tabLst);
  for (const SlideTab& tab : tabs) {
    const Node& stop = tree.Insert(list, a::el::tab);
    tree.Set(stop, a::TextTabStop::pos, ToEmu(tab.position));
    tree.Set(stop, a::TextTabStop::algn, kKinds[tab.kind < std::size(kKinds) ? tab.kind : 0]);
  }
}

}  // namespace

// Example: the mask 0x00020001 is followed by 16 bits of flags and 16 bits of size. Values 1 and
// 24 then give bold text of 24 points.
SlideRunFormat SlideRunFormat::Read(ByteReader& reader) {
  SlideRunFormat format;
  const auto mask = reader.Read<uint32_t>();
  // Takes as many bytes as the type within the optional has, so changing the type of a field
  // changes what is read.
  const auto read = [&](int bit, auto& into) {
    if (mask >> bit & 1) into = reader.Read<typename std::remove_reference_t<decltype(into)>::value_type>();
  };
  format.known_flags = static_cast<uint16_t>(mask);
  if (format.known_flags) format.flags = reader.Read<uint16_t>();
  std::optional<uint16_t> old_font;
  // The order is that of the bytes, not of the bits: fonts come before the size, though 21 to 23
  // are higher than 17.
  read(16, format.font);
  read(21, format.asian_font);
  read(22, old_font);
  read(23, format.symbol_font);
  read(17, format.size);
  read(18, format.colour);
  read(19, format.raise);
  constexpr std::pair<int, size_t> kUnread[] = {{20, 4}, {24, 2}, {25, 2}, {26, 4}};
  for (const auto& [bit, size] : kUnread)
    if (mask >> bit & 1) reader.Skip(size);
  return format;
}

// Flags known to the upper format replace those below, the others stay. Bold and italic (3) under
// a format that knows just bold, and has it off, leave 2.
void SlideRunFormat::LayOver(const SlideRunFormat& top) {
  flags = static_cast<uint16_t>((flags & ~top.known_flags) | (top.flags & top.known_flags));
  known_flags |= top.known_flags;
  Take(font, top.font);
  Take(asian_font, top.asian_font);
  Take(symbol_font, top.symbol_font);
  Take(size, top.size);
  Take(colour, top.colour);
  Take(raise, top.raise);
}

std::vector<SlideTab> ReadSlideTabs(ByteReader& reader) {
  std::vector<SlideTab> tabs;
  for (size_t left = reader.ReadCount<uint16_t>(4); left > 0; --left)
    tabs.push_back({reader.Read<uint16_t>(), reader.Read<uint16_t>()});
  return tabs;
}

// Just the four flags of the bullet are kept. `numbering` stays empty, as it isn't among these
// bytes.
SlideParagraphFormat SlideParagraphFormat::Read(ByteReader& reader) {
  SlideParagraphFormat format;
  const auto mask = reader.Read<uint32_t>();
  const auto read = [&](int bit, auto& into) {
    if (mask >> bit & 1) into = reader.Read<typename std::remove_reference_t<decltype(into)>::value_type>();
  };
  format.known_flags = mask & 15;
  if (format.known_flags) format.flags = reader.Read<uint16_t>() & 15;
  read(7, format.bullet);
  read(4, format.bullet_font);
  read(6, format.bullet_size);
  read(5, format.bullet_colour);
  read(11, format.alignment);
  read(12, format.line);
  read(13, format.before);
  read(14, format.behind);
  read(8, format.margin);
  read(10, format.first_line);
  read(15, format.tab_distance);
  // A list without tabs is stated nonetheless and replaces the one below.
  if (mask >> 20 & 1) format.tabs = ReadSlideTabs(reader);
  constexpr uint32_t kLetters = 1 << 16, kBreaks = 7 << 17;
  if (mask & kLetters) reader.Skip(2);
  // The three bits of line breaks share one field of 16 bits, so it is skipped once, however many
  // are set.
  if (mask & kBreaks) reader.Skip(2);
  read(21, format.direction);
  return format;
}

void SlideParagraphFormat::LayOver(const SlideParagraphFormat& top) {
  flags = static_cast<uint16_t>((flags & ~top.known_flags) | (top.flags & top.known_flags));
  known_flags |= top.known_flags;
  Take(bullet, top.bullet);
  Take(bullet_font, top.bullet_font);
  Take(bullet_size, top.bullet_size);
  Take(bullet_colour, top.bullet_colour);
  Take(alignment, top.alignment);
  Take(line, top.line);
  Take(before, top.before);
  Take(behind, top.behind);
  Take(margin, top.margin);
  Take(first_line, top.first_line);
  Take(tab_distance, top.tab_distance);
  // Tabs are replaced as a whole, not merged stop by stop.
  Take(tabs, top.tabs);
  Take(direction, top.direction);
  Take(numbering, top.numbering);
}

void WriteRunFormat(XML::Tree& tree, const Node& properties, const SlideRunFormat& own, const OldDeck& deck) {
  using Text = a::TextCharacterProperties;
  using Flag = SlideRunFormat::Flag;
  // In hundredths of a point: 18 becomes 1800.
  if (own.size) tree.Set(properties, Text::sz, *own.size * 100);
  // A known flag is written even if it is off; leaving it out would let the bold of a lower level
  // through.
  if (own.known_flags & Flag::bold) tree.Set(properties, Text::b, own.flags & Flag::bold);
  if (own.known_flags & Flag::italic) tree.Set(properties, Text::i, own.flags & Flag::italic);
  if (own.known_flags & Flag::underlined)
    tree.Set(properties, Text::u, own.flags & Flag::underlined ? tok::sng : tok::none);
  if (own.raise) tree.Set(properties, Text::baseline, *own.raise * kPercent);
  // The fill must precede the fonts, and these go latin, ea, sym, as the schema orders them.
  if (own.colour && HasColour(*own.colour)) WriteColour(tree, tree.Insert(properties, a::el::solidFill), *own.colour);
  WriteFont(tree, properties, a::el::latin, own.font, deck);
  WriteFont(tree, properties, a::el::ea, own.asian_font, deck);
  WriteFont(tree, properties, a::el::sym, own.symbol_font, deck);
}

void WriteParagraphFormat(XML::Tree& tree, const Node& properties, const SlideParagraphFormat& own,
                          const SlideParagraphFormat& whole, const OldDeck& deck) {
  using Paragraph = a::TextParagraphProperties;
  // Both lengths count from the same edge, whereas indent counts from marL. A margin of 216 with a
  // first line at 0 gives 342900 and -342900. If just one is stated, the other comes from `whole`.
  if (own.margin || own.first_line) {
    const int margin = whole.margin.value_or(0);
    tree.Set(properties, Paragraph::marL, ToEmu(margin));
    tree.Set(properties, Paragraph::indent, ToEmu(whole.first_line.value_or(0) - margin));
  }
  constexpr Token kAlignments[] = {tok::l, tok::ctr, tok::r, tok::just, tok::dist, tok::thaiDist, tok::justLow};
  // The cast turns negative values into large ones, -1 into 65535, so one comparison keeps both
  // ends within the table.
  if (own.alignment && static_cast<uint16_t>(*own.alignment) < std::size(kAlignments))
    tree.Set(properties, Paragraph::algn, kAlignments[*own.alignment]);
  if (own.tab_distance) tree.Set(properties, Paragraph::defTabSz, ToEmu(*own.tab_distance));
  if (own.direction) tree.Set(properties, Paragraph::rtl, *own.direction == 1);
  WriteSpacing(tree, properties, a::el::lnSpc, own.line);
  WriteSpacing(tree, properties, a::el::spcBef, own.before);
  WriteSpacing(tree, properties, a::el::spcAft, own.behind);
  // One stated detail, such as a colour, is enough to write the bullet anew, with the rest taken
  // from `whole`.
  if (own.SaysAnythingOfBullets()) WriteBullet(tree, properties, whole, deck);
  if (own.tabs) WriteTabs(tree, properties, *own.tabs);
}

}  // namespace qox::Legacy
