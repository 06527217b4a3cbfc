/*
 * Says what marked text asks for in terms of the text beside it: a font to look for, and factors
 * or differences that apply to the look there.
 */
#include "editor/story/edit/MarkedLook.h"

#include "base/values/PackedColor.h"

namespace qox::PDF::Editor {

FontWish GetFontWish(const MarkedStyle& style) {
  return {.name = style.font, .is_bold = style.is_bold, .is_italic = style.is_italic};
}

std::shared_ptr<const Dress> GetDress(const MarkedStyle& style, const Look& look) {
  Dress dress;
  if (style.size > 0 && look.height > 0) dress.size = style.size / look.height;
  // Wins over an absolute size where both are given.
  if (style.times_larger > 0) dress.size = style.times_larger;
  // A width of 80 percent beside a height of 12 and a size of 10 gives 0.8 * 12 / 10 = 0.96.
  if (style.width && *style.width > 0 && look.size > 0) dress.width = *style.width / 100 * look.height / look.size;
  if (style.spacing) dress.spacing = *style.spacing - look.spacing;
  if (style.rise) dress.rise = *style.rise;
  if (style.colour) dress.fill = Paint{ColorSpace::CreateDeviceRGB(), UnpackColor(*style.colour)};
  const bool is_nothing = dress.size == 1 && dress.width == 1 && dress.rise == 0 && dress.spacing == 0 && !dress.fill;
  return is_nothing ? nullptr : std::make_shared<const Dress>(dress);
}

}  // namespace qox::PDF::Editor
