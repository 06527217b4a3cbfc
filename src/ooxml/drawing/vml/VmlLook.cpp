/*
 * Reads the fill, line, dashes and arrows of a VML shape into a VmlLook. One LookReader is fed the
 * type first and then the shape, so that what the shape states replaces what the type said, and
 * the rest stays. Within a node, attributes are read before the fill and stroke elements, which
 * therefore win. Gradients and pictures are made during reading, from the fill colour known by
 * then; Finish comes last and puts the gathered values together.
 */
#include "ooxml/drawing/vml/VmlLook.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/v.h"
#include "ooxml/drawing/paint/FlowOutline.h"
#include "ooxml/drawing/pictures/PictureFill.h"
#include "ooxml/shapes/VmlValues.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
namespace v = XML::v;
using Layout::Gradient;
using Layout::Shape;
using XML::Node;

constexpr uint32_t kBlack = 0xFF000000, kWhite = 0xFFFFFFFF;

// A whole number counts EMU.
std::optional<double> ReadWeight(std::optional<StringRef> text) {
  int32_t emu = 0;
  if (!text || text->empty()) return {};
  // "25400" gives 2 points. Text that is no whole number, such as one with a unit, goes on to
  // ReadVmlLength.
  if (text->ParseInt32(&emu)) return emu / 12700.;
  return ReadVmlLength(*text);
}

// Replaces the alpha and doesn't multiply it, so reading an opacity twice changes nothing. A share
// of 0.5 gives 127.5, rounded to 128. Without a readable share the colour stays as it is.
uint32_t SetOpacity(uint32_t argb, std::optional<StringRef> opacity) {
  const std::optional<double> share = ReadVmlFraction(opacity);
  if (!share) return argb;
  return (argb & 0xFFFFFF) | static_cast<uint32_t>(std::lround(std::clamp(*share, 0., 1.) * 255)) << 24;
}

// Names, or lengths of dashes and gaps in turn, in widths of the line
std::vector<double> ReadDashes(StringRef text) {
  constexpr std::pair<StringRef, StringRef> kNamed[] = {{"dash", "4 3"},
                                                        {"dashdot", "4 3 1 3"},
                                                        {"longdash", "8 3"},
                                                        {"longdashdot", "8 3 1 3"},
                                                        {"longdashdotdot", "8 3 1 3 1 3"},
                                                        {"soliddash", "1 1"},
                                                        {"dot", "1 3"},
                                                        {"shortdash", "3 1"},
                                                        {"shortdot", "1 1"},
                                                        {"shortdashdot", "3 1 1 1"},
                                                        {"shortdashdotdot", "3 1 1 1 1 1"}};
  // A name is swapped for its lengths, so that names and written-out lengths share the parser
  // below.
  for (const auto& [name, lengths] : kNamed)
    if (text.EqualsIgnoreCase(name)) text = lengths;
  std::vector<double> dashes;
  double sum = 0;
  for (const StringRef length : text.Split(' ')) {
    double value = 0;
    // One bad length discards the whole list. The negated comparison also catches NaN, which a
    // plain test for below 0 would let through.
    if (length.empty() || !length.ParseDouble(&value) || !(value >= 0)) return {};
    dashes.push_back(value);
    sum += value;
  }
  // Lengths that are all 0 would make a pattern that never advances, so they count as no dashes.
  return sum > 0 ? dashes : std::vector<double>();
}

// The caller passes the arrow known so far as `otherwise`, so a shape without the attribute keeps
// that of its type.
Arrow GetArrow(std::optional<XML::Token> kind, Arrow otherwise) {
  constexpr TokenRow<Arrow> kArrows[] = {{tok::block, Arrow::triangle},  {tok::classic, Arrow::stealth},
                                         {tok::diamond, Arrow::diamond}, {tok::oval, Arrow::oval},
                                         {tok::open, Arrow::open},       {tok::none, Arrow::none}};
  return Map(kArrows, kind, otherwise);
}

// Between its ends the gradient turns back: the second colour stands at `focus`, counted from the end, or, below 0, the
// first one.
std::vector<Gradient::Stop> TurnBack(std::vector<Gradient::Stop> stops, double focus) {
  // For colours A and B, focus 0.25 gives A at 0, B at 0.75 and A at 1; focus -0.25 gives B at 0,
  // A at 0.25 and B at 1.
  const double turn = focus > 0 ? 1 - focus : -focus;
  if (focus < 0) {
    // Mirroring the places reverses their order too, so the list is turned around to keep them
    // rising.
    std::ranges::reverse(stops);
    for (Gradient::Stop& stop : stops) stop.place = 1 - stop.place;
  }
  std::vector<Gradient::Stop> result;
  for (const auto& [place, color] : stops) result.push_back({place * turn, color});
  // The way back runs through the stops from the last to the first, again with rising places: 1
  // lands on the turn, 0 on the end.
  for (const auto& [place, color] : std::views::reverse(stops)) result.push_back({1 - place * (1 - turn), color});
  return result;
}

