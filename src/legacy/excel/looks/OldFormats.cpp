/*
 * Translates fonts, cell formats and shared texts of an old workbook into the XML of x:styleSheet
 * and x:sst. MakeSheetStyles reads all cell formats first, lets ReadCellFormats replace palette
 * colours by the richer ones of later records, and then writes a fill, a border and an x:xf for
 * each. The x:xf elements refer to the others by position, so the order and number of what is
 * inserted must agree with the arithmetic in PutCellFormat. ReadFont, ReadColour and SetColour
 * serve styles and texts alike, and PutText writes the pieces of one text for AddSharedTexts.
 */
#include "legacy/excel/looks/OldFormats.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"
#include "legacy/drawing/DrawingLook.h"
#include "legacy/excel/file/ElementMaker.h"
#include "legacy/excel/looks/PartialFormats.h"
#include "legacy/parts/OfficeParts.h"

namespace qox::Legacy {

namespace {

namespace x = XML::x;
namespace el = XML::x::el;
namespace tok = XML::tok;
using XML::Node;
using XML::Tree;

// The rgb attribute takes alpha in its top byte, while the colours of the workbook come without
// it.
constexpr uint32_t kOpaque = 0xFF000000;
constexpr double kTwips = 20;

// The order is that of the line styles in the record, and kNames in PutBorder must follow it.
enum Side : uint8_t { e_left, e_right, e_top, e_bottom, e_diagonal };
constexpr size_t kSides = 5;

struct CellFormat {
  explicit CellFormat(Bytes record) {
    const ByteFields fields(record);
    font = fields.Get<uint16_t>(0), number_format = fields.Get<uint16_t>(2);
    alignment = fields.Get<uint8_t>(6), rotation = fields.Get<uint8_t>(7), indent = fields.Get<uint16_t>(8);
    const auto lines = fields.Get<uint16_t>(10), across = fields.Get<uint16_t>(12), colours = fields.Get<uint16_t>(18);
    const auto down = fields.Get<uint32_t>(14);
    // Four bits for each side, the left one lowest: 0x0021 means style 1 on the left, 2 on the
    // right and none above or below.
    for (size_t i = 0; i < 4; ++i) styles[i] = lines >> (4 * i) & 15;
    styles[e_diagonal] = down >> 21 & 15;
    // Seven bits for each colour, in the order of Side. The u keeps the first two unsigned, as an
    // int would be a narrowing conversion in these braces.
    const uint32_t sides[] = {across & 127u, across >> 7 & 127u, down & 127, down >> 7 & 127, down >> 14 & 127};
    for (size_t i = 0; i < kSides; ++i) side_colours[i] = OldColour::FromPalette(sides[i]);
    diagonals = across >> 14;
    pattern = down >> 26;
    ink = OldColour::FromPalette(colours & 127);
    paper = OldColour::FromPalette(colours >> 7 & 127);
  }

  // Replaces a palette colour with one from a later record. Kinds of properties that are not
  // colours of the fill or of a side change nothing.
  void SetColour(uint16_t property, const OldColour& colour) {
    constexpr uint16_t kInk = 4, kPaper = 5, kFirstSide = 7;
    // Properties number the sides in another order than Side: 7 is the top, 8 the bottom, 9 the
    // left, 10 the right and 11 the diagonal.
    constexpr Side kOrder[] = {e_top, e_bottom, e_left, e_right, e_diagonal};
    if (property == kInk) ink = colour;
    if (property == kPaper) paper = colour;
    if (property >= kFirstSide && property < kFirstSide + kSides) side_colours[kOrder[property - kFirstSide]] = colour;
  }

