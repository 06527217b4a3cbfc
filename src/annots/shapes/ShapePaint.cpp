/*
 * Turns the colours, border and opacity of an annotation into graphics state, and writes paths
 * with it. The constructor sets the state of the builder once, so it has to run before the paths
 * are built; callers may then change single values, as the caret does. Draw() only chooses between
 * border and interior and hands the path to the writer of the appearance.
 */
#include "annots/shapes/ShapePaint.h"

#include "base/core/Exception.h"
#include "pdf/annot/ColorArray.h"
#include "pdf/content/ElementReader.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

namespace {

// Many programs write dashes for lines that have none: those of /BS count only with its style.
bool HasDashes(const Annot& annot, const BorderStyle& border) {
  // A /BS with a solid style and a dash array thus gives a solid line, while without /BS the style
  // isn't asked.
  return border.style == BorderStyle::e_dashed || !SDF::FindDict(annot.GetSDFObj(), SDF::N::BS);
}

// Some programs mark areas with shapes through which the text shows.
BlendMode GetOldBlendMode(const Annot& annot) try {
  SDF::Obj* const appearance = annot.FindAppearance();
  if (!appearance) return BlendMode::normal;
  ElementReader reader;
  reader.Begin(*appearance, nullptr);
  // The first element that paints decides for the whole appearance; those that paint nothing are
  // passed over.
  while (const Element* const element = reader.Next())
    if (IsPaintingElement(*element)) return element->GetGState().GetBlendMode();
  return BlendMode::normal;
} catch (const Common::Exception&) {  // a damaged appearance
  return BlendMode::normal;
}

}  // namespace

ShapePaint::ShapePaint(const Markup& markup, const BorderStyle& border, AppearanceStream& appearance)
    : m_appearance(appearance),
      m_border(border),
      m_has_color(markup.GetColorCompNum()),
      m_has_interior(markup.GetInteriorColorCompNum()) {
  GState& state = appearance.builder.Path().State();
  state.SetLineWidth(m_border.width);
  if (HasDashes(markup, m_border)) state.SetDashPattern(m_border.GetDrawnDash(), 0);
  if (m_has_color) SetStrokeColor(state, markup.GetColor(), markup.GetColorCompNum());
  if (m_has_interior) SetFillColor(state, markup.GetInteriorColor(), markup.GetInteriorColorCompNum());
  PDF::SetOpacity(markup, state);
  // Read here, while the old appearance is still in place: shapes install the new one only after
  // drawing.
  if (appearance.ReplacesAppearance()) state.SetBlendMode(GetOldBlendMode(markup));
}

void ShapePaint::Draw(Element& path, bool stroke, bool fill) {
  if (!stroke && !fill) return;
  path.SetPathStroke(stroke);
  path.SetPathFill(fill);
  // By the nonzero rule, parts that a path covers twice in the same direction stay filled.
  path.SetWindingFill(true);
  m_appearance.writer.WriteElement(path);
}

void SetOpacity(const Annot& annot, GState& state) {
  state.SetStrokeOpacity(annot.GetStrokeOpacity());
  state.SetFillOpacity(annot.GetFillOpacity());
}

void SetStrokeColor(GState& state, const ColorPt& color, int components) {
  // The space goes first, because in PDF choosing a space resets the colour to its initial value.
  state.SetStrokeColorSpace(GetSpaceOfComponents(components));
  state.SetStrokeColor(color);
}

void SetFillColor(GState& state, const ColorPt& color, int components) {
  state.SetFillColorSpace(GetSpaceOfComponents(components));
  state.SetFillColor(color);
}

}  // namespace qox::PDF
