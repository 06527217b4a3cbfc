/*
 * Decides what rectangles of a page do to boxes, pictures and paths of its content, and cuts paths
 * with polygon operations. Redactions are added first; they go into a positive and a negative
 * list, and the positive ones also into a list sorted by lower edge, so that judging a box looks
 * at few of them. The judging methods give a verdict for a box, the cutting ones change a path in
 * place or collect the area that goes. Content in a pattern cell is handled by working out which
 * repeated copies of the cell meet a rectangle.
 */
#include "tools/redact/Regions.h"

#include <algorithm>
#include <cmath>

namespace qox::PDF {
namespace {

double WidthOf(const Rect& r) noexcept { return r.x2 - r.x1; }
double HeightOf(const Rect& r) noexcept { return r.y2 - r.y1; }

// Both sides have to reach the share, not the surface: of a box of 10 x 10, a part of 3 x 5 has
// 0.3, a part of 2 x 10 doesn't.
bool HasPart(const Rect& part, const Rect& box, double least) noexcept {
  return WidthOf(part) >= least * WidthOf(box) && HeightOf(part) >= least * HeightOf(box);
}

// Also for a box without width or height, as of a line
bool Meet(const Rect& box, const Rect& region, Rect& both) noexcept {
  both = {std::max(box.x1, region.x1), std::max(box.y1, region.y1), std::min(box.x2, region.x2),
          std::min(box.y2, region.y2)};
  const bool is_inside = both.x1 <= both.x2 && both.y1 <= both.y2;
  // Sharing an edge isn't meeting, unless the box itself is flat in that direction. A region from
  // 10 on doesn't meet a box from 0 to 10, but does meet an upright line at 10.
  return is_inside && (both.x1 < both.x2 || box.x1 == box.x2) && (both.y1 < both.y2 || box.y1 == box.y2);
}

// How often one stretch has to be moved on to meet the other one, or with `whole` to lie in it
struct Steps {
  double first, last;
  double Count() const noexcept { return std::max(last - first + 1, 0.0); }
};
// Solves for the whole numbers n where a + n * step meets b. For 0 to 10, moved by 20 to meet 25
// to 45, the bounds 0.75 and 2.25 give the steps 1 and 2; with `whole` they are 1.25 and 1.75, and
// none fits.
Steps GetSteps(double a1, double a2, double b1, double b2, double step, bool whole = false) noexcept {
  const double first = whole ? b1 - a1 : b1 - a2, last = whole ? b2 - a2 : b2 - a1;
  // Without a step there is one place, and no division by 0; {0, -1} counts as none.
  if (step == 0) return first <= 0 && last >= 0 ? Steps{0, 0} : Steps{0, -1};
  // Dividing by a negative step swaps the bounds.
  return step > 0 ? Steps{std::ceil(first / step), std::floor(last / step)}
                  : Steps{std::ceil(last / step), std::floor(first / step)};
}

}  // namespace

void Regions::Add(Redactor::Redaction redaction) {
  if (redaction.negative) return void(m_negative.push_back(std::move(redaction)));
  // The reference points into the argument, so it must be used up before the move at the end.
  const Rect& r = redaction.rect;
  const auto by_bottom = [](const Rect& a, const Rect& b) { return a.y1 < b.y1; };
  m_sorted.insert(std::upper_bound(m_sorted.begin(), m_sorted.end(), r, by_bottom), r);
  m_tallest = std::max(m_tallest, HeightOf(r));
  m_positive.push_back(std::move(redaction));
}

Regions::Verdict Regions::JudgeByPositive(const Rect& box, bool mostly) const {
  bool is_touched = false;
  Rect both;
  // A region that reaches up to the box can't start lower than the tallest height below it. With a
  // tallest of 50 and a box from 100 on, those that start below 50 are skipped.
  auto region = std::lower_bound(m_sorted.begin(), m_sorted.end(), box.y1 - m_tallest,
                                 [](const Rect& r, double bottom) { return r.y1 < bottom; });
  for (; region != m_sorted.end() && region->y1 <= box.y2; ++region) {
    if (!Meet(box, *region, both) || (mostly && !HasPart(both, box, 0.3))) continue;
    // One region has to hold the whole box; two that cover it together give e_cut.
    if (region->ContainsRect(box)) return e_remove;
    is_touched = true;
  }
  return is_touched ? e_cut : e_keep;
}

Regions::Verdict Regions::Judge(const Rect& given, bool mostly) const {
  Rect box = given;
  box.Normalize();  // files have corners in any order
  const Verdict verdict = JudgeByPositive(box, mostly);
  // Positive regions win: what they remove, no negative one can bring back.
  if (verdict == e_remove || m_negative.empty()) return verdict;
  const bool is_touched = verdict == e_cut;
  bool is_in_some = false;
  Rect both;
  for (const Redactor::Redaction& region : m_negative) {
    if (!Meet(box, region.rect, both) || (mostly && !HasPart(both, box, 0.7))) continue;
    // A box that a positive region touches is never kept whole here, even if it lies inside a
    // negative one.
    if (!is_touched && (mostly || region.rect.ContainsRect(box))) return e_keep;
    is_in_some = true;
  }
  return is_in_some ? e_cut : e_remove;
}

// Counts the copies of the box that show, and those that redactions hit. A cell is drawn as a
// whole or not, so the verdict is never e_cut.
Regions::Verdict Regions::JudgeTiled(const Rect& box, const Tiling& tiling) const {
  const Matrix2D to_cell = tiling.to_page.Inverse();
  const Rect in_cell = box.Transform(to_cell);
  const auto count = [&](const Rect& area, bool whole) {
    if (area.x1 == area.x2 || area.y1 == area.y2) return 0.0;
    const Rect r = area.Transform(to_cell);
    return GetSteps(in_cell.x1, in_cell.x2, r.x1, r.x2, tiling.x_step, whole).Count() *
           GetSteps(in_cell.y1, in_cell.y2, r.y1, r.y2, tiling.y_step, whole).Count();
  };
  const auto get_painted = [&tiling](const Rect& area) {
    Rect both;
    both.IntersectRect(area, tiling.painted);
    return both;
  };
  double shown = count(tiling.painted, false);
  bool is_touched = false;
  for (const Redactor::Redaction& redaction : m_positive) {
    // Content that showed nowhere to begin with also has a count of 0, so removal by positive
    // regions needs a touch as well.
    is_touched |= count(redaction.rect, false) > 0;
    shown -= count(get_painted(redaction.rect), false);
  }
  if (is_touched && shown <= 0) return e_remove;
  // With negative regions, one copy that lies wholly in the painted part of one of them is enough
  // to stay.
  const auto stays = [&](const Redactor::Redaction& r) { return count(get_painted(r.rect), true) > 0; };
  return m_negative.empty() || std::any_of(m_negative.begin(), m_negative.end(), stays) ? e_keep : e_remove;
}

PathStorage Regions::GetRemovedArea(const Rect& box, const Tiling* tiling) const {
  PathStorage area;
  if (!tiling) {
    PathStorage whole, kept;
    AddQuad(ToQuad(box, {}), whole);
    kept.ConcatPath(whole);
    CutAway(kept, true, {});
    // What goes is the whole box without what CutAway leaves of it, so both kinds of redactions
    // count.
    PolygonBooleanOp removed(whole, kept, PolygonBooleanOp::Operation::a_minus_b);
    area.ConcatPath(removed);
    return area;
  }
  const Matrix2D to_cell = tiling->to_page.Inverse();
  const Rect in_cell = box.Transform(to_cell);
  for (const Redactor::Redaction& redaction : m_positive) {
    const Rect r = redaction.rect.Transform(to_cell);
    const Steps columns = GetSteps(in_cell.x1, in_cell.x2, r.x1, r.x2, tiling->x_step);
    const Steps rows = GetSteps(in_cell.y1, in_cell.y2, r.y1, r.y2, tiling->y_step);
    constexpr double kMostCopies = 1000;
    // Many small cells under a large rectangle would give too many quads: 40 columns by 30 rows
    // are 1200, so the whole box goes instead.
    if (columns.Count() * rows.Count() > kMostCopies) {
      AddQuad(ToQuad(box, {}), area);
      return area;
    }
    for (double i = columns.first; i <= columns.last; ++i) {
      for (double k = rows.first; k <= rows.last; ++k) {
        // The copy at step i, k was hit, so the rectangle is moved back by as many steps to lie on
        // the original. The product is read from the right: page to cell, back, cell to page.
        const Matrix2D back(1, 0, 0, 1, -i * tiling->x_step, -k * tiling->y_step);
        AddQuad(ToQuad(redaction.rect, tiling->to_page * back * to_cell), area);
      }
    }
  }
  return area;
}

void AddQuad(const Quad& quad, PathStorage& path) {
  path.MoveTo(quad[0].x, quad[0].y);
  for (size_t i = 1; i < 4; ++i) path.LineTo(quad[i].x, quad[i].y);
  path.Close();
}

// Closing has a code but no point. Any vertex that isn't a move becomes a line, so curves have to
// be flattened before.
PathParts ToParts(const PathStorage& path) {
  PathParts parts;
  for (const PathStorage::Item& item : path.Items()) {
    if (item.command == VertexCommand::close_poly) {
      parts.codes.push_back(e_closepath);
    } else if (IsVertex(item.command)) {
      parts.codes.push_back(item.command == VertexCommand::move_to ? e_moveto : e_lineto);
      parts.points.insert(parts.points.end(), {item.x, item.y});
    }
  }
  return parts;
}

// All run the same way round, so that overlaps stay filled.
PathStorage MakeArea(const std::vector<Redactor::Redaction>& redactions, const Matrix2D& from_page) {
  PathStorage path;
  for (const Redactor::Redaction& redaction : redactions) AddQuad(ToQuad(redaction.rect, from_page), path);
  return path;
}

void Regions::Cut(PathStorage& path, PolygonBooleanOp::Fill fill, const Matrix2D& from_page) const {
  using Op = PolygonBooleanOp::Operation;
  using Fill = PolygonBooleanOp::Fill;
  const auto apply = [&](const std::vector<Redactor::Redaction>& redactions, Op operation) {
    // Intersecting with an empty list would leave nothing, so a page without negative redactions
    // must skip that.
    if (redactions.empty()) return;
    PathStorage area = MakeArea(redactions, from_page);
    PolygonBooleanOp rest(path, area, operation, fill, Fill::non_zero);
    PathStorage result;
    result.ConcatPath(rest);
    path = std::move(result);
    // Lines keep Fill::none, so that the second operation still takes them as lines.
    if (fill == Fill::non_zero) fill = Fill::even_odd;  // it suits either now
  };
  apply(m_positive, Op::a_minus_b);
  apply(m_negative, Op::intersect);
}

void Regions::CutAway(PathStorage& path, bool is_winding, const Matrix2D& from_page) const {
  using Fill = PolygonBooleanOp::Fill;
  Cut(path, is_winding ? Fill::non_zero : Fill::even_odd, from_page);
}

bool Regions::Touches(PathStorage& path, bool is_area, bool is_winding, double line_width,
                      const Matrix2D& from_page) const {
  using Fill = PolygonBooleanOp::Fill;
  // Negative redactions remove what lies outside them, so the path counts as touched without a
  // look at it.
  if (!m_negative.empty()) return true;
  const auto meets = [&](Fill fill, double margin) {
    std::vector<Redactor::Redaction> areas = m_positive;
    for (Redactor::Redaction& area : areas) area.rect.Inflate(margin, margin);
    PathStorage others = MakeArea(areas, from_page);
    PolygonBooleanOp both(path, others, PolygonBooleanOp::Operation::intersect, fill, Fill::non_zero);
    both.Rewind();
    double x, y;
    // An empty intersection stops at its first vertex.
    return both.Vertex(x, y) != VertexCommand::stop;
  };
  return (is_area && meets(is_winding ? Fill::non_zero : Fill::even_odd, 0)) ||
         (line_width >= 0 && meets(Fill::none, line_width / 2));
}

void Regions::CutAwayLines(PathStorage& path, const Matrix2D& from_page) const {
  Cut(path, PolygonBooleanOp::Fill::none, from_page);
}

}  // namespace qox::PDF
