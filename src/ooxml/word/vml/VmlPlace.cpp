/*
 * Works out from VML styles how large a floating box is, where it stands and how text flows around
 * it. An Axis holds the sides and property names of one direction, so the same functions serve
 * across and down. ApplyVmlShares changes a size in place, so it has to run before that size
 * reaches PlaceVmlFloat in a frame. SetVmlOutline adds the closer outline for tight and through
 * wraps.
 */
#include "ooxml/word/vml/VmlPlace.h"

#include <cmath>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/v.h"
#include "io/schema/office/w10.h"
#include "ooxml/word/text/WrapOutline.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
using Layout::Alignment;
using Layout::Direction;
using Layout::FloatPlace;
using From = FloatPlace::From;
using Layout::PageFormat;
using Layout::Unit;

constexpr double kUsualDistance = 9;         // of text at both sides, in points
constexpr int32_t kBehindText = 0x1E000000;  // that Word takes off the order of what lies there

// One of the two directions. The names are those of style properties.
struct Axis {
  // `share` names the property for the place, not the size. `text` is what places count from when
  // no known frame is named.
  Direction begin, end;
  const char *alignment, *frame, *share;
  From text;
};
constexpr Axis kAcross{Direction::left,           Direction::right,
                       "mso-position-horizontal", "mso-position-horizontal-relative",
                       "mso-left-percent",        From::column};
constexpr Axis kDown{Direction::up,     Direction::down, "mso-position-vertical", "mso-position-vertical-relative",
                     "mso-top-percent", From::paragraph};

From ReadFrame(StringRef name, const Axis& axis) {
  // Left and top give the same value, as do right and bottom, since the axis already tells which
  // direction is meant.
  constexpr std::pair<StringRef, From> kFrames[] = {{"page", From::page},
                                                    {"margin", From::margins},
                                                    {"left-margin-area", From::first_margin},
                                                    {"top-margin-area", From::first_margin},
                                                    {"right-margin-area", From::last_margin},
                                                    {"bottom-margin-area", From::last_margin},
                                                    {"inner-margin-area", From::inner_margin},
                                                    {"outer-margin-area", From::outer_margin}};
  for (const auto& [known, from] : kFrames)
    if (known == name) return from;
  return axis.text;
}

// This relies on the order of the enum: the margins have to come last, beginning with
// first_margin.
bool IsMargin(From from) { return from >= From::first_margin; }

// The length that shares are parts of. 0 when there is none.
Unit GetLength(From from, const Axis& axis, const PageFormat& page) {
  // Across a page of 612 points with margins of 72, the margins frame is 612 - 144 = 468 long.
  // Columns and paragraphs give 0, which tells the callers to ignore the share.
  const Unit all = axis.begin == Direction::left ? page.width : page.height;
  const Unit before = page.margins[axis.begin], behind = page.margins[axis.end];
  if (from == From::page) return all;
  if (from == From::margins) return all - before - behind;
  if (!IsMargin(from)) return 0;
  return from == From::last_margin || from == From::outer_margin ? behind : before;
}

// A share in thousandths. Word writes -10001 where there is none.
std::optional<double> ReadShare(StringRef text) {
  double share = 0;
  // 500 gives 0.5. A share of 0 counts as none. The comparison is negated so that NaN is turned
  // away too.
  if (text.empty() || !text.ParseDouble(&share) || share == 0 || !(std::abs(share) <= 10000)) return {};
  return share / 1000;
}

Alignment ReadAlignment(StringRef text) {
  if (text == "left" || text == "top" || text == "inside") return Alignment::begin;
  if (text == "center") return Alignment::middle;
  return text == "right" || text == "bottom" || text == "outside" ? Alignment::end : Alignment::none;
}

FloatPlace ReadPlace(const VmlStyle& style, const Axis& axis, double offset, const PageFormat& page) {
  FloatPlace place{.from = ReadFrame(style[axis.frame], axis), .alignment = ReadAlignment(style[axis.alignment])};
  // Inside and outside are read as begin and end, and this mark tells them from left and right.
  place.is_mirrored = style[axis.alignment] == "inside" || style[axis.alignment] == "outside";
  place.offset = Layout::ToUnits({offset});
  const std::optional<double> share = ReadShare(style[axis.share]);
  const Unit length = GetLength(place.from, axis, page);
  // A share that can be used replaces both alignment and offset. 250 of a page 612 points wide
  // puts the box 153 points from its edge. Otherwise the offset in points stands.
  if (!share || length == 0) return place;
  place.alignment = Alignment::none;
  place.offset = static_cast<Unit>(std::lround(length * *share));
  return place;
}

std::optional<XML::Token> FindWrap(const XML::Node& element) {
  const XML::Node* wrap = element.Child(XML::w10::el::wrap);
  return wrap ? wrap->Get(XML::w10::Wrap::type) : std::nullopt;
}

