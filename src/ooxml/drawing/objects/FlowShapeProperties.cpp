/*
 * Reads where an object stands and how it looks from XML into plain structs. ReadShapeProperties
 * walks the children and hands each to the reader for its kind, while ReadShapeStyle gets the
 * references to the theme. Places, outlines, fills and references that aren't stated stay empty,
 * so that callers can tell them from zero. The geometry is only pointed to, so its node must live
 * on.
 */
#include "ooxml/drawing/objects/FlowShapeProperties.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/v.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
using XML::Node;

std::optional<EmuPair> ReadPoint(const Node* point) {
  // No element gives nothing, but an element without its attributes gives zeros.
  if (!point) return {};
  return EmuPair{point->Get(a::Point2D::x).value_or(0), point->Get(a::Point2D::y).value_or(0)};
}
std::optional<EmuPair> ReadSize(const Node* size) {
  if (!size) return {};
  return EmuPair{size->Get(a::PositiveSize2D::cx).value_or(0), size->Get(a::PositiveSize2D::cy).value_or(0)};
}

}  // namespace

bool FlowTransformation::IsOnItsSide() const {
  constexpr int32_t kQuarter = 90 * 60000;
  // Half a turn changes nothing here, so the angle is brought into 0 to 180 degrees. Adding a half
  // turn before the second remainder mends negative ones: -90 becomes 90.
  const int32_t angle = (rotation % (2 * kQuarter) + 2 * kQuarter) % (2 * kQuarter);
  // From 45 degrees up to, but not including, 135. A rotation of 300 degrees leaves 120 and counts
  // as on its side.
  return angle >= kQuarter / 2 && angle < kQuarter / 2 * 3;
}

double FlowTransformation::FindAngleInside(double seen) const {
  // Undoes the turn first and the flips after it. Seen at 30 degrees, with a rotation of 90 and a
  // flip across: 30 - 90 = -60, then 180 + 60 = 240. The result isn't brought into a full circle.
  double angle = seen - GetDegrees();  // shapes are flipped before they are turned
  if (flips_across) angle = 180 - angle;
  return flips_down ? -angle : angle;
}

FlowTransformation ReadTransformation(const Node& transform) {
  using Transform = a::Transform2D;  // that of a group has the same attributes
  return {.offset = ReadPoint(transform.Child(a::el::off)),
          .size = ReadSize(transform.Child(a::el::ext)),
          .child_offset = ReadPoint(transform.Child(a::el::chOff)),
          .child_size = ReadSize(transform.Child(a::el::chExt)),
          .rotation = transform.Get(Transform::rot).value_or(0),
          .flips_across = transform.Get(Transform::flipH).value_or(false),
          .flips_down = transform.Get(Transform::flipV).value_or(false)};
}

FlowShapeProperties ReadShapeProperties(const Node& properties, const opc::Part* part) {
  FlowShapeProperties result;
  // Fills have several element names, so ReadFill is tried last, on what no other case took. A
  // child it finds no fill in leaves an earlier fill as it is.
  for (XML::Walk walk(properties); const Node* child = walk.Next();) {
    const XML::Name name = child->GetName();
    if (name == a::el::xfrm)
      result.transformation = ReadTransformation(*child);
    else if (name == a::el::prstGeom || name == a::el::custGeom || name == XML::v::el::shapetype)
      result.geometry = child;
    else if (name == a::el::ln)
      result.outline = ReadOutline(*child, part);
    else if (name == a::el::scene3d)
      result.camera = ReadCamera(*child);
    else if (name == a::el::sp3d)
      result.solid = ReadShape3D(*child);
    else if (auto fill = ReadFill(*child, part))
      result.fill = std::move(fill);
  }
  return result;
}

FlowShapeStyle ReadShapeStyle(const Node& style) {
  const auto read = [&](XML::Name name) -> std::optional<FlowStyleReference> {
    const Node* reference = style.Child(name);
    if (!reference) return {};
    // A reference without an index gets 0, which still differs from no reference at all.
    return FlowStyleReference{reference->Get(a::StyleMatrixReference::idx).value_or(0), FindColor(*reference)};
  };
  // Of the font reference only two things are kept: its colour, and whether it names the major
  // font.
  const Node* font = style.Child(a::el::fontRef);
  return {read(a::el::lnRef), read(a::el::fillRef), font ? FindColor(*font) : std::nullopt,
          font && font->Get(a::FontReference::idx) == XML::tok::major_};
}

}  // namespace qox::OOXML
