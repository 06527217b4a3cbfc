/*
 * Splits a packed format into its blocks and writes them as child elements. Parts walks the blocks
 * by their flags, both for measuring and for writing. ReadProperties collects colours from the
 * bytes behind the format, and FormatWriter looks them up by property number while it writes font,
 * fill and lines.
 */
#include "legacy/excel/looks/PartialFormats.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"

namespace qox::Legacy {

namespace {

namespace x = XML::x;
namespace el = XML::x::el;
namespace tok = XML::tok;
using XML::Node;
using XML::Tree;

constexpr size_t kFontSize = 118, kAlignmentSize = 8, kBorderSize = 8, kFillSize = 4, kProtectionSize = 2;
constexpr uint32_t kNothing = UINT32_MAX;

struct Parts {
  // The blocks have no offsets: each begins where the one before ends, so they must be taken in
  // this order. With only bits 12 and 13 set, the size is 6 + 8 + 4 = 18 bytes.
  explicit Parts(Bytes record) {
    ByteReader reader(record);
    unsaid = reader.Read<uint16_t>();
    flags = reader.Read<uint16_t>();
    has_own_code = reader.Read<uint16_t>() & 1;
    // A block whose bit is clear comes out empty and leaves the reader where it is.
    const auto take = [&](int bit, size_t size) { return flags >> bit & 1 ? reader.ReadBytes(size) : Bytes(); };
    // The user's own code begins with the size of its whole block, these two bytes included, so it
    // is peeked at and not consumed; less than 2 can't be right. A built-in format takes 2 bytes.
    number = take(9, has_own_code ? std::max<size_t>(reader.Peek<uint16_t>(), 2) : 2);
    font = take(10, kFontSize);
    alignment = take(11, kAlignmentSize);
    border = take(12, kBorderSize);
    fill = take(13, kFillSize);
    // Protection isn't written, but it must count in the size, or MeasurePartialFormat would place
    // the properties 2 bytes too early.
    take(14, kProtectionSize);
    size = reader.Tell();
  }

  uint16_t unsaid, flags;
  bool has_own_code;
  Bytes number, font, alignment, border, fill;
  size_t size;
};

std::map<uint16_t, OldColour> ReadProperties(Bytes more) {
  std::map<uint16_t, OldColour> colours;
  ByteReader reader(more, 6);
  for (size_t left = reader.ReadCount<uint16_t>(4); left > 0; --left) {
    const auto kind = reader.Read<uint16_t>();
    const size_t size = reader.Read<uint16_t>();
    // The size includes the 4 bytes of kind and size: 20 means 16 bytes of content. Anything below
    // 4 counts as 4, so the subtraction can't wrap around.
    ByteReader property(reader.ReadBytes(std::max<size_t>(size, 4) - 4));
    // A colour needs 8 bytes; shorter properties are passed over. If a kind comes twice, the later
    // one holds.
    if (property.GetSize() >= 8) colours[kind] = ReadColour(property);
  }
  return colours;
}

class FormatWriter {
public:
  FormatWriter(Tree& tree, const Node& element, const OldWorkbook& workbook, const PartialFormat& format)
      : m_tree(tree),
        m_element(element),
        m_workbook(workbook),
        m_parts(format.format),
        m_colours(ReadProperties(format.more)) {}

  // The order is that of the schema for x:dxf, not that of the record, where the number format
  // comes before the font.
  void Write() {
    if (!m_parts.font.empty()) WriteFont();
    if (!m_parts.number.empty()) WriteNumberFormat();
    if (!m_parts.fill.empty()) WriteFill();
    if (!m_parts.border.empty()) WriteBorder();
  }

private:
  // A colour of later editions goes before that of the palette.
  void PutColour(const Node& parent, XML::Name name, uint16_t property, std::optional<uint32_t> index) {
    const auto own = m_colours.find(property);
    // With neither colour there must be no element at all, so that the cell keeps its own.
    if (own == m_colours.end() && !index) return;
    const OldColour colour = own != m_colours.end() ? own->second : OldColour::FromPalette(*index);
    SetColour(m_tree, m_tree.Insert(parent, name), m_workbook, colour);
  }

