/*
 * Reads where a shape lies and writes it as a transform. WritePlace tries the client anchor first
 * and then the child anchor, and takes number and mirroring from the shape record. Areas are in
 * EMU directly on the slide and in the units of the group inside one, and nothing in the area
 * tells which, so callers have to know where the shape comes from.
 */
#include "legacy/slides/shapes/SlidePlace.h"

#include <cmath>

#include "io/schema/office/a.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;

// One unit is 1587.5 EMU. Fractions are cut off: 3 units give 4762.
int64_t ToEmu(int32_t units) { return static_cast<int64_t>(units * (914400 / 576.0)); }

// The first shape of a group stands for the group.
bool LiesInGroup(const OfficeRecord& shape_container) {
  // The outermost group holds all shapes of the slide and counts like the slide itself. A shape
  // therefore lies in a group only if its group has another one around it. The shape that stands
  // for a group is judged by the group outside.
  const OfficeRecord* group = shape_container.parent;
  if (group && group->Child(RecordType::shape_container) == &shape_container) group = group->parent;
  return group && group->type == RecordType::group_container && group->parent &&
         group->parent->type == RecordType::group_container;
}

}  // namespace

SlideShapeData SlideShapeData::Read(const OfficeRecord& shape_container) {
  const OfficeRecord* record = shape_container.Child(RecordType::shape);
  // Gives number 0 and no mirroring.
  if (!record) return {};
  const ByteFields fields(record->body);
  const auto flags = fields.Get<uint32_t>(4);
  return {fields.Get<uint32_t>(0), (flags & 0x40) != 0, (flags & 0x80) != 0};
}

std::optional<SlideArea> ReadSlideArea(const OfficeRecord& shape_container) {
  const OfficeRecord* anchor = shape_container.Child(RecordType::client_anchor);
  if (!anchor) return {};
  ByteReader reader = anchor->Read();
  // The length of the record tells the two forms apart, as it has no other mark.
  const bool is_long = reader.GetSize() >= 16;
  const auto read = [&, is_in_group = LiesInGroup(shape_container)]() -> int64_t {
    const int32_t place = is_long ? reader.Read<int32_t>() : reader.Read<int16_t>();
    return is_in_group ? place : ToEmu(place);
  };
  // The short form begins with the top, the long one with the left side: 10, 20, 300, 400 in 16
  // bits are top 10, left 20, right 300, bottom 400. Each call moves the reader on, so the order
  // must stay.
  SlideArea area;
  (is_long ? area.left : area.top) = read();
  (is_long ? area.top : area.left) = read();
  area.right = read();
  area.bottom = read();
  // Sides in the wrong order count as no anchor, and WritePlace then tries the child anchor.
  return area.IsSound() ? std::optional(area) : std::nullopt;
}

std::optional<SlideArea> ReadChildArea(const OfficeRecord& shape_container) {
  const OfficeRecord* anchor = shape_container.Child(RecordType::child_anchor);
  if (!anchor) return {};
  ByteReader reader = anchor->Read();
  SlideArea area;
  for (int64_t* side : {&area.left, &area.top, &area.right, &area.bottom}) *side = reader.Read<int32_t>();
  return area.IsSound() ? std::optional(area) : std::nullopt;
}

const XML::Node* WritePlace(XML::Tree& tree, const XML::Node& parent, XML::Name name, const OfficeRecord& container,
                            const ShapeOptions& options) {
  std::optional<SlideArea> area = ReadSlideArea(container);
  if (!area) area = ReadChildArea(container);
  if (!area) return nullptr;
  constexpr double kDegree = 60000;
  const SlideShapeData shape = SlideShapeData::Read(container);
  // Mirroring in one direction reverses the sense of a turn. Both together are a half turn and
  // leave it alone, hence the comparison.
  const double degrees = GetTurn(options, shape.is_mirrored != shape.is_upside_down);
  int64_t width = area->right - area->left, height = area->bottom - area->top;
  // Swaps the sides around the same centre. An area at 0, 0 of 400 by 200 has a change of -100 and
  // becomes 200 by 400 at 100, -100, with its centre still at 200, 100.
  if (IsOnItsSide(GetTurn(options, false))) {
    const int64_t change = (height - width) / 2;
    area->left -= change;
    area->top += change;
    std::swap(width, height);
  }
  const XML::Node& place = tree.Insert(parent, name);
  using Transform = a::Transform2D;
  // In 60000ths of a degree, so 45.5 degrees are 2730000.
  if (degrees != 0) tree.Set(place, Transform::rot, static_cast<int32_t>(std::lround(degrees * kDegree)));
  if (shape.is_mirrored) tree.Set(place, Transform::flipH, true);
  if (shape.is_upside_down) tree.Set(place, Transform::flipV, true);
  const XML::Node& offset = tree.Insert(place, a::el::off);
  tree.Set(offset, a::Point2D::x, area->left);
  tree.Set(offset, a::Point2D::y, area->top);
  const XML::Node& size = tree.Insert(place, a::el::ext);
  tree.Set(size, a::PositiveSize2D::cx, width);
  tree.Set(size, a::PositiveSize2D::cy, height);
  return &place;
}

}  // namespace qox::Legacy
