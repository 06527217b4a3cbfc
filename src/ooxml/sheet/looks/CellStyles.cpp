// A format of a cell may be based on a named style, and both name a font, a fill and a border of lists. The first of
// each list is the normal one, which states nothing.
#include "ooxml/sheet/looks/CellStyles.h"

#include <algorithm>
#include <cmath>

#include "graphics/pixel/Color32.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"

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

constexpr double kNormalSize = 11;

std::optional<bool> ReadSwitch(const Node& font, XML::Name name) {
  const Node* property = font.Child(name);
  return property ? std::optional(property->Get(x::BooleanProperty::val).value_or(true)) : std::nullopt;
}

struct LineStyle {
  double thickness = 0;  // points
  LineKind kind = LineKind::plain;
};

std::optional<Border> ReadLine(const Node* side, const CellColors& colors) {
  const auto style = side ? side->Get(x::BorderPr::style) : std::nullopt;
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

void ReadBorder(const Node& border, const CellColors& colors, CellLook& look) {
  const auto read = [&](XML::Name name, XML::Name strict_name) {
    const Node* side = border.Child(name);
    return ReadLine(side ? side : border.Child(strict_name), colors);
  };
  look.left = read(x::el::left, x::el::start);
  look.right = read(x::el::right, x::el::end);
  look.top = read(x::el::top, x::el::top);
  look.bottom = read(x::el::bottom, x::el::bottom);
  const std::optional<Border> diagonal = ReadLine(border.Child(x::el::diagonal), colors);
  if (border.Get(x::Border::diagonalUp) == true) look.rising = diagonal;
  if (border.Get(x::Border::diagonalDown) == true) look.falling = diagonal;
}

std::shared_ptr<const Layout::Gradient> ReadGradient(const Node& fill, const CellColors& colors) {
  std::vector<Layout::Gradient::Stop> stops;
  for (const Node* stop = fill.First(); stop; stop = stop->Next())
    if (stop->GetName() == x::el::stop)
      stops.push_back({std::clamp(stop->Get(x::GradientStop::position).value_or(0), 0.0, 1.0),
                       colors.Find(stop->Child(x::el::color)).value_or(0)});
  if (stops.empty()) return nullptr;
  std::ranges::stable_sort(stops, {}, &Layout::Gradient::Stop::place);
  double angle = std::fmod(fill.Get(x::GradientFill::degree).value_or(0), 360);
  if (!(angle >= 0)) angle = angle < 0 ? angle + 360 : 0;
  constexpr Layout::Area kArea{0, 0, CellFill::kGradientSize, CellFill::kGradientSize};
  return std::make_shared<Layout::Gradient>(
      Layout::Gradient::CreateGradientFromBox(angle, kArea, Layout::Gradient::Type::linear, std::move(stops)));
}

// How much of a pattern its first colour covers, in percent.
int GetDensity(std::optional<XML::Token> pattern) {
  constexpr OOXML::TokenRow<int> kDensities[] = {
      {tok::solid, 100},        {tok::gray0625, 6},      {tok::gray125, 13},         {tok::lightGray, 25},
      {tok::mediumGray, 50},    {tok::darkGray, 75},     {tok::lightHorizontal, 25}, {tok::darkHorizontal, 50},
      {tok::lightVertical, 25}, {tok::darkVertical, 50}, {tok::lightDown, 25},       {tok::darkDown, 50},
      {tok::lightUp, 25},       {tok::darkUp, 50},       {tok::lightGrid, 44},       {tok::darkGrid, 50},
      {tok::lightTrellis, 50},  {tok::darkTrellis, 75}};
  return Map(kDensities, pattern, 0);
}

std::optional<CellFill> ReadFill(const Node& fill, const CellColors& colors) {
  if (const Node* gradient = fill.Child(x::el::gradientFill))
    if (auto read = ReadGradient(*gradient, colors)) return CellFill{read->stops.front().color, std::move(read)};
  const Node* pattern = fill.Child(x::el::patternFill);
  const int density = pattern ? GetDensity(pattern->Get(x::PatternFill::patternType)) : 0;
  if (!density) return std::nullopt;
  const auto front = colors.Find(pattern->Child(x::el::fgColor)), back = colors.Find(pattern->Child(x::el::bgColor));
  if (density == 100) return front || back ? std::optional(CellFill{front ? *front : *back}) : std::nullopt;
  return CellFill{Common::LerpRGBA(back.value_or(0xFFFFFFFF), front.value_or(0xFF000000), density / 100.0)};
}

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
  if (alignment.rotation > 180 && alignment.rotation != CellAlignment::kStacked) alignment.rotation = 0;
  alignment.wraps |= alignment.down >= Down::justify || alignment.across == Across::justify;
  return alignment;
}

