// Drawings by hand: /InkList [[x1 y1 x2 y2 ...] ...], an array for each stroke.
//
//   /IT /InkHighlight (a highlighter, not a pen)
//   /MK << /__smooth_with_bezier_curve (false: straight from point to point)  /BM (blend mode) >>
//   /Kavello_Pressure_Thickness (an array for each stroke, with a number for each point)
#pragma once

#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Markup.h"

namespace qox::PDF {

class Ink : public Markup {
public:
  using Markup::Markup;
  static Ink Create(SDF::Document& doc, const Rect& rect);  // red

  uint32_t GetPathCount() const;
  uint32_t GetPointCount(uint32_t path) const;
  Point GetPoint(uint32_t path, uint32_t index) const;  // the origin when there is none
  void SetPoint(uint32_t path, uint32_t index, Point point);
  std::vector<Point> GetPath(uint32_t path) const;

  bool GetSmoothing() const;
  void SetSmoothing(bool on);
  bool GetHighlightIntent() const;
  void SetHighlightIntent(bool on);
  BlendMode GetBlendMode() const;
  void SetBlendMode(BlendMode mode);

  // Takes away what a rubber touches on its way between two points. True when that was anything.
  bool Erase(Point from, Point to, double width);
  bool ErasePaths(Point from, Point to, double width);  // the whole strokes that it touches

private:
  SDF::Obj* FindPath(uint32_t path) const;
};

void RefreshInk(Annot annot, const RefreshOptions& options);
void ResizeInk(Annot annot, const Rect& rect);

}  // namespace qox::PDF
