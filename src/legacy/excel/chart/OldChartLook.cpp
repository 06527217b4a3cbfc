/*
 * Writes the lines, fills, markers, fonts and texts of old charts as elements of the new format.
 * Put opens the shape properties and passes them to PutFill and PutLine, which add the fill and
 * the outline; PutFrame stands before it for frames and decides what a missing one means. Colours
 * come either from the record itself or, by number, from the workbook's palette. PutText writes a
 * label's own text, while PutFont gives just a font and an angle to texts that stand elsewhere.
 * The methods are const and share the workbook and the picture links, which the links' owner must
 * have filled before a fill is written.
 */
#include "legacy/excel/chart/OldChartLook.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/c.h"
#include "legacy/excel/file/BiffText.h"
#include "legacy/excel/looks/DrawnText.h"
#include "legacy/excel/looks/OldFormats.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;
namespace c = XML::c;
namespace tok = XML::tok;
using XML::Node;
using XML::Tree;

// Those of the system are only known by their numbers.
uint32_t GetStoredColour(const OldWorkbook& workbook, uint32_t bgr, uint16_t number) {
  // From 77 to 79 the number decides and the colour stored beside it is ignored; with other
  // numbers it is the other way round.
  constexpr uint16_t kFirstOfSystem = 77, kLastOfSystem = 79;
  return number >= kFirstOfSystem && number <= kLastOfSystem ? workbook.GetColour(number) : ToRgb(bgr);
}

void PutColour(Tree& tree, const Node& parent, uint32_t rgb) {
  tree.Set(tree.Insert(parent, a::el::srgbClr), a::SRgbColor::val, rgb);
}

}  // namespace

// Behind the last colour of the palette the first one follows that may be changed.
uint32_t OldChartLook::GetColour(uint32_t first, uint32_t number) const {
  // The result stays from 8 to 63. Areas start at 24, so number 39 gives 8 + 55 % 56 = 63 and
  // number 40 gives 8 + 56 % 56 = 8. A first colour below 8 would wrap around in the unsigned
  // subtraction.
  constexpr uint32_t kFixed = 8, kOwn = 56;
  return m_workbook.GetColour(kFixed + (first - kFixed + number) % kOwn);
}

// A null holder leaves both records null, so what is drawn then comes from the usual look alone.
// Fill and line are decided apart from each other: one may come from the file and the other from
// the usual look.
void OldChartLook::Put(Tree& tree, const Node& parent, const ChartRecord* holder, const UsualChartLook& usual) const {
  const ChartRecord* area = holder ? holder->Child(ChartId::area) : nullptr;
  const ChartRecord* line = holder ? holder->Child(ChartId::line) : nullptr;
  // The automatic bit drops a record only if there is a usual colour to take its place. Without
  // one the stored colours are still drawn.
  if (area && usual.fill && area->Get<uint16_t>(10) & 1) area = nullptr;  // it is automatic
  if (line && usual.line && line->Get<uint16_t>(8) & 1) line = nullptr;
  // Leaves before the element is inserted, so that no empty c:spPr is written.
  if (!area && !line && !usual.fill && !usual.line) return;
  const Node& properties = tree.Insert(parent, c::el::spPr);
  if (area)
    PutFill(tree, properties, *area, holder->Child(ChartId::drawn_fill));
  else if (usual.fill)
    PutColour(tree, tree.Insert(properties, a::el::solidFill), *usual.fill);
  if (line) return PutLine(tree, properties, *line);
  if (!usual.line) return;
  // Widths are in units of 12700 to the point, so this is 0.75 points.
  constexpr int32_t kThin = 9525;
  const Node& node = tree.Insert(properties, a::el::ln);
  tree.Set(node, a::LineProperties::w, kThin);
  PutColour(tree, tree.Insert(node, a::el::solidFill), *usual.line);
}

void OldChartLook::PutFrame(Tree& tree, const Node& parent, const ChartRecord* frame,
                            const UsualChartLook& usual) const {
  // An existing frame is drawn as stored: the empty look keeps Put from replacing its automatic
  // parts. The usual look serves just where the frame is missing, and it needs a fill to count; a
  // line alone isn't enough.
  if (frame || usual.fill) return Put(tree, parent, frame, frame ? UsualChartLook() : usual);
  const Node& properties = tree.Insert(parent, c::el::spPr);
  // Both are ruled out explicitly, as leaving them out would let the reader of the chart choose a
  // look of its own.
  tree.Insert(properties, a::el::noFill);
  tree.Insert(tree.Insert(properties, a::el::ln), a::el::noFill);
}