// Types and shapes tell the same things, one after the other.
class LookReader {
public:
  LookReader(Point size, const opc::Part* part, const ColorContext& colors)
      : m_area{0, 0, Layout::ToUnits({size.x}), Layout::ToUnits({size.y})}, m_part(part), m_colors(colors) {
    m_look.shape.join = Shape::Join::round;
  }

  void Read(const Node& node) {
    m_is_filled = node.Get(v::Shape::filled).value_or(m_is_filled);
    // Comes before the stroked attribute, which has the last word of the two.
    if (const Node* path = node.Child(v::el::path)) m_is_stroked = path->Get(v::Path::strokeok).value_or(m_is_stroked);
    m_is_stroked = node.Get(v::Shape::stroked).value_or(m_is_stroked);
    // "none" gives a colour with alpha 0; a colour that can't be read becomes white. The stroke
    // colour below is read against the fill, so the fill must be known first.
    if (const auto color = node.Get(v::Shape::fillcolor))
      m_fill = color->StartsWith("none") ? 0 : ReadVmlColor(*color, m_fill).value_or(kWhite);
    if (const auto color = node.Get(v::Shape::strokecolor)) m_stroke = ReadVmlColor(*color, m_fill).value_or(kBlack);
    m_width = ReadWeight(node.Get(v::Shape::strokeweight)).value_or(m_width);
    const auto opacity = node.Get(v::Shape::opacity);
    // Follows the colours, since it sets the alpha in them. The child elements come later and may
    // set their own.
    m_fill = SetOpacity(m_fill, opacity);
    m_stroke = SetOpacity(m_stroke, opacity);
    if (const Node* fill = node.Child(v::el::fill)) ReadFill(*fill);
    if (const Node* stroke = node.Child(v::el::stroke)) ReadStroke(*stroke);
  }

  // Fill values are passed on only if the shape is filled at the end, as a later node may switch
  // the fill on or off. Without a stroke the arrows go too, since they belong to the line.
  VmlLook Finish() {
    if (m_is_filled) {
      m_look.shape.fill = m_fill;
      m_look.shape.fill_gradient = m_gradient;
      m_look.shape.picture = m_picture;
    }
    if (!m_is_stroked) {
      m_look.begin = m_look.end = Arrow::none;
      return m_look;
    }
    m_look.shape.stroke = m_stroke;
    m_look.shape.width = std::max(Layout::ToUnits({m_width}), 0);
    SetDashes(ReadDashes(m_dashes), m_look.shape);
    return m_look;
  }

private:
  // Colour and opacity are settled before a picture or gradient is made, because both take them
  // from m_fill. Unlike the fillcolor attribute, a colour here that can't be read leaves the
  // former one.
  void ReadFill(const Node& fill) {
    m_is_filled = fill.Get(v::Fill::on).value_or(m_is_filled);
    if (const auto color = fill.Get(v::Fill::color)) m_fill = ReadVmlColor(*color, m_fill).value_or(m_fill);
    m_fill = SetOpacity(m_fill, fill.Get(v::Fill::opacity));
    const auto type = fill.Get(v::Fill::type);
    if (type == tok::frame || type == tok::tile || type == tok::pattern) ReadPicture(fill, *type);
    if (type == tok::gradient || type == tok::gradientRadial) ReadGradient(fill, type == tok::gradientRadial);
  }

  uint32_t ReadSecondColor(const Node& fill) const {
    return ReadVmlColor(fill.Get(v::Fill::color2).value_or(StringRef()), m_fill).value_or(kWhite);
  }

  // A pattern is a picture in black and white, whose colours are those of the fill.
  void ReadPicture(const Node& fill, XML::Token type) {
    FlowBlipFillProperties properties{.part = m_part, .embed = fill.Get(v::Fill::r_id).value_or(StringRef())};
    // A frame is a single picture; tiles and patterns repeat.
    if (type != tok::frame) properties.tile = FlowTile{};
    // The first colour is made opaque here, as its alpha goes into the opacity of the whole
    // picture below.
    if (type == tok::pattern) properties.effects.duotone = {{m_fill | kBlack, {}, {}}, {ReadSecondColor(fill), {}, {}}};
    properties.opacity = (m_fill >> 24) / 255.;
    Layout::Picture picture = MakePicture(properties, m_colors, m_area);
    // Without a source the plain fill colour remains.
    if (!picture.source) return;
    m_picture = std::make_shared<const Layout::Picture>(std::move(picture));
    m_fill = 0;  // it shows where the picture is transparent
  }

