// Marks over text: highlights, underlines, squiggly lines and strike-outs, with an area for each piece of a line.
//
// In files, the corners of an area mostly come crosswise: upper left, upper right, lower left, lower right. Callers see
// them in turn: the ends of the line that the text stands on, then those above them, from right to left.
#pragma once

#include "annots/marks/QuadPoints.h"
#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Markup.h"

namespace qox::PDF {

class TextMarkup : public Markup {
public:
  using Markup::Markup;
  static TextMarkup CreateHighlight(SDF::Document& doc, const Rect& rect);  // over the rectangle
  static TextMarkup CreateUnderline(SDF::Document& doc, const Rect& rect);  // red

  uint32_t GetQuadPointCount() const { return CountQuads(*this); }
  Quad GetQuadPoint(uint32_t index) const;
  // In the order that the first one has in the file. The rectangle grows around it.
  void SetQuadPoint(uint32_t index, const Quad& quad);
  std::vector<Quad> GetQuadPoints() const;
};

void RefreshHighlight(Annot annot, const RefreshOptions& options);
void RefreshUnderline(Annot annot, const RefreshOptions& options);
void RefreshSquiggly(Annot annot, const RefreshOptions& options);
void RefreshStrikeOut(Annot annot, const RefreshOptions& options);
void ResizeTextMarkup(Annot annot, const Rect& rect);

// The area, a little longer at both ends of its text.
Quad Lengthen(const Quad& quad, double by);

}  // namespace qox::PDF
