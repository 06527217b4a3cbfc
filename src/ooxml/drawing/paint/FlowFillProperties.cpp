/*
 * Turns fill elements into the variant FlowFillProperties and, where one colour must do, reduces
 * such a fill to it. FindFill hands the children of an element to ReadFill until one is a fill;
 * ReadFill picks a reader by the element's name. Colours are kept as the file states them, so that
 * reading needs no theme; GetPlainColor resolves them later with a ColorContext. An empty optional
 * means that no fill is stated, which differs from FlowNoFill, where the file asks for none.
 */
#include "ooxml/drawing/paint/FlowFillProperties.h"

#include <algorithm>
#include <numbers>

#include "graphics/pixel/Color32.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "ooxml/drawing/paint/PatternPicture.h"
#include "ooxml/drawing/paint/SvgPicture.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
using Layout::Direction;
using XML::Node;

constexpr double kWhole = 100000;  // thousandths of a percent
constexpr double kDegree = 60000;

// A missing element, or one without a colour, gives the default FlowSolidFill: argb 0, so fully
// transparent, and no scheme.
FlowSolidFill ReadColorOf(const Node* parent) {
  return parent ? FindColor(*parent).value_or(FlowSolidFill()) : FlowSolidFill();
}

FlowGradientFillProperties ReadGradient(const Node& fill) {
  FlowGradientFillProperties gradient;
  if (const Node* stops = fill.Child(a::el::gsLst))
    for (XML::Walk walk(*stops); const Node* stop = walk.Next();)
      if (stop->GetName() == a::el::gs)
        gradient.stops.push_back(
            {std::clamp(stop->Get(a::GradientStop::pos).value_or(0) / kWhole, 0.0, 1.0), ReadColorOf(stop)});
  // The sort must be stable: two stops at the same position make a hard edge, and their order in
  // the file decides which colour lies on which side.
  std::ranges::stable_sort(gradient.stops, {}, &FlowGradientStop::position);
  // Angles are in 60000ths of a degree: 5400000 gives 90. Without a:lin the default of 90 stays,
  // while a:lin without an angle means 0.
  if (const Node* line = fill.Child(a::el::lin))
    gradient.angle = line->Get(a::LinearShadeProperties::ang).value_or(0) / kDegree;
  const Node* path = fill.Child(a::el::path);
  // For the path "shape", a stop at 1 moves to about 0.707 below. The positions are divided by the
  // same number, so their order from the sort holds.
  gradient.is_radial = path;
  // Circles reach the corners around a shape. Those that follow the shape end at its sides.
  if (path && path->Get(a::PathShadeProperties::path) == XML::tok::shape)
    for (FlowGradientStop& stop : gradient.stops) stop.position /= std::numbers::sqrt2;
  gradient.turns_with_shape = fill.Get(a::GradientFillProperties::rotWithShape).value_or(true);
  return gradient;
}

FlowPatternFillProperties ReadPattern(const Node& fill) {
  return {ReadColorOf(fill.Child(a::el::fgClr)), ReadColorOf(fill.Child(a::el::bgClr)),
          fill.Get(a::PatternFillProperties::prst).value_or(XML::Token{})};
}

// In the order left, top, right, bottom; 25000 gives 0.25. Negative values pass unclamped, as a
// target may reach beyond the shape.
Layout::Sides<double> ReadSides(const Node* rect) {
  if (!rect) return {};
  const auto get = [rect](auto attribute) { return rect->Get(attribute).value_or(0) / kWhole; };
  using Rect = a::RelativeRect;
  return {{get(Rect::l), get(Rect::t), get(Rect::r), get(Rect::b)}};
}

FlowTile ReadTile(const Node& tile) {
  using Tile = a::TileInfoProperties;
  return {tile.Get(Tile::tx).value_or(0),
          tile.Get(Tile::ty).value_or(0),
          tile.Get(Tile::sx).value_or(100000) / kWhole,
          tile.Get(Tile::sy).value_or(100000) / kWhole,
          tile.Get(Tile::algn).value_or(XML::Token{}),
          tile.Get(Tile::flip).value_or(XML::Token{})};
}

using ColorPair = std::optional<std::pair<FlowSolidFill, FlowSolidFill>>;

// Takes the first two colours; children that ReadColor doesn't know are skipped, and with fewer
// than two colours there is no effect.
ColorPair ReadDuotone(const Node& effect) {
  std::vector<FlowSolidFill> colors;
  for (XML::Walk walk(effect); const Node* color = walk.Next();)
    if (auto read = ReadColor(*color)) colors.push_back(std::move(*read));
  return colors.size() < 2 ? ColorPair() : ColorPair({colors[0], colors[1]});
}

