/*
 * Brings a glyph outline towards a limit of operators by giving up detail in steps. Read splits
 * the outline into contours, a Reducer thins them out, and Write turns the rest into codes and
 * points again. Three passes lower one running total of operators and check it as they go, so a
 * later pass only changes something when the earlier ones fell short. The passes find contours by
 * index, so emptied ones stay in the list until the last pass is over.
 */
#include "graphics/font/OutlineReducer.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/core/Exception.h"
#include "base/values/CurveFitting.h"
#include "base/values/Rect.h"
#include "graphics/vector/CurveFlattener.h"

namespace qox::PDF::Fnt {
namespace {

constexpr double kFitTolerance = 30;  // of squared distances
constexpr size_t kFewestPieces = 5;   // a contour keeps more than these
constexpr double kSmallContour = 25;  // that much smaller than the largest one

double Distance(Point a, Point b) { return std::hypot(a.x - b.x, a.y - b.y); }

struct Piece {
  bool is_curve;
  Point control1, control2, end;
};

struct Contour {
  Point start;
  std::vector<Piece> pieces;

  // The move counts as one and closing as none: a triangle of three lines has 4.
  size_t NumOperators() const { return 1 + pieces.size(); }
  // The area of a box around all points, control points too. It only serves to rank contours by
  // size.
  double Area() const {
    Rect box{start.x, start.y, start.x, start.y};
    const auto add = [&box](Point p) {
      box = {std::min(box.x1, p.x), std::min(box.y1, p.y), std::max(box.x2, p.x), std::max(box.y2, p.y)};
    };
    for (const Piece& piece : pieces) {
      if (piece.is_curve) add(piece.control1), add(piece.control2);
      add(piece.end);
    }
    return (box.x2 - box.x1) * (box.y2 - box.y1);
  }
};

std::vector<Contour> Read(const GlyphOutline& outline) {
  std::vector<Contour> contours;
  size_t at = 0;
  const auto next = [&] {
    QOX_REQUIRE(at + 2 <= outline.points.size(), "The outline lacks points");
    at += 2;
    return Point{outline.points[at - 2], outline.points[at - 1]};
  };
  // A code for closing falls through, since Write closes each contour anyway.
  for (uint8_t code : outline.codes) {
    if (code == e_moveto) {
      contours.push_back({next(), {}});
    } else if (code == e_lineto || code == e_cubicto) {
      QOX_REQUIRE(!contours.empty(), "The outline starts without a move");
      Piece piece{code == e_cubicto, {}, {}, {}};
      if (piece.is_curve) {
        piece.control1 = next();
        piece.control2 = next();
      }
      piece.end = next();
      contours.back().pieces.push_back(piece);
    }
  }
  return contours;
}

GlyphOutline Write(const std::vector<Contour>& contours) {
  GlyphOutline outline;
  const auto add = [&outline](PathCode code, std::initializer_list<Point> points) {
    outline.codes.push_back(code);
    for (Point p : points) outline.points.insert(outline.points.end(), {p.x, p.y});
  };
  for (const Contour& contour : contours) {
    add(e_moveto, {contour.start});
    for (const Piece& piece : contour.pieces) {
      if (piece.is_curve)
        add(e_cubicto, {piece.control1, piece.control2, piece.end});
      else
        add(e_lineto, {piece.end});
    }
    add(e_closepath, {});
  }
  return outline;
}

Point Direction(Point from, Point to) {
  const double length = Distance(from, to);
  return length == 0 ? Point{0, 0} : Point{(to.x - from.x) / length, (to.y - from.y) / length};
}

void AppendFitted(const std::vector<Point>& points, std::vector<Piece>& pieces) {
  // Between two long lines in a row the chain is a single point, with nothing to fit.
  if (points.size() < 2) return;
  std::vector<BezierSegment> curves;
  // Both directions point into the chain, the second one backwards from its end. Where the two
  // points coincide, Direction gives zeros rather than divide by zero.
  FitCurve(points, Direction(points[0], points[1]), Direction(points.back(), points[points.size() - 2]), kFitTolerance,
           curves);
  for (const BezierSegment& curve : curves) pieces.push_back({true, curve[1], curve[2], curve[3]});
}

// Curves through what lies between the long lines, which stay.
std::vector<Piece> Refit(const Contour& contour, double long_line) {
  std::vector<Piece> pieces;
  CurveFlattener flattener;
  std::vector<Point> chain = {contour.start};
  for (const Piece& piece : contour.pieces) {
    // A copy, since the chain grows below, which can move its points in memory.
    const Point from = chain.back();
    if (piece.is_curve) {
      flattener.AddCubic(from, piece.control1, piece.control2, piece.end, chain);
    } else if (Distance(from, piece.end) <= long_line) {
      chain.push_back(piece.end);
    } else {
      // The chain must be fitted before the line is added, to keep the pieces in order. The next
      // chain starts where the line ends.
      AppendFitted(chain, pieces);
      pieces.push_back(piece);
      chain = {piece.end};
    }
  }
  AppendFitted(chain, pieces);
  return pieces;
}

size_t NumPoints(const std::vector<Piece>& pieces) {
  return std::accumulate(pieces.begin(), pieces.end(), size_t{0},
                         [](size_t sum, const Piece& piece) { return sum + (piece.is_curve ? 3 : 1); });
}

class Reducer {
public:
  Reducer(std::vector<Contour> contours, size_t limit) : m_contours(std::move(contours)), m_limit(limit) {
    // Areas are measured once, before any fitting, so the order and the largest one hold for all
    // passes.
    for (const Contour& contour : m_contours) {
      m_total += contour.NumOperators();
      m_areas.push_back(contour.Area());
      m_largest = std::max(m_largest, m_areas.back());
    }
    m_by_area.resize(m_contours.size());
    std::iota(m_by_area.begin(), m_by_area.end(), 0);
    std::ranges::stable_sort(m_by_area, {}, [this](size_t i) { return m_areas[i]; });
  }

