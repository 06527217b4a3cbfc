/*
 * Carries the three values of a horizontal rule from numbered options, or from named properties
 * given to Set one by one, to VML attributes. Names that Set doesn't know change nothing.
 */
#include "legacy/drawing/TextRule.h"

#include "io/schema/office/v.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/shapes/ShapeTypes.h"

namespace qox::Legacy {

TextRule::TextRule(const ShapeOptions& options)
    : is_there(options.GetFlag(948, false)),
      alignment(static_cast<int32_t>(options.Get(916, 0))),
      share(static_cast<int32_t>(options.Get(915, 0))) {}

void TextRule::Set(StringRef name, StringRef value) {
  int32_t number = 0;
  value.TrimStart(" ").ParseInt32(&number);
  if (name == "fHorizRule") is_there = number != 0;
  if (name == "alignHR") alignment = number;
  if (name == "pctHR") share = number;
}

void TextRule::Put(XML::Tree& tree, const XML::Node& shape) const {
  using XML::v::Shape;
  // Alignment and share count only if the shape is a rule at all.
  if (!is_there) return;
  SetVmlFlag(tree, shape, Shape::o_hr, true);
  // Other values, 0 among them, write no alignment.
  if (alignment == 1 || alignment == 2)
    SetText(tree, shape, Shape::o_hralign.name, alignment == 1 ? "center" : "right");
  if (share > 0) SetNumber(tree, shape, Shape::o_hrpct.name, share);
}

}  // namespace qox::Legacy