  uint16_t font, number_format, indent;
  uint8_t alignment, rotation;
  uint8_t styles[kSides];
  uint32_t diagonals, pattern;  // the first one falls, the second rises
  OldColour side_colours[kSides], ink, paper;
};

// Later editions know more colours than those of the palette.
std::vector<CellFormat> ReadCellFormats(const OldWorkbook& workbook) {
  const BiffIndex& records = workbook.GetRecords();
  std::vector<CellFormat> formats;
  // The place in this vector is the number of the cell format, which the records below and the
  // x:xf elements go by, so none may be left out.
  for (const Bytes record : records.GetAll(BiffId::cell_format)) formats.emplace_back(record);
  for (const Bytes record : records.GetAll(BiffId::format_more)) {
    ByteReader reader(record, 14);
    const size_t number = reader.Read<uint16_t>();
    reader.Skip(2);
    if (number >= formats.size()) continue;
    for (size_t left = reader.ReadCount<uint16_t>(4); left > 0; --left) {
      const auto kind = reader.Read<uint16_t>();
      const size_t size = reader.Read<uint16_t>();
      // The size counts the four bytes of kind and size too. Raising it to at least 4 keeps a
      // smaller one from wrapping around to a huge length.
      ByteReader property(reader.ReadBytes(std::max<size_t>(size, 4) - 4));
      // A colour takes 8 bytes; what is shorter can't be one.
      if (property.GetSize() >= 8) formats[number].SetColour(kind, ReadColour(property));
    }
  }
  return formats;
}

// x:font, or x:rPr of a piece of text
void PutFont(Tree& tree, const Node& element, const OldWorkbook& workbook, const OldFont& font) {
  // The two elements share their children except for the name of the font, which is x:rFont in a
  // run and x:name in the styles.
  const bool is_run = element.GetName() == el::rPr;
  tree.Set(tree.Insert(element, is_run ? el::rFont : el::name), x::FontName::val, font.name);
  if (font.height) tree.Set(tree.Insert(element, el::sz), x::FontSize::val, font.height / kTwips);
  if (font.family) tree.Set(tree.Insert(element, el::family), x::IntProperty::val, font.family);
  if (font.char_set) tree.Set(tree.Insert(element, el::charset), x::IntProperty::val, font.char_set);
  const std::pair<XML::Name, bool> kSwitches[] = {{el::b, font.is_bold},
                                                  {el::i, font.is_italic},
                                                  {el::strike, font.is_struck},
                                                  {el::outline, font.is_outlined},
                                                  {el::shadow, font.has_shadow}};
  // The bare element means that the switch is on, so one that is off is left out.
  for (const auto& [name, is_on] : kSwitches)
    if (is_on) tree.Insert(element, name);
  // The font record has only a number in the palette, never a tint or a theme.
  SetColour(tree, tree.Insert(element, el::color), workbook, OldColour::FromPalette(font.colour));
  constexpr std::pair<uint8_t, XML::Token> kUnderlines[] = {
      {1, tok::single}, {2, tok::double_}, {0x21, tok::singleAccounting}, {0x22, tok::doubleAccounting}};
  for (const auto& [code, token] : kUnderlines)
    if (font.underline == code) tree.Set(tree.Insert(element, el::u), x::UnderlineProperty::val, token);
  if (font.script == 1 || font.script == 2)
    tree.Set(tree.Insert(element, el::vertAlign), x::VerticalAlignFontProperty::val,
             font.script == 1 ? tok::superscript : tok::subscript);
}

// Adds one x:border even if the format has no lines, because PutCellFormat computes borderId from
// the number of the format. A side of style 0 gets no element, and its colour is dropped with it.
void PutBorder(Tree& tree, const Node& borders, const OldWorkbook& workbook, const CellFormat& format) {
  constexpr XML::Name kNames[] = {el::left, el::right, el::top, el::bottom, el::diagonal};
  const Node& border = tree.Insert(borders, el::border);
  if (format.diagonals & 1) tree.Set(border, x::Border::diagonalDown, true);
  if (format.diagonals & 2) tree.Set(border, x::Border::diagonalUp, true);
  for (size_t i = 0; i < kSides; ++i) {
    if (!format.styles[i]) continue;
    const Node& side = tree.Insert(border, kNames[i]);
    tree.Set(side, x::BorderPr::style, GetLineStyle(format.styles[i]));
    SetColour(tree, tree.Insert(side, el::color), workbook, format.side_colours[i]);
  }
}

// Returns the x:patternFill, so that the caller can put the colours into it.
const Node& PutFill(Tree& tree, const Node& fills, uint32_t pattern) {
  const Node& node = tree.Insert(tree.Insert(fills, el::fill), el::patternFill);
  tree.Set(node, x::PatternFill::patternType, GetPattern(pattern));
  return node;
}

void PutAlignment(Tree& tree, const Node& element, const CellFormat& format) {
  constexpr XML::Token kAcross[] = {tok::general, tok::left,    tok::center,           tok::right,
                                    tok::fill,    tok::justify, tok::centerContinuous, tok::distributed};
  constexpr XML::Token kDown[] = {tok::top, tok::center, tok::bottom, tok::justify, tok::distributed};
  const Node& node = tree.Insert(element, el::alignment);
  // An alignment of 0x21 gives across 1, left, and down 2, bottom. An indent field of 0x43 gives
  // an indent of 3 and a reading order of 1.
  const uint32_t across = format.alignment & 7, down = format.alignment >> 4 & 7, order = format.indent >> 6 & 3;
  if (across) tree.Set(node, x::CellAlignment::horizontal, kAcross[across]);
  // Three bits reach up to 7 but there are five names, so 5 to 7 write nothing. The eight names of
  // kAcross need no such check.
  if (down < std::size(kDown)) tree.Set(node, x::CellAlignment::vertical, kDown[down]);
  if (format.alignment & 8) tree.Set(node, x::CellAlignment::wrapText, true);
  if (format.alignment & 128) tree.Set(node, x::CellAlignment::justifyLastLine, true);
  if (format.rotation) tree.Set(node, x::CellAlignment::textRotation, format.rotation);
  if (format.indent & 15) tree.Set(node, x::CellAlignment::indent, format.indent & 15);
  if (format.indent & 16) tree.Set(node, x::CellAlignment::shrinkToFit, true);
  if (order) tree.Set(node, x::CellAlignment::readingOrder, order);
}

constexpr uint32_t kFreeBorders = 1, kFreeFills = 2;  // in front of those of the cell formats: no lines, no fill

// Expects that the fill and the border of this format are inserted at the same number behind the
// free ones. Format 3 with a pattern refers to fill 5 and border 4; without a pattern it takes
// fill 0.
void PutCellFormat(Tree& tree, const Node& formats, const CellFormat& format, uint32_t number) {
  const Node& node = tree.Insert(formats, el::xf);
  tree.Set(node, x::Xf::numFmtId, format.number_format);
  // The number 4 is skipped in the file but not in x:fonts: font 5 of the file is element 4, font
  // 3 stays 3.
  tree.Set(node, x::Xf::fontId, format.font > 4 ? format.font - 1 : format.font);
  tree.Set(node, x::Xf::fillId, format.pattern ? kFreeFills + number : 0);
  tree.Set(node, x::Xf::borderId, kFreeBorders + number);
  // The only x:xf in cellStyleXfs, which MakeSheetStyles adds for this.
  tree.Set(node, x::Xf::xfId, 0);
  for (const auto applies :
       {x::Xf::applyNumberFormat, x::Xf::applyFont, x::Xf::applyFill, x::Xf::applyBorder, x::Xf::applyAlignment})
    tree.Set(node, applies, true);
  PutAlignment(tree, node, format);
}

}  // namespace

// Moves the reader on by 8 bytes; ReadCellFormats checks beforehand that they are there.
OldColour ReadColour(ByteReader& reader) {
  OldColour colour;
  colour.kind = reader.Read<uint16_t>();
  colour.tint = reader.Read<int16_t>();
  colour.value = reader.Read<uint32_t>();
  return colour;
}

void SetColour(Tree& tree, const Node& element, const OldWorkbook& workbook, const OldColour& colour) {
  constexpr double kMostTint = 32767;
  // A kind other than these four, such as e_none, sets no colour, so the element stays bare unless
  // there is a tint.
  if (colour.kind == OldColour::e_palette)
    tree.Set(element, x::Color::rgb, kOpaque | workbook.GetColour(colour.value));
  else if (colour.kind == OldColour::e_rgb)
    tree.Set(element, x::Color::rgb, kOpaque | ToRgb(colour.value));
  else if (colour.kind == OldColour::e_theme)
    tree.Set(element, x::Color::theme, colour.value);
  else if (colour.kind == OldColour::e_automatic)
    tree.Set(element, x::Color::auto_, true);
  // From whole numbers to a share between -1 and 1: 16384 becomes about 0.5, -32767 becomes -1.
  if (colour.tint) tree.Set(element, x::Color::tint, colour.tint / kMostTint);
}

// Takes the number as cell formats and runs of text state it, not the place of the record.
OldFont ReadFont(const OldWorkbook& workbook, size_t number) {
  // Font 5 is the fifth record, at place 4, since no font has the number 4.
  ByteReader reader(workbook.GetRecords().Get(BiffId::font, number > 4 ? number - 1 : number));
  constexpr uint16_t kBold = 600;
  OldFont font;
  font.height = reader.Read<uint16_t>();
  const auto flags = reader.Read<uint16_t>();
  font.colour = reader.Read<uint16_t>();
  // The file has a weight here, not a switch: 700 is bold and 400 is not.
  font.is_bold = reader.Read<uint16_t>() >= kBold;
  font.script = static_cast<uint8_t>(reader.Read<uint16_t>());
  font.underline = reader.Read<uint8_t>();
  font.family = reader.Read<uint8_t>();
  font.char_set = reader.Read<uint8_t>();
  reader.Skip(1);
  font.name = ReadShortText(reader);
  font.is_italic = flags & 2, font.is_struck = flags & 8, font.is_outlined = flags & 16, font.has_shadow = flags & 32;
  return font;
}

XML::Token GetLineStyle(uint32_t style) {
  constexpr XML::Token kStyles[] = {tok::none,
                                    tok::thin,
                                    tok::medium,
                                    tok::dashed,
                                    tok::dotted,
                                    tok::thick,
                                    tok::double_,
                                    tok::hair,
                                    tok::mediumDashed,
                                    tok::dashDot,
                                    tok::mediumDashDot,
                                    tok::dashDotDot,
                                    tok::mediumDashDotDot,
                                    tok::slantDashDot};
  // The four bits of a side can also be 14 or 15, which have no name and become no line.
  return style < std::size(kStyles) ? kStyles[style] : tok::none;
}

// The place in the table is the number in the file, so 1 is solid. Its six bits reach 63, and
// numbers from 19 on become none.
XML::Token GetPattern(uint32_t pattern) {
  constexpr XML::Token kPatterns[] = {tok::none,          tok::solid,          tok::mediumGray,   tok::darkGray,
                                      tok::lightGray,     tok::darkHorizontal, tok::darkVertical, tok::darkDown,
                                      tok::darkUp,        tok::darkGrid,       tok::darkTrellis,  tok::lightHorizontal,
                                      tok::lightVertical, tok::lightDown,      tok::lightUp,      tok::lightGrid,
                                      tok::lightTrellis,  tok::gray125,        tok::gray0625};
  return pattern < std::size(kPatterns) ? kPatterns[pattern] : tok::none;
}

// Inserts the sections in the order that the schema of x:styleSheet lists them in. The partial
// formats come last, and rules refer to them by their place in the given vector.
Tree MakeSheetStyles(const OldWorkbook& workbook, const std::vector<PartialFormat>& partial) {
  const BiffIndex& records = workbook.GetRecords();
  const std::vector<CellFormat> formats = ReadCellFormats(workbook);
  Tree tree;
  const Node& styles = tree.Insert(tree.Root(), el::styleSheet);
  const Node& number_formats = tree.Insert(styles, el::numFmts);
  for (const auto& [number, code] : workbook.GetNumberCodes()) {
    const Node& node = tree.Insert(number_formats, el::numFmt);
    tree.Set(node, x::NumFmt::numFmtId, number);
    tree.Set(node, x::NumFmt::formatCode, code);
  }
  const Node& fonts = tree.Insert(styles, el::fonts);
  const size_t font_count = records.GetPlaces(BiffId::font).size();
  // The reverse of the step in ReadFont: element 4 asks for font 5, so that each record is written
  // once and in order.
  for (size_t i = 0; i < font_count; ++i)
    PutFont(tree, tree.Insert(fonts, el::font), workbook, ReadFont(workbook, i < 4 ? i : i + 1));

  const Node &fills = tree.Insert(styles, el::fills), &borders = tree.Insert(styles, el::borders);
  constexpr uint32_t kGray = 17;
  // Spreadsheet programs reserve the first two fills for none and gray125, so those of the cell
  // formats start behind them, at kFreeFills.
  PutFill(tree, fills, 0);
  PutFill(tree, fills, kGray);
  // The border without lines that kFreeBorders counts.
  tree.Insert(borders, el::border);
  tree.Insert(tree.Insert(styles, el::cellStyleXfs), el::xf);
  const Node& cell_formats = tree.Insert(styles, el::cellXfs);
  for (uint32_t i = 0; i < formats.size(); ++i) {
    // Also added for a format without a pattern, which doesn't refer to it. Without it the fills
    // of all later formats would move up by one.
    const Node& fill = PutFill(tree, fills, formats[i].pattern);
    if (formats[i].pattern) {
      SetColour(tree, tree.Insert(fill, el::fgColor), workbook, formats[i].ink);
      SetColour(tree, tree.Insert(fill, el::bgColor), workbook, formats[i].paper);
    }
    PutBorder(tree, borders, workbook, formats[i]);
    PutCellFormat(tree, cell_formats, formats[i], i);
  }
  // The list is left out when it would be empty.
  if (partial.empty()) return tree;
  const Node& list = tree.Insert(styles, el::dxfs);
  for (const PartialFormat& format : partial) PutPartialFormat(tree, tree.Insert(list, el::dxf), workbook, format);
  return tree;
}

// A run with the format of the cell stands in front of the first one.
void PutText(Tree& tree, const Node& element, const OldWorkbook& workbook, const FormattedText& text) {
  const std::u16string_view units = text.units;
  // Plain text stands directly in x:t; only text with runs is split into x:r.
  if (text.runs.empty()) return tree.SetText(tree.Insert(element, el::t), ToXstring(units));
  const auto put = [&](size_t begin, size_t end, const FormattedText::Run* run) {
    // Drops pieces that are empty or begin behind the text, which also keeps substr within its
    // range. With 5 units and runs at 2 and 5, the pieces are 0 to 2 and 2 to 5, and the second
    // run gives none.
    if (begin >= std::min(end, units.size())) return;
    const Node& piece = tree.Insert(element, el::r);
    if (run) PutFont(tree, tree.Insert(piece, el::rPr), workbook, ReadFont(workbook, run->font));
    tree.SetText(tree.Insert(piece, el::t), ToXstring(units.substr(begin, end - begin)));
  };
  put(0, text.runs[0].begin, nullptr);
  // A run ends where the next one begins, and the last one at the end of the text.
  for (size_t i = 0; i < text.runs.size(); ++i)
    put(text.runs[i].begin, i + 1 < text.runs.size() ? text.runs[i + 1].begin : units.size(), &text.runs[i]);
}

void AddSharedTexts(opc::Part& workbook_part, const std::shared_ptr<const OldWorkbook>& workbook) {
  opc::Part& part = AddPart(workbook_part, PartKind::shared_strings);
  // Makes the part without its texts; the function below supplies them one at a time.
  part.SetMaker([] {
    Tree tree;
    tree.Insert(tree.Root(), el::sst);
    return tree;
  });
  // The function holds a share of the workbook, which thus lives as long as the function does.
  part.SetElements(el::sst, el::si, [workbook](const opc::Part::Take& take) {
    ElementMaker maker({el::sst});
    // Cells refer to shared texts by position, so an empty text must yield an element too.
    for (size_t i = 0; i < workbook->GetTexts().GetCount(); ++i) {
      const FormattedText text = workbook->GetTexts().Get(i);
      const Node& element = maker.Add(el::si, 2 + 12 * text.runs.size());
      PutText(maker.GetTree(), element, *workbook, text);
      take(element);
    }
  });
}

}  // namespace qox::Legacy