// Three sources in falling order: pattern 0 means no fill, even if a drawn fill exists; then a
// drawn fill with options wins over the pattern; then come the pattern and its two colours.
void OldChartLook::PutFill(Tree& tree, const Node& properties, const ChartRecord& area,
                           const ChartRecord* drawn) const {
  // The size of the table of names below. Its first two places stay empty, since patterns 0 and 1
  // are dealt with before it is read.
  constexpr size_t kPatterns = 19;
  const auto pattern = area.Get<uint16_t>(8);
  const uint32_t ink = GetStoredColour(m_workbook, area.Get<uint32_t>(0), area.Get<uint16_t>(12));
  const uint32_t paper = GetStoredColour(m_workbook, area.Get<uint32_t>(4), area.Get<uint16_t>(14));
  if (pattern == 0) {
    tree.Insert(properties, a::el::noFill);
    return;
  }
  // A drawn fill without options falls through to the pattern.
  if (drawn) {
    const RecordTree records(drawn->record.body);
    if (const OfficeRecord* options = records.GetRoot().Child(RecordType::options))
      return WriteFill(tree, properties, m_pictures.Number(ShapeOptions::FromRecord(*options)), m_source);
  }
  // Also keeps the index below within the table: 18 is the last pattern with a name, 19 and above
  // become plain ink.
  if (pattern == 1 || pattern >= kPatterns) return PutColour(tree, tree.Insert(properties, a::el::solidFill), ink);
  constexpr XML::Token kNames[kPatterns] = {{},           {},           tok::pct50,    tok::pct75,    tok::pct25,
                                            tok::narHorz, tok::narVert, tok::dkDnDiag, tok::dkUpDiag, tok::smCheck,
                                            tok::trellis, tok::ltHorz,  tok::ltVert,   tok::ltDnDiag, tok::ltUpDiag,
                                            tok::smGrid,  tok::pct30,   tok::pct10,    tok::pct5};
  const Node& fill = tree.Insert(properties, a::el::pattFill);
  tree.Set(fill, a::PatternFillProperties::prst, kNames[pattern]);
  PutColour(tree, tree.Insert(fill, a::el::fgClr), ink);
  PutColour(tree, tree.Insert(fill, a::el::bgClr), paper);
}

void OldChartLook::PutLine(Tree& tree, const Node& properties, const ChartRecord& line) const {
  // Style 5 splits the numbers: 0 to 4 are solid or dashed, 6 to 8 are grays made of a pattern.
  constexpr uint16_t kNone = 5;
  constexpr int32_t kHair = 3175, kPoint = 12700;
  const auto style = line.Get<uint16_t>(4);
  const auto thickness = line.Get<int16_t>(6);
  const uint32_t colour = GetStoredColour(m_workbook, line.Get<uint32_t>(0), line.Get<uint16_t>(10));
  const Node& node = tree.Insert(properties, a::el::ln);
  // Thickness 0 gives 12700, or one point, and 2 gives 38100, or three. -1 and whatever else is
  // out of range become a hairline of a quarter point.
  tree.Set(node, a::LineProperties::w, thickness >= 0 && thickness < 3 ? (thickness + 1) * kPoint : kHair);
  if (style == kNone) {
    tree.Insert(node, a::el::noFill);
    return;
  }
  constexpr XML::Token kGrays[] = {tok::pct75, tok::pct50, tok::pct25};
  // Style 7 takes kGrays[1], half ink on white. Styles beyond 8 go to the other branch and are
  // drawn in plain colour.
  if (style > kNone && style <= kNone + std::size(kGrays)) {
    const Node& fill = tree.Insert(node, a::el::pattFill);
    tree.Set(fill, a::PatternFillProperties::prst, kGrays[style - kNone - 1]);
    PutColour(tree, tree.Insert(fill, a::el::fgClr), colour);
    PutColour(tree, tree.Insert(fill, a::el::bgClr), 0xFFFFFF);
  } else {
    PutColour(tree, tree.Insert(node, a::el::solidFill), colour);
  }
  constexpr XML::Token kDashes[] = {tok::solid, tok::lgDash, tok::sysDash, tok::lgDashDot, tok::lgDashDotDot};
  // Grays and unknown styles get no dash, since the table ends at style 4.
  if (style < std::size(kDashes))
    tree.Set(tree.Insert(node, a::el::prstDash), a::PresetLineDashProperties::val, kDashes[style]);
}

