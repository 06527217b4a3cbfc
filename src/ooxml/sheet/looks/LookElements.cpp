/*
 * Reads fonts, borders, fills and alignments from XML into the parts of a CellLook. Small helpers
 * read a switch, a line, a gradient or a pattern, and stated colours are looked up through
 * CellColors. What an element leaves out mostly stays an empty optional, so that a look laid over
 * another changes only what it states; an alignment is the exception and comes with defaults for
 * all its fields. ReadPartialLook combines the other readers for a differential format and also
 * adds to the ValueFormats it is given.
 */
#include "ooxml/sheet/looks/LookElements.h"

#include <algorithm>
#include <cmath>

#include "graphics/pixel/Color32.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"
#include "ooxml/drawing/paint/FlowFillProperties.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
namespace tok = XML::tok;
using Layout::Border;
using Layout::LineKind;
using OOXML::Map;
using XML::Node;
using Across = CellAlignment::Across;
using Down = CellAlignment::Down;

// Has three results: no element states nothing, an element without a value means true, and an
// explicit false switches off what a lower look has switched on.
std::optional<bool> ReadSwitch(const Node& font, XML::Name name) {
  const Node* property = font.Child(name);
  return property ? std::optional(property->Get(x::BooleanProperty::val).value_or(true)) : std::nullopt;
}

// Several styles share a kind and differ only in thickness: dashed and mediumDashed are both
// dashes, at 0.5 and 1 point.
struct LineStyle {
  double thickness = 0;  // points
  LineKind kind = LineKind::plain;
};

std::optional<Border> ReadLine(const Node* side, const CellColors& colors) {
  const auto style = side ? side->Get(x::BorderPr::style) : std::nullopt;
  // A side without a style states nothing. The style "none" is different: it gives a border of
  // thickness 0, which is a statement of its own.
  if (!style) return std::nullopt;
  constexpr OOXML::TokenRow<LineStyle> kStyles[] = {{tok::none, {}},
                                                    {tok::thin, {0.5}},
                                                    {tok::medium, {1}},
                                                    {tok::thick, {1.5}},
                                                    {tok::double_, {0.5, LineKind::two}},
                                                    {tok::hair, {0.5, LineKind::square_dots}},
                                                    {tok::dashed, {0.5, LineKind::dashes}},
                                                    {tok::mediumDashed, {1, LineKind::dashes}},
                                                    {tok::dotted, {0.5, LineKind::dots}},
                                                    {tok::dashDot, {0.5, LineKind::dash_dot}},
                                                    {tok::slantDashDot, {0.5, LineKind::dash_dot}},
                                                    {tok::mediumDashDot, {1, LineKind::dash_dot}},
                                                    {tok::dashDotDot, {0.5, LineKind::dash_dot_dot}},
                                                    {tok::mediumDashDotDot, {1, LineKind::dash_dot_dot}}};
  const LineStyle line = Map(kStyles, style, {});
  return Border{.thickness = Layout::ToUnits({line.thickness}),
                .color = colors.Find(side->Child(x::el::color)).value_or(0xFF000000),
                .kind = line.kind};
}

// Gives null if there are no stops, and ReadFill then goes on to the pattern. A stop without a
// position stands at 0, and one without a colour is transparent.
std::shared_ptr<const Layout::Gradient> ReadGradient(const Node& fill, const CellColors& colors) {
  std::vector<Layout::Gradient::Stop> stops;
  for (const Node* stop = fill.First(); stop; stop = stop->Next())
    if (stop->GetName() == x::el::stop)
      stops.push_back({std::clamp(stop->Get(x::GradientStop::position).value_or(0), 0.0, 1.0),
                       colors.Find(stop->Child(x::el::color)).value_or(0)});
  if (stops.empty()) return nullptr;
  // Stable, so that two stops at the same place keep their order in the document. Such a pair
  // makes a sharp edge, and swapping it would turn the colours round.
  std::ranges::stable_sort(stops, {}, &Layout::Gradient::Stop::place);
  double angle = std::fmod(fill.Get(x::GradientFill::degree).value_or(0), 360);
  // After fmod the angle lies between -360 and 360, so -90 becomes 270. The test is negated to
  // catch NaN as well, which ends as 0.
  if (!(angle >= 0)) angle = angle < 0 ? angle + 360 : 0;
  constexpr Layout::Area kArea{0, 0, CellFill::kGradientSize, CellFill::kGradientSize};
  return std::make_shared<Layout::Gradient>(
      Layout::Gradient::CreateGradientFromBox(angle, kArea, Layout::Gradient::Type::linear, std::move(stops)));
}

// How a pattern is drawn, and how much of it its first colour covers, in percent
struct Pattern {
  XML::Token drawn{};
  int density = 0;
};

