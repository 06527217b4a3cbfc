/*
 * Works out how parts of a chart look by laying what the file states over the defaults of its
 * style. The constructor settles the style number, the first series colour and the base text, on
 * which the later calls build. Fills, lines and text are then resolved on demand from the node
 * passed in, and with nothing stated there they come back as the caller's usual look or, for text,
 * as null. Colours are resolved with the themed host rather than the host passed in.
 */
#include "ooxml/drawing/charts/look/ChartLook.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/c14.h"
#include "io/schema/office/cs.h"
#include "io/schema/office/cx.h"
#include "ooxml/drawing/charts/SeriesColors.h"
#include "ooxml/drawing/charts/look/ChartElements.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace c = XML::c;
namespace tok = XML::tok;
using Layout::Shape;
using XML::Node;

// Newer files state the number plus 100. The plain one is for older programs then.
uint32_t ReadStyle(const Node& space) {
  constexpr uint32_t kNewer = 100;
  const uint32_t newer = ReadValue(&space, XML::c14::el::style, XML::c14::Style::val).value_or(0);
  // A newer number of 102 means style 2. One that is missing or at most 100 is ignored in favour
  // of c:style, and without that the usual style holds.
  return newer > kNewer ? newer - kNewer : ReadValue(&space, c::el::style, c::Style::val).value_or(kUsualChartStyle);
}

// Serves both kinds of chart: c:txPr is tried first, then cx:txPr.
const Node* FindText(const Node* parent) {
  const Node* text = Descend(parent, c::el::txPr);
  return text ? text : Descend(parent, XML::cx::el::txPr);
}

}  // namespace

// m_numbered is built from m_style, and members are set up in the order of their declaration, so
// m_style has to stay declared before it.
ChartLook::ChartLook(const Node& chart_space, const opc::Part& part, const iDrawingHost& host)
    : m_part(part),
      m_host(chart_space, part, host),
      m_usual_looks(FindBeside(part, "/chartStyle", XML::cs::el::chartStyle)),
      m_style(ReadStyle(chart_space)),
      m_numbered(m_style) {
  m_first_color = GetSeriesColor(0, 1);
  m_text.latin = "+mn-lt", m_text.east_asian = "+mn-ea", m_text.complex = "+mn-cs";
  m_text.fill = FlowSolidFill{.argb = 0xFF000000, .scheme = tok::tx1, .transforms = {}};  // white on dark slides
  // 0 means that the numbered style has no text colour of its own. The text that the chart space
  // states comes last and so wins over both colours.
  if (const uint32_t color = m_numbered.GetTextColor(m_host.GetColors()))
    m_text.fill = FlowSolidFill{.argb = color, .scheme = {}, .transforms = {}};
  m_text = ReadText(&chart_space, m_text);
  // Has to be noted before the default size goes in, or every chart would seem to have chosen one.
  // Sizes are in hundredths of a point, so 1000 is 10 points.
  m_states_size = m_text.size.has_value();
  if (!m_states_size) m_text.size = 1000;
}

ColorContext ChartLook::GetColors() const {
  const ColorContext colors = m_host.GetColors();
  return {colors.theme, colors.map, m_first_color};
}

const Node* ChartLook::FindUsualLook(XML::Name element) const {
  return Descend(m_usual_looks, element, XML::cs::el::spPr);
}

Layout::ChartFill ChartLook::GetFill(const Node* look, uint32_t usual) const {
  const auto stated = look ? FindFill(*look, &m_part) : std::nullopt;
  // Charts have no pictures in their areas, which must be seen all the same.
  if (!stated || std::holds_alternative<FlowBlipFillProperties>(*stated)) return {usual, {}};
  const ColorContext colors = GetColors();
  // The plain colour is set for gradients too. It is all that remains of one with fewer than two
  // stops.
  Layout::ChartFill fill{GetPlainColor(*stated, colors), {}};
  const auto* gradient = std::get_if<FlowGradientFillProperties>(&*stated);
  if (!gradient || gradient->stops.size() < 2) return fill;
  Layout::ChartGradient& made = fill.gradient.Own();
  made.type = gradient->is_radial ? Layout::Gradient::Type::radial : Layout::Gradient::Type::linear;
  made.angle = gradient->angle;
  for (const FlowGradientStop& stop : gradient->stops)
    made.stops.push_back({stop.position, Resolve(stop.color, colors)});
  return fill;
}

