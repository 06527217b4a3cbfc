/*
 * Works out how large a Word drawing is, how much room its effects take and what text flows
 * around. The constructor reads size, effects and description from the drawing's node; SetOutline
 * later passes them on to a floating box, together with the turn, which the caller supplies. The
 * size stays unturned, so its users must allow for a turn themselves.
 */
#include "ooxml/word/text/WordDrawingPlace.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/wp.h"
#include "io/schema/office/wp14.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/values/Record.h"
#include "ooxml/word/text/WrapOutline.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
namespace wp = XML::wp;
namespace wp14 = XML::wp14;
using Layout::Direction;
using Layout::Vec;
using XML::Node;

// A length that is stated as a part of the page or of one of its margins
Layout::Unit ReadShare(const Node& size, XML::Name percent, Layout::Unit page, Layout::Unit first_margin,
                       Layout::Unit last_margin, Layout::Unit otherwise) {
  const Node* share = size.Child(percent);
  uint32_t thousandths = 0;
  // 100000 is the whole frame. On a page 600 wide with margins of 70 and 50 and no frame named,
  // 50000 gives half of 480, so 240. A missing, unreadable or zero share keeps the stated size.
  if (!share || !share->Text().ParseUInt32(&thousandths) || thousandths == 0) return otherwise;
  const TokenRow<Layout::Unit> frames[] = {{tok::page, page},
                                           {tok::leftMargin, first_margin},
                                           {tok::topMargin, first_margin},
                                           {tok::insideMargin, first_margin},
                                           {tok::rightMargin, last_margin},
                                           {tok::bottomMargin, last_margin},
                                           {tok::outsideMargin, last_margin}};
  const Layout::Unit frame = Map(frames, size.Get(wp14::SizeRelH::relativeFrom), page - first_margin - last_margin);
  return Layout::ToUnits({Layout::ToPoints(frame) * thousandths / 1e5});
}

Vec ReadSize(const Node& place, const Layout::PageFormat& page) {
  Vec size;
  if (const Node* extent = place.Child(wp::el::extent))
    size = {ToUnits(extent->Get(a::PositiveSize2D::cx).value_or(0)),
            ToUnits(extent->Get(a::PositiveSize2D::cy).value_or(0))};
  if (const Node* width = place.Child(wp14::el::sizeRelH))
    size.x = ReadShare(*width, wp14::el::pctWidth, page.width, page.margins[Direction::left],
                       page.margins[Direction::right], size.x);
  if (const Node* height = place.Child(wp14::el::sizeRelV))
    size.y = ReadShare(*height, wp14::el::pctHeight, page.height, page.margins[Direction::up],
                       page.margins[Direction::down], size.y);
  return {std::max(size.x, 0), std::max(size.y, 0)};
}

std::vector<Vec> ReadOutline(const Node& polygon, Vec size, double degrees) {
  std::vector<Point> corners;
  for (XML::Walk walk(polygon); const Node* point = walk.Next();)
    corners.push_back({double(point->Get(a::Point2D::x).value_or(0)), double(point->Get(a::Point2D::y).value_or(0))});
  // The corners stay in the polygon's own numbers. The size in points goes with them, and half of
  // it, which is the middle of the drawing.
  const Point length{Layout::ToPoints(size.x), Layout::ToPoints(size.y)};
  return TurnWrapOutline(corners, length, degrees, length * 0.5);
}

Layout::Sides<Layout::Unit> ReadEffects(const Node& place) {
  const Node* extent = place.Child(wp::el::effectExtent);
  if (!extent) return {};
  const auto get = [extent](auto side) { return std::max(ToUnits(extent->Get(side).value_or(0)), 0); };
  using Extent = wp::EffectExtent;
  return {{get(Extent::l), get(Extent::t), get(Extent::r), get(Extent::b)}};
}

}  // namespace

// Both readers take the parameter, as m_node is declared last and not yet set when they run. The
// node is only referred to and must outlive this object.
DrawingPlace::DrawingPlace(const Node& node, const Layout::PageFormat& page)
    : size(ReadSize(node, page)), effects(ReadEffects(node)), m_node(node) {
  if (const Node* properties = node.Child(wp::el::docPr)) about = ReadNonVisualProperties(*properties);
}

bool DrawingPlace::IsInline() const { return m_node.GetName() == wp::el::inline_; }

void DrawingPlace::SetOutline(const FlowTransformation& transformation, Layout::FloatingBox& box) const {
  box.width = size.x;
  if (box.wrap == Layout::Wrap::none) return;
  const double degrees = transformation.GetDegrees();
  // For 200 by 100 on its side this is -50: left and right lose 50 each, top and bottom gain 50,
  // which makes 100 by 200. Sides count from the left over the top, so the odd ones are top and
  // bottom.
  const Layout::Unit more = transformation.IsOnItsSide() ? (size.y - size.x) / 2 : 0;
  // Adds to the distances that the box already has, so a second call would count everything twice.
  for (size_t side = 0; side < 4; ++side) box.distance.of[side] += effects.of[side] + (side % 2 ? -more : more);
  // If both hold a polygon, that of wrapThrough is taken.
  for (const XML::Name wrap : {wp::el::wrapTight, wp::el::wrapThrough})
    if (const Node* tight = m_node.Child(wrap))
      if (const Node* polygon = tight->Child(wp::el::wrapPolygon)) box.outline = ReadOutline(*polygon, size, degrees);
}

}  // namespace qox::OOXML