FlowPictureEffects ReadEffects(const Node& blip) {
  FlowPictureEffects effects;
  const Node* change = blip.Child(a::el::clrChange);
  const Node *from = Descend(change, a::el::clrFrom), *to = Descend(change, a::el::clrTo);
  // Both colours are needed; with one of them missing, no change is noted.
  if (from && to) effects.color_change.emplace(ReadColorOf(from), ReadColorOf(to));
  if (const Node* duotone = blip.Child(a::el::duotone)) effects.duotone = ReadDuotone(*duotone);
  if (const Node* light = blip.Child(a::el::lum)) {
    const auto get = [light](auto attribute) -> std::optional<double> {
      const std::optional<int32_t> value = light->Get(attribute);
      return value ? std::optional(*value / kWhole) : std::nullopt;
    };
    effects.brightness = get(a::LuminanceEffect::bright);
    effects.contrast = get(a::LuminanceEffect::contrast);
    // Comparing doubles exactly works here: 70000 / 100000 gives the same double as the literal
    // 0.7. An unset value doesn't match.
    if (effects.brightness == 0.7 && effects.contrast == -0.7) effects.brightness = 0.5;  // "washed out"
  }
  if (const Node* two_colors = blip.Child(a::el::biLevel))
    effects.threshold = two_colors->Get(a::BiLevelEffect::thresh).value_or(0) / kWhole;
  effects.is_gray = blip.Child(a::el::grayscl);
  return effects;
}

// No stops give 0, and a single one gives its own colour. Where the stops lie has no influence.
uint32_t GetAverageColor(const FlowGradientFillProperties& gradient, const ColorContext& colors) {
  const auto& stops = gradient.stops;
  uint32_t average = stops.empty() ? 0 : Resolve(stops[0].color, colors);
  for (size_t i = 1; i < stops.size(); ++i)
    average = Common::LerpRGBA(average, Resolve(stops[i].color, colors), 1.0 / static_cast<double>(stops.size()));
  return average;
}

}  // namespace

FlowBlipFillProperties ReadPictureFill(const Node& fill, const opc::Part* part) {
  FlowBlipFillProperties picture{.part = part};
  if (const Node* blip = fill.Child(a::el::blip)) {
    picture.embed = blip->Get(a::Blip::r_embed).value_or(StringRef());
    if (picture.embed.empty()) picture.embed = FindSvg(*blip);  // some files have nothing else
    picture.effects = ReadEffects(*blip);
    if (const Node* alpha = blip->Child(a::el::alphaModFix))
      picture.opacity = std::clamp(alpha->Get(a::AlphaModulateFixedEffect::amt).value_or(100000) / kWhole, 0.0, 1.0);
  }
  picture.source = ReadSides(fill.Child(a::el::srcRect));
  if (const Node* stretch = fill.Child(a::el::stretch)) picture.target = ReadSides(stretch->Child(a::el::fillRect));
  if (const Node* tile = fill.Child(a::el::tile)) picture.tile = ReadTile(*tile);
  picture.turns_with_shape = fill.Get(a::BlipFillProperties::rotWithShape).value_or(true);
  return picture;
}

// An a:solidFill without a colour still counts as a fill, a transparent one, so FindFill stops at
// it. The names are those of namespace a; a blipFill of another namespace has to go to
// ReadPictureFill directly.
std::optional<FlowFillProperties> ReadFill(const Node& fill, const opc::Part* part) {
  const XML::Name name = fill.GetName();
  if (name == a::el::noFill) return FlowNoFill();
  if (name == a::el::grpFill) return FlowGroupFill();
  if (name == a::el::solidFill) return ReadColorOf(&fill);
  if (name == a::el::gradFill) return ReadGradient(fill);
  if (name == a::el::pattFill) return ReadPattern(fill);
  if (name == a::el::blipFill) return ReadPictureFill(fill, part);
  return {};
}

std::optional<FlowFillProperties> FindFill(const Node& parent, const opc::Part* part) {
  for (XML::Walk walk(parent); const Node* child = walk.Next();)
    if (auto fill = ReadFill(*child, part)) return fill;
  return {};
}

uint32_t GetPlainColor(const FlowFillProperties& fill, const ColorContext& colors) {
  if (const auto* solid = std::get_if<FlowSolidFill>(&fill)) return Resolve(*solid, colors);
  if (const auto* gradient = std::get_if<FlowGradientFillProperties>(&fill)) return GetAverageColor(*gradient, colors);
  if (const auto* pattern = std::get_if<FlowPatternFillProperties>(&fill)) return GetBlendedColor(*pattern, colors);
  // No fill, the fill of a group and pictures end here, as they hold no colour that could stand
  // for them.
  return 0;
}

}  // namespace qox::OOXML
