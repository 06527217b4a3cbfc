/*
 * Turns a page dictionary into the box that is seen and a number of quarter turns, then writes
 * neighbours that look alike as one JSON entry. PageShape reads the values, LooksLike decides
 * where a run ends, and MakePageMatrix gives the mapping for the run's first page, which speaks
 * for the others.
 */
#include "sdf/linear/PageGeometry.h"

#include <cmath>

#include "base/values/JSON.h"
#include "sdf/objects/Obj.h"

namespace qox::SDF {
namespace {

bool ReadBox(const Obj* array, Rect& box) {
  if (!array || !array->IsArray() || array->Size() != 4) return false;
  double sides[4];
  for (size_t i = 0; i < 4; ++i) {
    const Obj& side = *array->GetAt(i);
    if (!side.IsNumber()) return false;
    sides[i] = side.GetNumber();
  }
  box = {sides[0], sides[1], sides[2], sides[3]};
  box.Normalize();
  return true;
}

}  // namespace

// A crop box beyond the page counts by itself.
PageShape::PageShape(const Obj& page) : box(0, 0, 612, 792) {
  // A missing or malformed box leaves 612 by 792 in place, since ReadBox writes to it only on
  // success.
  ReadBox(page.FindObj(N::MediaBox), box);
  if (Rect crop; ReadBox(page.FindObj(N::CropBox), crop)) {
    Rect seen;
    if (seen.IntersectRect(crop, box))
      box = seen;
    else if (crop.x1 < crop.x2 && crop.y1 < crop.y2)
      box = crop;
  }
  const Obj* rotate = page.FindObj(N::Rotate);
  if (!rotate || !rotate->IsNumber()) return;
  const double degrees = std::fmod(std::trunc(rotate->GetNumber()), 360);
  // -90 becomes 270 and so 3, 450 becomes 90 and so 1; 45 is no multiple of 90 and leaves the page
  // upright.
  if (std::fmod(degrees, 90) == 0) quarter_turns = static_cast<int>(degrees < 0 ? degrees + 360 : degrees) / 90;
}

Matrix2D MakePageMatrix(const Rect& box, int quarter_turns, bool flip) noexcept {
  const double up = flip ? -1 : 1;
  switch (quarter_turns) {
    case 1:
      // For the box 0, 0, 612, 792 with flip this is 0, 1, 1, 0, 0, 0: the point 100, 700 goes to
      // 700, 100 in an area 792 wide and 612 high.
      return {0, -up, 1, 0, -box.y1, flip ? -box.x1 : box.x2};
    case 2:
      return {-1, 0, 0, -up, box.x2, flip ? -box.y1 : box.y2};
    case 3:
      return {0, up, -1, 0, box.y2, flip ? box.x2 : -box.x1};
    default:
      return {1, 0, 0, up, -box.x1, flip ? box.y2 : -box.y1};
  }
}

bool PageShape::LooksLike(const PageShape& other) const noexcept {
  // Rounding to a grid, unlike a limit on the difference, lets a run be compared neighbour by
  // neighbour without drifting away from its first page. 612 and 612.001 both give 264384.
  const auto is_near = [](double a, double b) { return std::round(a * 432) == std::round(b * 432); };
  return quarter_turns == other.quarter_turns && is_near(box.x1, other.box.x1) && is_near(box.y1, other.box.y1) &&
         is_near(box.x2, other.box.x2) && is_near(box.y2, other.box.y2);
}

void WritePageGeometryRuns(const std::vector<PageShape>& pages, JSONTextWriter& out) {
  out.StartArray();
  // Three pages alike and then a different one give i 1, n 3 and i 4, n 1.
  for (size_t first = 0, end; first < pages.size(); first = end) {
    const PageShape& page = pages[first];
    for (end = first + 1; end < pages.size() && pages[end].LooksLike(pages[end - 1]);) ++end;
    const bool is_turned = page.quarter_turns % 2;
    const double width = page.box.x2 - page.box.x1, height = page.box.y2 - page.box.y1;
    const Matrix2D matrix = MakePageMatrix(page.box, page.quarter_turns, true);
    out.StartObject();
    out.Key("i");
    out.Uint64(first + 1);
    out.Key("n");
    out.Uint64(end - first);
    out.Key("w");
    out.Double(is_turned ? height : width);
    out.Key("h");
    out.Double(is_turned ? width : height);
    out.Key("mtx");
    out.StartArray();
    for (double value : {matrix.m_a, matrix.m_b, matrix.m_c, matrix.m_d, matrix.m_h, matrix.m_v}) out.Double(value);
    out.EndArray();
    out.EndObject();
  }
  out.EndArray();
}

}  // namespace qox::SDF