// A density of 0 tells ReadFill that there is nothing to fill. Solid has 100 and no drawn pattern,
// as it needs no tile.
Pattern FindPattern(std::optional<XML::Token> name) {
  constexpr OOXML::TokenRow<Pattern> kPatterns[] = {{tok::solid, {{}, 100}},
                                                    {tok::gray0625, {tok::pct5, 6}},
                                                    {tok::gray125, {tok::pct10, 13}},
                                                    {tok::lightGray, {tok::pct25, 25}},
                                                    {tok::mediumGray, {tok::pct50, 50}},
                                                    {tok::darkGray, {tok::pct75, 75}},
                                                    {tok::lightHorizontal, {tok::ltHorz, 25}},
                                                    {tok::darkHorizontal, {tok::narHorz, 50}},
                                                    {tok::lightVertical, {tok::ltVert, 25}},
                                                    {tok::darkVertical, {tok::narVert, 50}},
                                                    {tok::lightDown, {tok::ltDnDiag, 25}},
                                                    {tok::darkDown, {tok::dkDnDiag, 50}},
                                                    {tok::lightUp, {tok::ltUpDiag, 25}},
                                                    {tok::darkUp, {tok::dkUpDiag, 50}},
                                                    {tok::lightGrid, {tok::smGrid, 44}},
                                                    {tok::darkGrid, {tok::smCheck, 50}},
                                                    {tok::lightTrellis, {tok::pct30, 30}},
                                                    {tok::darkTrellis, {tok::trellis, 70}}};
  return Map(kPatterns, name, {});
}

// Draws the tile once for each fill that is read. Looks that copy the fill share it through the
// pointer.
std::shared_ptr<const OOXML::PatternTile> MakeTile(XML::Token pattern, uint32_t front, uint32_t back) {
  static const OOXML::FlowTheme kNoTheme;  // the colours are those that are seen
  return std::make_shared<OOXML::PatternTile>(
      OOXML::BuildPatternImage({{front, {}, {}}, {back, {}, {}}, pattern}, {kNoTheme}));
}

}  // namespace

// Serves two elements: fonts of the style lists and x:rPr, the properties of a run of text. The
// latter names its font in another element, and only there is a raised or lowered position read.
TextLook ReadTextLook(const Node& font, const CellColors& colors) {
  TextLook look;
  look.is_bold = ReadSwitch(font, x::el::b);
  look.is_italic = ReadSwitch(font, x::el::i);
  look.is_struck = ReadSwitch(font, x::el::strike);
  if (const Node* underline = font.Child(x::el::u)) {
    constexpr OOXML::TokenRow<Layout::Underline> kKinds[] = {{tok::single, Layout::Underline::plain},
                                                             {tok::singleAccounting, Layout::Underline::plain},
                                                             {tok::double_, Layout::Underline::two},
                                                             {tok::doubleAccounting, Layout::Underline::two}};
    // An underline without a value is a single one. A kind that isn't in the table, such as
    // "none", states that there is no line, which differs from having no element.
    look.underline =
        Map(kKinds, underline->Get(x::UnderlineProperty::val).value_or(tok::single), Layout::Underline::none);
  }
  if (const Node* size = font.Child(x::el::sz)) look.size = size->Get(x::FontSize::val);
  // Written as a negated range so that NaN fails too. A size outside 1 to 409 counts as not
  // stated, and the one below shows through.
  if (look.size && !(*look.size >= 1 && *look.size <= 409)) look.size.reset();
  look.color = colors.Find(font.Child(x::el::color));
  // Text is made opaque whatever alpha the stated colour has.
  if (look.color) *look.color |= 0xFF000000;
  const Node* name = font.Child(font.GetName() == x::el::rPr ? x::el::rFont : x::el::name);
  const auto face = name ? name->Get(x::FontName::val) : std::nullopt;
  if (face && !face->empty()) look.font = face->ToStdString();
  if (font.GetName() != x::el::rPr) return look;
  const Node* script = font.Child(x::el::vertAlign);
  const auto place = script ? script->Get(x::VerticalAlignFontProperty::val) : std::nullopt;
  // Other values leave the script unstated.
  if (place == tok::superscript) look.script = Layout::e_superscript;
  if (place == tok::subscript) look.script = Layout::e_subscript;
  return look;
}

// Overwrites the four sides of the look even where the element has none, so it is meant for a
// fresh look, as both callers pass.
void ReadBorder(const Node& border, const CellColors& colors, CellLook& look) {
  // Left and right may also be called start and end. The second name counts only if the first
  // element is absent, not if it merely lacks a style.
  const auto read = [&](XML::Name name, XML::Name strict_name) {
    const Node* side = border.Child(name);
    return ReadLine(side ? side : border.Child(strict_name), colors);
  };
  look.left = read(x::el::left, x::el::start);
  look.right = read(x::el::right, x::el::end);
  look.top = read(x::el::top, x::el::top);
  look.bottom = read(x::el::bottom, x::el::bottom);
  // One line serves both diagonals, and the flags decide where it goes. With both set the cell
  // gets a cross, with neither the line is dropped.
  const std::optional<Border> diagonal = ReadLine(border.Child(x::el::diagonal), colors);
  if (border.Get(x::Border::diagonalUp) == true) look.rising = diagonal;
  if (border.Get(x::Border::diagonalDown) == true) look.falling = diagonal;
}

