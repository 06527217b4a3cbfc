/*
 * Finds crop marks among the paths of a page and derives a trim and a bleed box from them. The
 * constructor feeds painted paths to MarkReader, which keeps short level and upright lines.
 * FindCorners pairs these into the points they aim at, once for each of the four kinds of corner.
 * A bottom left and a top right corner make a box if CornerMap has like corners at the two other
 * places. The smallest such box is the trim, the largest the bleed.
 */
#include "editor/commands/render/CropMarks.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "graphics/vector/PathCodes.h"

namespace qox::PDF::Editor {
namespace {

// Places have to agree closely; gaps and lengths of marks may differ by up to a point.
constexpr double kSame = 0.01, kSameGap = 1;
constexpr double kThin = 1;  // rectangles that are no wider stand for lines

// Along one of the axes, which its place is measured across
struct MarkLine {
  double begin, end, place;
};

// The lines that a path draws, as far as it draws nothing else
class MarkReader {
public:
  explicit MarkReader(double longest) : m_longest(longest) {}

  // Takes a path as a whole or not at all. Its lines gather in the m_new_ lists and join the
  // public ones only at the end, so a drawing with one curve or one long line adds nothing, even
  // if other parts of it look like marks.
  void Add(const PageItem& path) {
    // A closed outline of a thin rectangle takes five codes: a move, three lines and the closing.
    constexpr size_t kMostLines = 16, kMostCodes = 5 * kMostLines;
    if (path.codes.size() > kMostCodes) return;
    m_to_page = path.GetOuterMove() * path.move * path.state->GetCTM();
    std::vector<Point> part;
    m_new_across.clear();
    m_new_upright.clear();
    const double* p = path.points.data();
    bool is_good = true;
    const auto finish = [&] {
      // A lone point, such as a move that nothing follows, draws nothing and doesn't spoil the
      // path.
      is_good &= part.size() < 2 || AddPart(part, path.IsStroked());
      part.clear();
    };
    for (const uint8_t code : path.codes) {
      if (code == e_moveto || code == e_rect) finish();
      if (code == e_rect) {
        // Three corners are enough for the box around an upright rectangle. They also keep it
        // apart from a plain line, which AddPart knows by its two points.
        for (const auto& [x, y] : {std::pair{p[0], p[1]}, {p[0] + p[2], p[1]}, {p[0] + p[2], p[1] + p[3]}})
          part.push_back(ToPage(x, y));
        finish();
      } else if (code == e_moveto || code == e_lineto) {
        part.push_back(ToPage(p[0], p[1]));
      } else if (code != e_closepath) {
        return;
      }
      // The numbers lie in one flat list, so the pointer has to advance by as many as the code
      // uses, or all later points would be misread.
      p += GetPointNumbers(code);
    }
    finish();
    if (!is_good) return;
    across.insert(across.end(), m_new_across.begin(), m_new_across.end());
    upright.insert(upright.end(), m_new_upright.begin(), m_new_upright.end());
  }

  std::vector<MarkLine> across, upright;

private:
  Point ToPage(double x, double y) const {
    m_to_page.Mult(&x, &y);
    return {x, y};
  }

  // A line, or the outline of a thin rectangle
  bool AddPart(const std::vector<Point>& points, bool is_stroked) {
    Rect box(points[0].x, points[0].y, points[0].x, points[0].y);
    for (const Point& point : points) box = Unite(box, {point.x, point.y, point.x, point.y});
    const double width = box.x2 - box.x1, height = box.y2 - box.y1, thickest = points.size() == 2 ? kSame : kThin;
    // A line of two points has no area to fill, so it shows only when it is stroked.
    if (points.size() == 2 && !is_stroked) return false;
    // A plain line has to be level or upright within kSame, while an outline may be up to kThin
    // thick. Equal sides give no direction, which also rules out a line without length.
    if (std::min(width, height) > thickest || std::max(width, height) > m_longest || width == height) return false;
    if (width > height)
      m_new_across.push_back({box.x1, box.x2, (box.y1 + box.y2) / 2});
    else
      m_new_upright.push_back({box.y1, box.y2, (box.x1 + box.x2) / 2});
    return true;
  }