Layout::Wrap ReadWrap(const XML::Node& element) {
  const std::optional<XML::Token> kind = FindWrap(element);
  // A missing element, a missing type and none are all the same here. Square, tight and through
  // all become `around`.
  if (!kind || kind == tok::none) return Layout::Wrap::none;
  return kind == tok::topAndBottom ? Layout::Wrap::above_and_below : Layout::Wrap::around;
}

// Blanks or commas stand between the numbers. One without a partner doesn't count.
std::vector<Point> ReadCorners(StringRef text) {
  constexpr const char* kSeparators = " ,\t\r\n";
  std::vector<Point> corners;
  // A corner is added only after both its numbers were read. "0,0 21600,0 5" gives two corners. A
  // number that can't be read ends the list but keeps the corners before it.
  for (Point corner;; corners.push_back(corner))
    for (double* number : {&corner.x, &corner.y}) {
      text = text.TrimStart(kSeparators);
      if (text.empty() || !text.TakeUntilAnyOf(kSeparators).ParseDouble(number)) return corners;
    }
}

}  // namespace

void ApplyVmlShares(const VmlStyle& style, const PageFormat& page, Point& size) {
  const auto apply = [&](const char* share_name, const char* frame_name, const Axis& axis, double& length) {
    const std::optional<double> share = ReadShare(style[share_name]);
    const StringRef name = style[frame_name];
    // Without a name a size is a share of the page, whereas ReadFrame would fall back to the
    // column or paragraph.
    From from = name.empty() ? From::page : ReadFrame(name, axis);
    const From place = ReadFrame(style[axis.frame], axis);
    // Half of the margins, for a shape placed in a left margin of 72 points, is therefore 36
    // points wide.
    if (from == From::margins && IsMargin(place)) from = place;  // what stands in a margin means that one
    const Unit whole = GetLength(from, axis, page);
    // Places may have negative shares, sizes may not. Without a usable share the length stays as
    // it was.
    if (share && *share > 0 && whole > 0) length = Layout::ToPoints(whole) * *share;
  };
  apply("mso-width-percent", "mso-width-relative", kAcross, size.x);
  apply("mso-height-percent", "mso-height-relative", kDown, size.y);
}

void PlaceVmlFloat(const XML::Node& element, const VmlStyle& style, const VmlFrame& frame, const PageFormat& page,
                   Layout::FloatingBox& box) {
  // However narrow the shape is, the box stays at least one unit wide.
  box.width = std::max(Layout::ToUnits({frame.size.x}), 1);
  box.across = ReadPlace(style, kAcross, frame.corner.x, page);
  box.down = ReadPlace(style, kDown, frame.corner.y, page);
  box.stays_in_cell = element.Get(XML::v::Shape::o_allowincell).value_or(true);
  box.wrap = ReadWrap(element);
  style["z-index"].ParseInt32(&box.level);
  // The sign has to be read before the next line shifts the level: -503316479 becomes 1, which no
  // longer shows that the box lies behind the text.
  box.is_behind_text = box.level < 0;
  if (box.is_behind_text) box.level += kBehindText;
  constexpr std::tuple<Direction, const char*, double> kDistances[] = {
      {Direction::left, "mso-wrap-distance-left", kUsualDistance},
      {Direction::right, "mso-wrap-distance-right", kUsualDistance},
      {Direction::up, "mso-wrap-distance-top", 0},
      {Direction::down, "mso-wrap-distance-bottom", 0}};
  for (const auto& [side, name, usual] : kDistances)
    box.distance[side] = std::max(Layout::ToUnits({ReadVmlLength(style[name]).value_or(usual)}), 0);
  const XML::Node* wrap = element.Child(XML::w10::el::wrap);
  const std::optional<XML::Token> side = wrap ? wrap->Get(XML::w10::Wrap::side) : std::nullopt;  // with text
  // Text to the left only: a distance as wide as the page leaves no room on the other side. This
  // has to follow the loop, which would overwrite it.
  if (side == tok::left) box.distance[Direction::right] = page.width;
  if (side == tok::right) box.distance[Direction::left] = page.width;
  box.has_one_side = side == tok::largest;
}

void SetVmlOutline(const XML::Node& element, const XML::Node* type, double degrees, const VmlFrame& frame,
                   const VmlFrame& seen, Layout::FloatingBox& box) {
  const std::optional<XML::Token> wrap = FindWrap(element);
  if (wrap != tok::tight && wrap != tok::through) return;
  StringRef corners = element.Get(XML::v::Shape::wrapcoords).value_or(StringRef());
  if (corners.empty() && type) corners = type->Get(XML::v::Shapetype::wrapcoords).value_or(StringRef());
  // The corners are scaled by the size before the turn, but the middle is that of the turned box.
  // A shape of 100 by 40 on its side is seen as 40 by 100, so they turn about (20, 50).
  box.outline = TurnWrapOutline(ReadCorners(corners), frame.size, degrees, seen.size * 0.5);
}

}  // namespace qox::OOXML