// Differential fills, those of ReadPartialLook, follow other rules: a missing pattern name means
// solid, "none" is a statement, and the colour of a solid fill is looked for in the background
// first.
std::optional<CellFill> ReadFill(const Node& fill, const CellColors& colors, bool is_differential) {
  // The colour of the first stop stands in as the plain colour. It is read before the pointer is
  // moved, since braces evaluate their parts from left to right.
  if (const Node* gradient = fill.Child(x::el::gradientFill))
    if (auto read = ReadGradient(*gradient, colors)) return CellFill{read->stops.front().color, std::move(read)};
  const Node* node = fill.Child(x::el::patternFill);
  if (!node) return std::nullopt;
  const auto name = node->Get(x::PatternFill::patternType);
  // An empty fill with alpha 0 rather than nullopt, so that it can lie over the fill below and
  // clear it.
  if (is_differential && name == tok::none) return CellFill{};
  const Pattern pattern = FindPattern(is_differential ? name.value_or(tok::solid) : name);
  if (!pattern.density) return std::nullopt;
  const auto front = colors.Find(node->Child(x::el::fgColor)), back = colors.Find(node->Child(x::el::bgColor));
  if (pattern.density == 100) {
    // The second colour is only a fallback. With neither stated, nothing is filled.
    const auto& color = is_differential ? (back ? back : front) : (front ? front : back);
    return color ? std::optional(CellFill{*color}) : std::nullopt;
  }
  const uint32_t ink = front.value_or(0xFF000000), paper = back.value_or(0xFFFFFFFF);
  // Besides the tile, the fill keeps a plain colour that resembles the pattern from afar: for
  // gray125 the paper is mixed with 13 percent of the ink.
  return CellFill{Common::LerpRGBA(paper, ink, pattern.density / 100.0), nullptr, MakeTile(pattern.drawn, ink, paper)};
}

// Returns a complete alignment, so laying it over another replaces that one as a whole and not
// field by field.
CellAlignment ReadAlignment(const Node& node) {
  using Record = x::CellAlignment;
  constexpr OOXML::TokenRow<Across> kAcross[] = {{tok::left, Across::left},
                                                 {tok::center, Across::center},
                                                 {tok::right, Across::right},
                                                 {tok::fill, Across::fill},
                                                 {tok::justify, Across::justify},
                                                 {tok::centerContinuous, Across::selection},
                                                 {tok::distributed, Across::distributed}};
  constexpr OOXML::TokenRow<Down> kDown[] = {{tok::top, Down::top},
                                             {tok::center, Down::center},
                                             {tok::justify, Down::justify},
                                             {tok::distributed, Down::distributed}};
  CellAlignment alignment{.across = Map(kAcross, node.Get(Record::horizontal), Across::general),
                          .down = Map(kDown, node.Get(Record::vertical), Down::bottom),
                          .rotation = node.Get(Record::textRotation).value_or(0),
                          .indent = std::min(node.Get(Record::indent).value_or(0), 250u),
                          .wraps = node.Get(Record::wrapText).value_or(false),
                          .shrinks = node.Get(Record::shrinkToFit).value_or(false)};
  // Angles end at 180, and only 255, for stacked letters, is allowed beyond. Anything else counts
  // as not rotated.
  if (alignment.rotation > 180 && alignment.rotation != CellAlignment::kStacked) alignment.rotation = 0;
  // Justified text needs several lines, so it wraps even if the flag is off. The comparison covers
  // justify and distributed because they are the last two values of Down; a value added after them
  // would wrap too.
  alignment.wraps |= alignment.down >= Down::justify || alignment.across == Across::justify;
  return alignment;
}

// Starts from an empty look and sets only the parts that the element has. It leaves
// has_usual_color false, so CellStyles::Resolve doesn't take back a colour stated here.
PartialLook ReadPartialLook(const Node& dxf, const CellColors& colors, ValueFormats& formats) {
  PartialLook partial;
  CellLook& look = partial.look;
  if (const Node* border = dxf.Child(x::el::border)) {
    ReadBorder(*border, colors, look);
    // The inner lines are kept beside the look, which has room only for the sides and diagonals of
    // a single cell.
    partial.between_columns = ReadLine(border->Child(x::el::vertical), colors);
    partial.between_rows = ReadLine(border->Child(x::el::horizontal), colors);
  }
  if (const Node* fill = dxf.Child(x::el::fill)) look.fill = ReadFill(*fill, colors, true);
  if (const Node* font = dxf.Child(x::el::font)) look.text = ReadTextLook(*font, colors);
  if (const Node* alignment = dxf.Child(x::el::alignment)) look.alignment = ReadAlignment(*alignment);
  const Node* value = dxf.Child(x::el::numFmt);
  const auto code = value ? value->Get(x::NumFmt::formatCode) : std::nullopt;
  // The code itself is added, and the number that Add returns is kept. The element's own number
  // isn't read.
  if (code && !code->empty()) look.value_format = formats.Add(*code);
  return partial;
}

}  // namespace qox::Sheets