void OldChartLook::PutMarker(Tree& tree, const Node& series, const ChartRecord& marker, uint32_t number) const {
  constexpr XML::Token kKinds[] = {tok::none, tok::square, tok::diamond, tok::triangle, tok::x,
                                   tok::star, tok::dot,    tok::dash,    tok::circle,   tok::plus};
  // Series 0 gets kind 2, a diamond, and series 1 kind 1, a square. Series 9 starts over with the
  // diamond.
  constexpr uint8_t kAutomatic[] = {2, 1, 3, 4, 5, 8, 9, 6, 7};  // kinds, series by series
  constexpr uint16_t kIsAutomatic = 1, kNoFill = 1 << 4, kNoLine = 1 << 5;
  const auto flags = marker.Get<uint16_t>(10);
  // A stored kind of 0 wins over the automatic flag, so a series without markers stays without
  // them.
  const bool is_automatic = flags & kIsAutomatic && marker.Get<uint16_t>(8);
  const uint16_t kind = is_automatic ? kAutomatic[number % std::size(kAutomatic)] : marker.Get<uint16_t>(8);
  // Automatic markers use the line colour of their series for both inside and border; the offsets
  // matter for the others alone.
  const auto get_colour = [&](size_t colour, size_t index) {
    return is_automatic ? GetLineColour(number)
                        : GetStoredColour(m_workbook, marker.Get<uint32_t>(colour), marker.Get<uint16_t>(index));
  };
  const Node& node = tree.Insert(series, c::el::marker);
  if (kind < std::size(kKinds)) tree.Set(tree.Insert(node, c::el::symbol), c::MarkerStyle::val, kKinds[kind]);
  // Stored 100 gives 5 points. Sizes outside 2 to 72, the range that the format allows, are left
  // out.
  const double size = marker.Get<uint32_t>(16) / 20.0;
  if (size >= 2 && size <= 72)
    tree.Set(tree.Insert(node, c::el::size), c::MarkerSize::val, static_cast<uint32_t>(std::lround(size)));
  const Node& look = tree.Insert(node, c::el::spPr);
  // The flags for no fill and no line also hold for automatic markers. The second stored colour is
  // the inside, the first one the border.
  if (flags & kNoFill)
    tree.Insert(look, a::el::noFill);
  else
    PutColour(tree, tree.Insert(look, a::el::solidFill), get_colour(4, 14));
  const Node& line = tree.Insert(look, a::el::ln);
  if (flags & kNoLine)
    tree.Insert(line, a::el::noFill);
  else
    PutColour(tree, tree.Insert(line, a::el::solidFill), get_colour(0, 12));
}

void OldChartLook::PutFont(Tree& tree, const Node& parent, const ChartRecord& holder, int32_t angle) const {
  constexpr int32_t kParts = 60000;
  const ChartRecord* font = holder.Child(ChartId::font);
  // Without a font and an angle there is nothing to say, so no element is written.
  if (!font && !angle) return;
  const Node& body = tree.Insert(parent, c::el::txPr);
  const Node& properties = tree.Insert(body, a::el::bodyPr);
  // The format turns clockwise in 1/60000 degrees, while a positive angle here turns up: 45
  // becomes -2700000.
  if (angle) tree.Set(properties, a::TextBodyProperties::rot, -angle * kParts);
  tree.Insert(body, a::el::lstStyle);
  const Node& paragraph = tree.Insert(tree.Insert(body, a::el::p), a::el::pPr);
  const Node& text = tree.Insert(paragraph, a::el::defRPr);
  if (font) SetTextFont(tree, text, m_workbook, font->Get<uint16_t>(0));
}

// The font of the whole stands in front of the runs, which have their own.
bool OldChartLook::PutText(Tree& tree, const Node& parent, const ChartRecord& label) const {
  const ChartRecord* stored = label.Child(ChartId::text);
  // Both returns of false come before the first insertion, so the parent is left as it was and the
  // caller can remove it or give it something else.
  if (!stored) return false;
  ByteReader reader = stored->record.Read(2);
  FormattedText text{ReadUnits(reader, reader.Read<uint8_t>()), {}};
  if (text.units.empty()) return false;
  if (const ChartRecord* font = label.Child(ChartId::font)) text.runs.push_back({0, font->Get<uint16_t>(0)});
  if (const ChartRecord* runs = label.Child(ChartId::text_runs)) {
    ByteReader list = runs->record.Read();
    std::vector<FormattedText::Run> own;
    for (size_t left = list.ReadCount<uint16_t>(4); left > 0; --left) {
      const auto begin = list.Read<uint16_t>();
      own.push_back({begin, list.Read<uint16_t>()});
    }
    if (!own.empty() && own.front().begin == 0) text.runs = std::move(own);
  }
  const Node& body = tree.Insert(tree.Insert(parent, c::el::tx), c::el::rich);
  const Node& properties = tree.Insert(body, a::el::bodyPr);
  if (const int32_t angle = GetTextAngle(label.Get<uint16_t>(30)))
    tree.Set(properties, a::TextBodyProperties::rot, -angle * 60000);
  tree.Insert(body, a::el::lstStyle);
  PutParagraphs(tree, body, m_workbook, text, 0);
  return true;
}

// 45 stays 45, 135 gives -45 and 180 gives -90. Values above 180 give 0, so they leave the text
// level.
int32_t GetTextAngle(uint16_t rotation) {
  if (rotation <= 90) return rotation;
  return rotation <= 180 ? 90 - rotation : 0;
}

}  // namespace qox::Legacy