  std::vector<Contour> Run() {
    FitCurves();
    DropSmallContours();
    DropShortPieces();
    std::erase_if(m_contours, [](const Contour& contour) { return contour.pieces.empty(); });
    return std::move(m_contours);
  }

private:
  void FitCurves() {
    for (size_t i : m_by_area) {
      if (m_total <= m_limit) return;
      std::vector<Piece>& pieces = m_contours[i].pieces;
      if (pieces.size() < kFewestPieces) continue;
      // With a largest box of 1000 by 1000, lines longer than 1000 / 20 = 50 stay.
      std::vector<Piece> fitted = Refit(m_contours[i], std::sqrt(m_largest) / 20);
      // Fewer pieces alone won't do, as a curve takes three points and a line one: 12 lines may
      // become 3 curves with 9 points, but not 4 curves with 12.
      if (fitted.size() >= pieces.size() || NumPoints(fitted) >= NumPoints(pieces)) continue;
      m_total -= pieces.size() - fitted.size();
      pieces = std::move(fitted);
    }
  }

  void DropSmallContours() {
    for (size_t i : m_by_area) {
      const size_t size = m_contours[i].NumOperators();
      // Thanks to the order by area, the first contour that is big enough ends the pass: with a
      // largest area of 1,000,000, only those below 40,000 go. The last test spares the one
      // contour that makes up the whole total.
      if (m_total <= m_limit || m_areas[i] >= m_largest / kSmallContour || size == m_total) return;
      m_total -= size;
      // Erasing the contour here would shift the indexes in m_by_area, so Run does it at the end.
      m_contours[i].pieces.clear();
    }
  }

  void DropShortPieces() {
    if (m_total <= m_limit) return;
    struct Candidate {
      double length;
      size_t contour, piece;
    };
    std::vector<Candidate> candidates;
    for (size_t c = 0; c < m_contours.size(); ++c) {
      Point from = m_contours[c].start;
      for (size_t p = 0; p < m_contours[c].pieces.size(); ++p) {
        const Point end = m_contours[c].pieces[p].end;
        // The straight distance between the ends, for curves too. It isn't measured again when a
        // neighbour goes.
        candidates.push_back({Distance(from, end), c, p});
        from = end;
      }
    }
    std::ranges::stable_sort(candidates, {}, &Candidate::length);
    std::vector<std::vector<bool>> dropped;
    std::vector<size_t> left;
    for (const Contour& contour : m_contours) {
      dropped.emplace_back(contour.pieces.size());
      left.push_back(contour.pieces.size());
    }
    for (const Candidate& candidate : candidates) {
      if (m_total <= m_limit) break;
      // A contour of 8 pieces can lose two, then keeps its 6 even if the total is still above the
      // limit.
      if (left[candidate.contour] <= kFewestPieces + 1) continue;
      dropped[candidate.contour][candidate.piece] = true;
      --left[candidate.contour];
      --m_total;
    }
    for (size_t c = 0; c < m_contours.size(); ++c) {
      size_t p = 0;
      // The counter is captured by reference, so that copies of the predicate share it.
      std::erase_if(m_contours[c].pieces, [&](const Piece&) { return dropped[c][p++]; });
    }
  }

  std::vector<Contour> m_contours;
  size_t m_limit;
  size_t m_total = 0;  // operators
  std::vector<double> m_areas;
  std::vector<size_t> m_by_area;  // the smallest first
  double m_largest = 0;
};

}  // namespace

// Even an outline within the limit is written anew: its contours come back closed, and moves with
// nothing behind them are gone.
GlyphOutline ReduceOutline(const GlyphOutline& outline, uint32_t limit) {
  return Write(Reducer(Read(outline), limit).Run());
}

}  // namespace qox::PDF::Fnt
