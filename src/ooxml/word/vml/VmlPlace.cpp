#include "ooxml/word/vml/VmlPlace.h"

#include <cmath>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/v.h"
#include "io/schema/office/w10.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
using Layout::Alignment;
using Layout::Direction;
using Layout::FloatPlace;
using Layout::PageFormat;
using Layout::Unit;

constexpr double kUsualDistance = 9;  // of text at both sides, in points

struct Range {
  Unit begin, length;
};

// One of the two directions. The names are those of style properties.
struct Axis {
  Direction begin, end;
  const char *alignment, *frame, *share;
  FloatPlace::From text;
};
constexpr Axis kAcross{Direction::left,           Direction::right,
                       "mso-position-horizontal", "mso-position-horizontal-relative",
                       "mso-left-percent",        FloatPlace::From::column};
constexpr Axis kDown{Direction::up,           Direction::down,
                     "mso-position-vertical", "mso-position-vertical-relative",
                     "mso-top-percent",       FloatPlace::From::paragraph};

// What a name means on the page; none for what only the text tells.
std::optional<Range> FindRange(StringRef name, const Axis& axis, const PageFormat& page) {
  const Unit all = axis.begin == Direction::left ? page.width : page.height;
  const Unit before = page.margins[axis.begin], behind = page.margins[axis.end];
  if (name == "page") return Range{0, all};
  if (name == "margin") return Range{before, all - before - behind};
  if (name == "left-margin-area" || name == "top-margin-area" || name == "inner-margin-area") return Range{0, before};
  if (name == "right-margin-area" || name == "bottom-margin-area" || name == "outer-margin-area")
    return Range{all - behind, behind};
  return {};
}

// In thousandths. Word writes -10001 where there is none.
std::optional<double> ReadShare(StringRef text) {
  double share = 0;
  if (text.empty() || !text.ParseDouble(&share) || share == 0 || !(std::abs(share) <= 10000)) return {};
  return share / 1000;
}

Alignment ReadAlignment(StringRef text) {
  if (text == "left" || text == "top" || text == "inside") return Alignment::begin;
  if (text == "center") return Alignment::middle;
  return text == "right" || text == "bottom" || text == "outside" ? Alignment::end : Alignment::none;
}

FloatPlace ReadPlace(const VmlStyle& style, const Axis& axis, double offset, double length, const PageFormat& page) {
  const StringRef name = style[axis.frame];
  FloatPlace place{.from = axis.text, .alignment = ReadAlignment(style[axis.alignment])};
  place.offset = Layout::ToUnits({offset});
  const std::optional<Range> range = FindRange(name, axis, page);
  if (!range) return place;
  const std::optional<double> share = ReadShare(style[axis.share]);
  place.from = name == "margin" && !share ? FloatPlace::From::margins : FloatPlace::From::page;
  if (share) {
    place.alignment = Alignment::none;
    place.offset = range->begin + static_cast<Unit>(std::lround(range->length * *share));
  } else if (name != "page" && name != "margin") {
    const Unit spare = range->length - Layout::ToUnits({length});
    if (place.alignment != Alignment::none)
      place.offset = place.alignment == Alignment::begin ? 0 : place.alignment == Alignment::end ? spare : spare / 2;
    place.alignment = Alignment::none;
    place.offset += range->begin;
  }
  return place;
}

Layout::Wrap ReadWrap(const XML::Node& element) {
  const XML::Node* wrap = element.Child(XML::w10::el::wrap);
  const std::optional<XML::Token> kind = wrap ? wrap->Get(XML::w10::Wrap::type) : std::nullopt;
  if (!kind || kind == tok::none) return Layout::Wrap::none;
  return kind == tok::topAndBottom ? Layout::Wrap::above_and_below : Layout::Wrap::around;
}

}  // namespace

void ApplyVmlShares(const VmlStyle& style, const PageFormat& page, Point& size) {
  const auto apply = [&](const char* share_name, const char* frame_name, const Axis& axis, double& length) {
    const std::optional<double> share = ReadShare(style[share_name]);
    const StringRef frame = style[frame_name];
    const std::optional<Range> range = FindRange(frame.empty() ? "page" : frame, axis, page);
    if (share && *share > 0 && range) length = Layout::ToPoints(range->length) * *share;
  };
  apply("mso-width-percent", "mso-width-relative", kAcross, size.x);
  apply("mso-height-percent", "mso-height-relative", kDown, size.y);
}

void PlaceVmlFloat(const XML::Node& element, const VmlStyle& style, const VmlFrame& frame, const PageFormat& page,
                   Layout::FloatingBox& box) {
  box.width = std::max(Layout::ToUnits({frame.size.x}), 1);
  box.across = ReadPlace(style, kAcross, frame.corner.x, frame.size.x, page);
  box.down = ReadPlace(style, kDown, frame.corner.y, frame.size.y, page);
  box.wrap = ReadWrap(element);
  style["z-index"].ParseInt32(&box.level);
  box.is_behind_text = box.level < 0;
  constexpr std::tuple<Direction, const char*, double> kDistances[] = {
      {Direction::left, "mso-wrap-distance-left", kUsualDistance},
      {Direction::right, "mso-wrap-distance-right", kUsualDistance},
      {Direction::up, "mso-wrap-distance-top", 0},
      {Direction::down, "mso-wrap-distance-bottom", 0}};
  for (const auto& [side, name, usual] : kDistances)
    box.distance[side] = std::max(Layout::ToUnits({ReadVmlLength(style[name]).value_or(usual)}), 0);
}

}  // namespace qox::OOXML