  void WriteFont() {
    constexpr uint32_t kItalic = 2, kStruck = 128;
    constexpr uint16_t kTextColour = 13, kBold = 600;
    const ByteFields fields(m_parts.font);
    const Node& font = m_tree.Insert(m_element, el::font);
    const auto style = fields.Get<uint32_t>(68), height = fields.Get<uint32_t>(64), colour = fields.Get<uint32_t>(80);
    const auto unsaid = fields.Get<uint32_t>(88);
    // One bit stands for weight and slant together, so both are written or neither. A normal
    // weight is written as false, which takes bold away from the cell.
    if (!(unsaid & kItalic)) {
      m_tree.Set(m_tree.Insert(font, el::b), x::BooleanProperty::val, fields.Get<uint16_t>(72) >= kBold);
      m_tree.Set(m_tree.Insert(font, el::i), x::BooleanProperty::val, style & kItalic);
    }
    if (!(unsaid & kStruck)) m_tree.Set(m_tree.Insert(font, el::strike), x::BooleanProperty::val, style & kStruck);
    // Heights are in twentieths of a point: 220 gives 11. -1 read without a sign is kNothing.
    if (height != kNothing && height) m_tree.Set(m_tree.Insert(font, el::sz), x::FontSize::val, height / 20.0);
    if (!fields.Get<uint32_t>(96)) {
      constexpr XML::Token kKinds[] = {tok::none, tok::single, tok::double_};
      const auto underline = fields.Get<uint8_t>(76) & 3;
      // Two bits can give 3, which has no entry in the table and becomes none.
      m_tree.Set(m_tree.Insert(font, el::u), x::UnderlineProperty::val, kKinds[underline < 3 ? underline : 0]);
    }
    PutColour(font, el::color, kTextColour, colour == kNothing ? std::nullopt : std::optional(colour));
  }

  void WriteNumberFormat() {
    ByteReader reader(m_parts.number);
    std::string code;
    if (m_parts.has_own_code) {
      reader.Skip(2);
      code = ReadLongText(reader);
    } else {
      // The second byte is the number of the built-in format.
      reader.Skip(1);
      code = m_workbook.FindNumberCode(reader.Read<uint8_t>());
    }
    if (code.empty()) return;
    const Node& node = m_tree.Insert(m_element, el::numFmt);
    m_tree.Set(node, x::NumFmt::formatCode, code);
  }

  void WriteFill() {
    constexpr uint16_t kInk = 4, kPaper = 5;
    const ByteFields fields(m_parts.fill);
    const auto colours = fields.Get<uint16_t>(2);
    const Node& fill = m_tree.Insert(m_tree.Insert(m_element, el::fill), el::patternFill);
    // The flags work in reverse here: a set bit means that the rule says nothing about the
    // pattern, or below about a colour.
    if (!(m_parts.flags & 1)) m_tree.Set(fill, x::PatternFill::patternType, GetPattern(fields.Get<uint16_t>(0) >> 10));
    const auto colour = [&](int bit, uint32_t index) {
      return m_parts.flags >> bit & 1 ? std::nullopt : std::optional(index);
    };
    // The lower 7 bits are the ink, the next 7 the paper: 0x0509 gives 9 and 10.
    PutColour(fill, el::fgColor, kInk, colour(1, colours & 127));
    PutColour(fill, el::bgColor, kPaper, colour(2, colours >> 7 & 127));
  }

  void WriteBorder() {
    const ByteFields fields(m_parts.border);
    const auto styles = fields.Get<uint16_t>(0), across = fields.Get<uint16_t>(2);
    const auto down = fields.Get<uint32_t>(4);
    const struct {
      XML::Name name;
      uint16_t property;
      uint32_t colour;
    } sides[] = {{el::left, 9, across & 127u},
                 {el::right, 10, across >> 7 & 127u},
                 {el::top, 7, down & 127},
                 {el::bottom, 8, down >> 7 & 127}};
    const Node& border = m_tree.Insert(m_element, el::border);
    // The sides stand in the order of their 4 bits in the styles and of their bits in unsaid.
    // Styles of 0x0021 give 1 on the left, 2 on the right and no lines above or below.
    for (int i = 0; i < 4; ++i) {
      constexpr int kFirstUnsaid = 10;
      const uint32_t style = styles >> (4 * i) & 15;
      if (!style || m_parts.unsaid >> (kFirstUnsaid + i) & 1) continue;
      const Node& side = m_tree.Insert(border, sides[i].name);
      m_tree.Set(side, x::BorderPr::style, GetLineStyle(style));
      PutColour(side, el::color, sides[i].property, sides[i].colour);
    }
  }

  Tree& m_tree;
  const Node& m_element;
  const OldWorkbook& m_workbook;
  const Parts m_parts;
  const std::map<uint16_t, OldColour> m_colours;
};

}  // namespace

void PutPartialFormat(Tree& tree, const Node& element, const OldWorkbook& workbook, const PartialFormat& format) {
  FormatWriter(tree, element, workbook, format).Write();
}

size_t MeasurePartialFormat(Bytes record) { return Parts(record).size; }

}  // namespace qox::Legacy
