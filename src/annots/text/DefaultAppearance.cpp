#include "annots/text/DefaultAppearance.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "pdf/content/DAParser.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

TextLook ReadDefaultAppearance(const SDF::Obj* text, SDF::Obj* resources) {
  TextLook look;
  if (!text || !text->IsString()) return look;
  DAParser parser;
  ElementBuilderImpl element;
  try {
    parser.Parse(element, *text, {resources});
  } catch (const Common::Exception&) {  // the rest keeps its defaults
  }
  const SDF::Obj* const fonts = SDF::FindDict(resources, SDF::N::Font);
  const SDF::Obj* const font = fonts ? SDF::FindDict(fonts, parser.font_name) : nullptr;
  const SDF::Obj* const base = SDF::FindName(font, SDF::N::BaseFont);
  look.font = base ? base->GetName() : parser.font_name;
  look.size = parser.font_size;
  look.spacing = std::max(parser.char_spacing, 0.0);
  look.leading = std::max(parser.leading, 0.0);
  if (parser.horizontal_scale > 0) look.stretch = parser.horizontal_scale;
  const ColorSpace& space = element.State().GetFillColorSpace();
  look.color = element.State().GetFillColor();
  const ColorSpace::Type type = space.GetType();
  look.components = type == ColorSpace::e_device_gray ? 1 : type == ColorSpace::e_device_cmyk ? 4 : 3;
  if (type != ColorSpace::e_device_gray && type != ColorSpace::e_device_rgb && type != ColorSpace::e_device_cmyk)
    space.Convert2RGB(element.State().GetFillColor(), look.color);
  element.State().GetStrokeColorSpace().Convert2RGB(element.State().GetStrokeColor(), look.line_rgb);
  return look;
}

}  // namespace qox::PDF
