/*
 * Gathers from shape properties, handed to Set one at a time, whether a shape is a horizontal
 * rule, and lets Put write its flag, alignment and share of the width to a VML shape.
 */
#include "legacy/rtf/objects/RtfRule.h"

#include "io/schema/office/v.h"
#include "legacy/shapes/ShapeTypes.h"

namespace qox::Legacy {

void RtfRule::Set(StringRef name, StringRef value) {
  int32_t number = 0;
  value.TrimStart(" ").ParseInt32(&number);
  if (name == "fHorizRule") is_there = number != 0;
  if (name == "alignHR") alignment = number;
  if (name == "pctHR") share = number;
}

void RtfRule::Put(XML::Tree& tree, const XML::Node& shape) const {
  using XML::v::Shape;
  if (!is_there) return;
  const auto set = [&](XML::Name attribute, StringRef text) {
    tree.Set(shape, XML::Attribute<StringRef>{attribute, XML::Form::plain}, text);
  };
  SetVmlFlag(tree, shape, Shape::o_hr, true);
  // Other numbers, 0 among them, write no alignment.
  if (alignment == 1 || alignment == 2) set(Shape::o_hralign.name, alignment == 1 ? "center" : "right");
  if (share > 0) set(Shape::o_hrpct.name, std::to_string(share));
}

}  // namespace qox::Legacy