template <class Read>
auto ReadList(const Node* list, XML::Name name, const Read& read) {
  std::vector<decltype(read(*list))> all;
  for (const Node* node = list ? list->First() : nullptr; node; node = node->Next())
    if (node->GetName() == name) all.push_back(read(*node));
  return all;
}

class FormatReader {
public:
  FormatReader(const Node& styles, const CellColors& colors)
      : m_fonts(ReadList(styles.Child(x::el::fonts), x::el::font,
                         [&](const Node& font) { return ReadTextLook(font, colors); })),
        m_fills(ReadList(styles.Child(x::el::fills), x::el::fill,
                         [&](const Node& fill) { return ReadFill(fill, colors); })),
        m_borders(ReadList(styles.Child(x::el::borders), x::el::border,
                           [&](const Node& border) {
                             CellLook look;
                             ReadBorder(border, colors, look);
                             return look;
                           })),
        m_parents(ReadList(styles.Child(x::el::cellStyleXfs), x::el::xf, [](const Node& node) { return &node; })) {}

  std::optional<TextLook> GetNormalFont() const {
    return m_fonts.empty() ? std::nullopt : std::optional(m_fonts.front());
  }

  // What a format doesn't state comes from its parent, if that applies it.
  CellLook Read(const Node& format) const {
    const uint32_t number = format.Get(x::Xf::xfId).value_or(0);
    const Node* parent = number < m_parents.size() ? m_parents[number] : nullptr;
    const auto find = [&](auto id, auto applies) {
      const std::optional<uint32_t> own = format.Get(id);
      const bool is_inherited = parent && parent->Get(applies).value_or(true);
      return own || !is_inherited ? own.value_or(0) : parent->Get(id).value_or(0);
    };
    CellLook look;
    if (const uint32_t border = find(x::Xf::borderId, x::Xf::applyBorder); border && border < m_borders.size())
      look = m_borders[border];
    const uint32_t font = find(x::Xf::fontId, x::Xf::applyFont);
    if (font && font < m_fonts.size()) look.text = m_fonts[font];
    uint32_t fill = find(x::Xf::fillId, x::Xf::applyFill);
    if (format.Get(x::Xf::applyFill) == false && parent) fill = parent->Get(x::Xf::fillId).value_or(0);
    if (fill && fill < m_fills.size()) look.fill = m_fills[fill];
    if (const uint32_t value = find(x::Xf::numFmtId, x::Xf::applyNumberFormat)) look.value_format = value;
    const Node* alignment = format.Child(x::el::alignment);
    const bool is_ignored =
        !format.Get(x::Xf::applyAlignment).value_or(false) && parent && parent->Get(x::Xf::applyAlignment) == false;
    if (alignment && !is_ignored) look.alignment = ReadAlignment(*alignment);
    return look;
  }

private:
  std::vector<TextLook> m_fonts;
  std::vector<std::optional<CellFill>> m_fills;
  std::vector<CellLook> m_borders;
  std::vector<const Node*> m_parents;
};

}  // namespace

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
    look.underline =
        Map(kKinds, underline->Get(x::UnderlineProperty::val).value_or(tok::single), Layout::Underline::none);
  }
  if (const Node* size = font.Child(x::el::sz)) look.size = size->Get(x::FontSize::val);
  if (look.size && !(*look.size >= 1 && *look.size <= 409)) look.size.reset();
  look.color = colors.Find(font.Child(x::el::color));
  if (look.color) *look.color |= 0xFF000000;
  const Node* name = font.Child(font.GetName() == x::el::rPr ? x::el::rFont : x::el::name);
  const auto face = name ? name->Get(x::FontName::val) : std::nullopt;
  if (face && !face->empty()) look.font = face->ToStdString();
  if (font.GetName() != x::el::rPr) return look;
  const Node* script = font.Child(x::el::vertAlign);
  const auto place = script ? script->Get(x::VerticalAlignFontProperty::val) : std::nullopt;
  if (place == tok::superscript) look.script = Layout::e_superscript;
  if (place == tok::subscript) look.script = Layout::e_subscript;
  return look;
}

CellStyles::CellStyles(const Node* styles, const CellColors& colors) {
  m_normal.text.font = "Calibri";
  m_normal.text.size = kNormalSize;
  m_normal.text.color = 0xFF000000;
  if (!styles) return;
  const FormatReader reader(*styles, colors);
  if (const auto font = reader.GetNormalFont()) OOXML::Overlay(m_normal.text, *font);
  m_formats =
      ReadList(styles->Child(x::el::cellXfs), x::el::xf, [&](const Node& format) { return reader.Read(format); });
}

const CellLook& CellStyles::Resolve(const std::vector<uint32_t>& formats) {
  const auto [place, is_new] = m_resolved.try_emplace(formats, m_normal);
  if (is_new)
    for (const uint32_t format : formats) place->second.Add(GetFormat(format));
  return place->second;
}

}  // namespace qox::Sheets