  // The angle of a gradient runs against the clock, from the way up. The first colour is where it begins.
  void ReadGradient(const Node& fill, bool is_radial) {
    const double focus = ReadVmlFraction(fill.Get(v::Fill::focus)).value_or(0);
    const bool turns_back = std::abs(focus) > 0 && std::abs(focus) < 1;
    // Angle 0 gives 270, 90 gives 180 and -45 gives 315. Fractions of a degree are dropped.
    double angle = 270 - std::fmod(std::trunc(fill.Get(v::Fill::angle).value_or(0)), 360);
    // A focus of 1 or -1 has no turn within the shape; the gradient just runs the other way.
    if (focus != 0 && !turns_back) angle += 180;
    std::vector<Gradient::Stop> stops{{0, m_fill},
                                      {1, SetOpacity(ReadSecondColor(fill), fill.Get(v::Fill::o_opacity2))}};
    for (const StringRef stop : fill.Get(v::Fill::colors).value_or(StringRef()).Split(';')) {
      const auto [place, color] = stop.NextToken(" ");
      const auto share = ReadVmlFraction(place);
      const auto argb = ReadVmlColor(color, m_fill);
      if (!share || !argb) continue;
      // Goes in before the last stop, so that back() remains the end at 1, whose colour the next
      // line may replace.
      if (*share > 0 && *share < 1) stops.insert(stops.end() - 1, {*share, *argb});
      if (*share == 1) stops.back().color = *argb;
    }
    // TurnBack relies on rising places. A stable sort keeps stops at the same place in the order
    // of the file, which makes a hard edge between their colours come out the right way round.
    std::ranges::stable_sort(stops, {}, &Gradient::Stop::place);
    if (turns_back) stops = TurnBack(std::move(stops), focus);
    m_gradient = std::make_shared<const Gradient>(Gradient::CreateGradientFromBox(
        angle, m_area, is_radial ? Gradient::Type::radial : Gradient::Type::linear, std::move(stops)));
  }

  void ReadStroke(const Node& stroke) {
    m_is_stroked = stroke.Get(v::Stroke::on).value_or(m_is_stroked);
    if (const auto color = stroke.Get(v::Stroke::color)) m_stroke = ReadVmlColor(*color, m_fill).value_or(m_stroke);
    m_stroke = SetOpacity(m_stroke, stroke.Get(v::Stroke::opacity));
    m_width = ReadWeight(stroke.Get(v::Stroke::weight)).value_or(m_width);
    m_dashes = stroke.Get(v::Stroke::dashstyle).value_or(m_dashes);
    constexpr TokenRow<Shape::Join> kJoins[] = {{tok::miter, Shape::Join::miter}, {tok::bevel, Shape::Join::bevel}};
    constexpr TokenRow<Shape::Cap> kCaps[] = {{tok::round, Shape::Cap::round}, {tok::square, Shape::Cap::square}};
    // Join and cap change only where the attribute is present, so those of the type survive.
    // Tokens outside the tables mean round joins and butt caps.
    if (const auto join = stroke.Get(v::Stroke::joinstyle)) m_look.shape.join = Map(kJoins, join, Shape::Join::round);
    if (const auto cap = stroke.Get(v::Stroke::endcap)) m_look.shape.cap = Map(kCaps, cap, Shape::Cap::butt);
    m_look.begin = GetArrow(stroke.Get(v::Stroke::startarrow), m_look.begin);
    m_look.end = GetArrow(stroke.Get(v::Stroke::endarrow), m_look.end);
  }

  // The shape's box in layout units, with its corner at 0, which gradients and pictures are fitted
  // to.
  const Layout::Area m_area;
  const opc::Part* const m_part;
  const ColorContext m_colors;
  VmlLook m_look;
  // What holds if neither type nor shape says anything: a white fill and a black line, 1 point
  // wide.
  bool m_is_filled = true, m_is_stroked = true;
  uint32_t m_fill = kWhite, m_stroke = kBlack;
  double m_width = 1;
  StringRef m_dashes;
  std::shared_ptr<const Gradient> m_gradient;
  std::shared_ptr<const Layout::Picture> m_picture;
};

}  // namespace

VmlLook ReadVmlLook(const Node& shape, const Node* type, Point size, const opc::Part* part,
                    const ColorContext& colors) {
  LookReader reader(size, part, colors);
  if (type) reader.Read(*type);
  reader.Read(shape);
  return reader.Finish();
}

}  // namespace qox::OOXML