  const double m_longest;
  Matrix2D m_to_page;
  std::vector<MarkLine> m_new_across, m_new_upright;  // of the path that is read
};

// Where two marks point at, and how far they stay away from it
struct Corner {
  Point place;
  double gap, length;
};

bool AreAlike(const Corner& a, const Corner& b) {
  return std::abs(a.gap - b.gap) < kSameGap && std::abs(a.length - b.length) < kSameGap;
}

// The distance between the place and the line, which lies before it or behind it; negative: it doesn't
double GetGap(const MarkLine& line, double place, bool lies_before) {
  return lies_before ? place - line.end : line.begin - place;
}

// Tries each level line with each upright one. For a bottom left corner the level mark ends left
// of it and the upright one ends below it. Level from 70 to 90 at y 100 and upright from 70 to 90
// at x 100 both have a gap of 10 and a length of 20, and give the corner 100, 100.
std::vector<Corner> FindCorners(const MarkReader& marks, bool is_left, bool is_bottom) {
  constexpr size_t kMost = 1000;
  std::vector<Corner> corners;
  for (const MarkLine& across : marks.across)
    for (const MarkLine& upright : marks.upright) {
      const double length = across.end - across.begin, other = upright.end - upright.begin;
      const double gap = GetGap(across, upright.place, is_left), other_gap = GetGap(upright, across.place, is_bottom);
      // The gap has to be smaller than the mark is long. Marks that touch the corner may overlap
      // it by less than kSame, and their gap is then stored as 0.
      if (gap > -kSame && gap < length && std::abs(gap - other_gap) < kSameGap && std::abs(length - other) < kSameGap)
        corners.push_back({{upright.place, across.place}, std::max(gap, 0.), length});
      // The limit bounds the constructor's loop over pairs of corners to a million rounds.
      if (corners.size() == kMost) return corners;
    }
  return corners;
}

// Corners by their places: a grid has many.
class CornerMap {
public:
  // The map keeps pointers into the vector, which has to outlive it and stay unchanged.
  explicit CornerMap(const std::vector<Corner>& corners) {
    for (const Corner& corner : corners)
      m_cells.emplace(GetKey(GetCell(corner.place.x), GetCell(corner.place.y)), &corner);
  }

  bool HasAt(Point place, const Corner& like) const {
    // Places that are nearly the same can fall into neighbouring cells, as 99.995 and 100.002 do,
    // so the cells on both sides of the tolerance are searched. The places themselves are compared
    // too, as a cell is wider than the tolerance and two cells may share a key.
    for (int64_t x = GetCell(place.x - kSame); x <= GetCell(place.x + kSame); ++x)
      for (int64_t y = GetCell(place.y - kSame); y <= GetCell(place.y + kSame); ++y) {
        const auto [begin, end] = m_cells.equal_range(GetKey(x, y));
        for (auto corner = begin; corner != end; ++corner)
          if (std::abs(corner->second->place.x - place.x) < kSame &&
              std::abs(corner->second->place.y - place.y) < kSame && AreAlike(*corner->second, like))
            return true;
      }
    return false;
  }

private:
  static int64_t GetCell(double place) {  // a point wide
    // Keeps the cast to an integer in range for places far off the page.
    constexpr double kFarthest = 1e9;
    return static_cast<int64_t>(std::floor(std::clamp(place, -kFarthest, kFarthest)));
  }
  static uint64_t GetKey(int64_t x, int64_t y) {
    return static_cast<uint64_t>(x) * 0x9E3779B97F4A7C15 + static_cast<uint64_t>(y);
  }

  std::unordered_multimap<uint64_t, const Corner*> m_cells;
};

double GetArea(const Rect& box) { return (box.x2 - box.x1) * (box.y2 - box.y1); }

}  // namespace

CropMarks::CropMarks(const PageItems& items, const Rect& page) {
  constexpr double kLongest = 0.2;     // of the shorter side of the page
  constexpr size_t kMostLines = 2000;  // a drawing of so many has no marks that could be told from it
  // On a page of 600 by 800 a mark can be up to 120 long.
  MarkReader marks(kLongest * std::min(page.x2 - page.x1, page.y2 - page.y1));
  for (const PageItem* const item : items.order) {
    if (item->kind != ItemKind::path || item->is_removed || item->is_hidden) continue;
    if (item->IsFilled() || item->IsStroked()) marks.Add(*item);
    // Leaves both boxes empty, as a page without marks does.
    if (marks.across.size() + marks.upright.size() > kMostLines) return;
  }
  const std::vector<Corner> bottom_left = FindCorners(marks, true, true), top_right = FindCorners(marks, false, false),
                            top_left = FindCorners(marks, true, false), bottom_right = FindCorners(marks, false, true);
  const CornerMap top_left_places(top_left), bottom_right_places(bottom_right);
  double reach = 0;
  for (const Corner& first : bottom_left)
    for (const Corner& last : top_right) {
      const Rect box(first.place.x, first.place.y, last.place.x, last.place.y);
      // Cheap tests come first; the lookups run only for pairs with a positive size and like
      // marks.
      if (!(box.x2 > box.x1 && box.y2 > box.y1) || !AreAlike(first, last) ||
          !top_left_places.HasAt({box.x1, box.y2}, first) || !bottom_right_places.HasAt({box.x2, box.y1}, first))
        continue;
      if (!m_trim || GetArea(box) < GetArea(*m_trim)) m_trim = box;
      if (!m_bleed || GetArea(box) > GetArea(*m_bleed)) m_bleed = box;
      reach = first.gap;
    }
  // If the smallest and the largest box are the same, there is one set of marks. The bleed then
  // grows by their gap on each side: a trim from 100 to 500 with a gap of 10 bleeds from 90 to
  // 510.
  if (m_trim && m_bleed->Equals(*m_trim)) m_bleed->Inflate(reach, reach);
}

}  // namespace qox::PDF::Editor
