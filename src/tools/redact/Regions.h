// The areas of a page that are redacted, and what they do to boxes of content.
#pragma once

#include <vector>

#include "graphics/vector/PolygonBooleanOp.h"
#include "graphics/vector/Quad.h"
#include "tools/content/Rewrite.h"
#include "tools/redact/Redactor.h"

namespace qox::PDF {

class Regions {
public:
  void Add(Redactor::Redaction redaction);
  const std::vector<Redactor::Redaction>& GetPositive() const noexcept { return m_positive; }
  const std::vector<Redactor::Redaction>& GetNegative() const noexcept { return m_negative; }

  enum Verdict : uint8_t { e_keep, e_cut, e_remove };
  // With `mostly`, a box that is touched a little counts as untouched, as glyphs do: from 30 % of both its sides on, it
  // goes; from 70 % on it lies in an area that stays.
  Verdict Judge(const Rect& box, bool mostly = false) const;
  Verdict JudgeByPositive(const Rect& box, bool mostly) const;  // as if there were no others
  // The box is in the cell of a pattern. What still shows in another copy of the cell stays.
  Verdict JudgeTiled(const Rect& box, const Tiling& tiling) const;

  // What goes from a box. In the cell of a pattern, that is what goes from any of its copies.
  PathStorage GetRemovedArea(const Rect& box, const Tiling* tiling) const;

  // The area of a path, which has no curves, that stays. Both are in the space that the matrix leads to from the page.
  void CutAway(PathStorage& path, bool is_winding, const Matrix2D& from_page) const;
  void CutAwayLines(PathStorage& path, const Matrix2D& from_page) const;
  // Whether any of them lies on a path: on its area, if that counts, or on its lines, whose width on the page is below
  // 0 when they don't.
  bool Touches(PathStorage& path, bool is_area, bool is_winding, double line_width, const Matrix2D& from_page) const;

private:
  void Cut(PathStorage& path, PolygonBooleanOp::Fill fill, const Matrix2D& from_page) const;

  std::vector<Redactor::Redaction> m_positive, m_negative;  // in the order of the caller
  std::vector<Rect> m_sorted;                               // the positive ones by y1, for pages with thousands
  double m_tallest = 0;
};

void AddQuad(const Quad& quad, PathStorage& path);
// As elements have it
struct PathParts {
  std::vector<uint8_t> codes;
  std::vector<double> points;
};
PathParts ToParts(const PathStorage& path);
// All rectangles; they may overlap.
PathStorage MakeArea(const std::vector<Redactor::Redaction>& redactions, const Matrix2D& from_page = {});

}  // namespace qox::PDF
