/*
 * Runs the operators of a default appearance string through a parser and gathers font, size,
 * spacing and colours from the state they leave. When parsing fails, what was read up to then is
 * still used. The font's resource name is exchanged for its base font name if the resources give
 * one.
 */
#include "annots/text/DefaultAppearance.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "pdf/content/DAParser.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

TextAppearance ReadDefaultAppearance(const SDF::Obj* text, SDF::Obj* resources) {
  TextAppearance appearance;
  if (!text || !text->IsString()) return appearance;
  DAParser parser;
  ElementBuilderImpl element;
  try {
    parser.Parse(element, *text, {resources});
  } catch (const Common::Exception&) {  // the rest keeps its defaults
  }
  const SDF::Obj* const fonts = SDF::FindDict(resources, SDF::N::Font);
  const SDF::Obj* const font = fonts ? SDF::FindDict(fonts, parser.font_name) : nullptr;
  const SDF::Obj* const base = SDF::FindName(font, SDF::N::BaseFont);
  appearance.font = base ? base->GetName() : parser.font_name;
  appearance.size = parser.font_size;
  appearance.spacing = std::max(parser.char_spacing, 0.0);
  appearance.leading = std::max(parser.leading, 0.0);
  // Zero or negative scales keep the usual 100 percent.
  if (parser.horizontal_scale > 0) appearance.stretch = parser.horizontal_scale;
  const ColorSpace& space = element.State().GetFillColorSpace();
  appearance.color = element.State().GetFillColor();
  const ColorSpace::Type type = space.GetType();
  // Gray, RGB and CMYK keep their own components. Colours of any other space are converted, hence
  // the three.
  appearance.components = type == ColorSpace::e_device_gray ? 1 : type == ColorSpace::e_device_cmyk ? 4 : 3;
  if (type != ColorSpace::e_device_gray && type != ColorSpace::e_device_rgb && type != ColorSpace::e_device_cmyk)
    space.Convert2RGB(element.State().GetFillColor(), appearance.color);
  element.State().GetStrokeColorSpace().Convert2RGB(element.State().GetStrokeColor(), appearance.line_rgb);
  return appearance;
}

}  // namespace qox::PDF
