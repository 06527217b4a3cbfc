// How shapes are painted: with the colours, the border and the opacity of their annotation.
#pragma once

#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Markup.h"

namespace qox::PDF {

// A narrower border is none.
constexpr double kLeastWidth = 1. / 8192;

class ShapePaint {
public:
  // Sets the state that the next elements of the builder have.
  ShapePaint(const Markup& markup, AppearanceStream& appearance)
      : ShapePaint(markup, markup.GetBorderStyle(), appearance) {}
  ShapePaint(const Markup& markup, const BorderStyle& border, AppearanceStream& appearance);

  bool HasStroke() const noexcept { return m_has_color && m_border.width > kLeastWidth; }
  bool HasFill() const noexcept { return m_has_interior; }
  const BorderStyle& Border() const noexcept { return m_border; }

  // Writes a path with its border, its interior or both.
  void Draw(Element& path, bool stroke, bool fill);
  void Draw(Element& path) { Draw(path, HasStroke(), HasFill()); }

private:
  AppearanceStream& m_appearance;
  const BorderStyle m_border;
  const bool m_has_color, m_has_interior;
};

void SetOpacity(const Annot& annot, GState& state);
// The components of an annotation's colour, whose number tells the space.
void SetStrokeColor(GState& state, const ColorPt& color, int components);
void SetFillColor(GState& state, const ColorPt& color, int components);

}  // namespace qox::PDF