Layout::ChartLine ChartLook::GetLine(const Node* look, Layout::ChartLine line) const {
  const Node* stated = Descend(look, a::el::ln);
  // Without a:ln the usual line is returned whole. With it, colour, width, cap and join are
  // replaced only where stated, but the dashes are always set anew.
  if (!stated) return line;
  const FlowOutline outline = ReadOutline(*stated, &m_part);
  if (outline.fill) line.color = GetPlainColor(*outline.fill, GetColors());
  if (outline.width) line.width = std::max(ToUnits(*outline.width), 1);  // hairlines have a width of 0
  if (outline.cap)
    line.cap = outline.cap == tok::rnd  ? Shape::Cap::round
               : outline.cap == tok::sq ? Shape::Cap::square
                                        : Shape::Cap::butt;
  if (outline.join == a::el::bevel) line.join = Shape::Join::bevel;
  if (outline.join == a::el::miter) line.join = Shape::Join::miter;
  Shape dashed;
  // Dashes are worked out from the width and cap of the line, so this must follow the steps that
  // settle both.
  dashed.width = line.width, dashed.cap = line.cap;
  SetDashes(GetDashPattern(outline.dash), dashed);
  line.dashes = std::move(dashed.dashes);
  return line;
}

Layout::ChartLine ChartLook::GetFrameLine(const Node* look, Layout::ChartLine usual) const {
  // A text colour from the numbered style replaces the caller's whole line, not just its colour.
  // What the part states itself still wins in GetLine.
  if (const uint32_t color = m_numbered.GetTextColor(GetColors())) usual = {color, 30};
  return GetLine(look, std::move(usual));
}

uint32_t ChartLook::GetSeriesColor(uint32_t number, uint32_t count) const {
  return OOXML::GetSeriesColor(m_style, number, count, m_host.GetColors());
}

FlowDmlRunProperties ChartLook::ReadText(const Node* parent, FlowDmlRunProperties text) const {
  const Node* format = Descend(FindText(parent), a::el::p, a::el::pPr, a::el::defRPr);
  if (format) Overlay(text, ReadTextProperties(*format, &m_part));
  return text;
}

// Titles are larger than all other text, but not by as much where the file has chosen a size.
FlowDmlRunProperties ChartLook::GetTitleText(bool is_of_chart) const {
  FlowDmlRunProperties text = m_text;
  text.bold = true;
  // The size is there in any case, as the constructor fills it in. Without a stated size 1000
  // becomes 1800; a stated 1200 becomes 1440. Fractions are cut off.
  if (is_of_chart) text.size = static_cast<int32_t>(*text.size * (m_states_size ? 1.2 : 1.8));
  return text;
}

std::shared_ptr<Layout::Style> ChartLook::GetStyle(const Node* parent) const {
  return FindText(parent) ? MakeStyle(ReadText(parent, m_text)) : nullptr;
}

std::shared_ptr<Layout::Style> ChartLook::MakeStyle(const FlowDmlRunProperties& text) const {
  using Layout::ResolvedFormat;
  // The format is that of Latin text, whatever the script of the letters will be. Only the
  // properties set below are passed on.
  const ResolvedFormat format = MakeTextFormat(text, ScriptClass::latin, m_host.GetColors());
  auto style = std::make_shared<Layout::Style>();
  style->Set<&ResolvedFormat::font>(format.font).Set<&ResolvedFormat::size>(format.size);
  style->Set<&ResolvedFormat::color>(format.color).Set<&ResolvedFormat::language>(format.language);
  style->SetFlags(format.flags, true);
  return style;
}

std::optional<double> ReadTurn(const Node* body) {
  constexpr double kDegree = 60000;
  constexpr int32_t kOwn = -60000000;  // "as it fits", as office programs write it
  const Node* room = Descend(body, a::el::bodyPr);
  if (!room) return {};
  const std::optional<XML::Token> direction = room->Get(a::TextBodyProperties::vert);
  // A vertical direction decides alone, and any rotation stated beside it is ignored.
  if (direction == tok::vert || direction == tok::eaVert) return 90;
  if (direction == tok::vert270) return -90;
  const std::optional<int32_t> angle = room->Get(a::TextBodyProperties::rot);
  // Angles are in 60000ths of a degree: -2700000 gives -45. A stated 0 gives 0, which differs from
  // no answer.
  return angle && *angle != kOwn ? std::optional(*angle / kDegree) : std::nullopt;
}

}  // namespace qox::OOXML
