/*
 * Brings a path to pixels, puts its codes in order and scores it, all in one pass. Analyze empties
 * the result and lets an Analyzer walk through codes and numbers side by side. What it keeps goes
 * into the PathAnalysis, and each point goes on to Statistics, too, whose box and score are stored
 * at the end. The code stored last helps to decide what becomes of the next one, such as whether a
 * part is still open, so codes must be added in their order.
 */
#include "render/page/PathAnalysis.h"

#include <algorithm>
#include <cmath>

#include "graphics/vector/PathCodes.h"

namespace qox::PDF {
namespace {

// Measures the way from point to point. Ends of curves count twice, their control points not at all.
class Statistics {
public:
  void Add(Point p, int weight) {
    if (m_is_empty) {
      m_is_empty = false;
      m_at = p;
      m_box = Rect(p.x, p.y, p.x, p.y);
      return;
    }
    // A control point neither widens the box nor becomes the place the next step is measured from.
    if (weight == 0) return;
    m_box = Rect(std::min(m_box.x1, p.x), std::min(m_box.y1, p.y), std::max(m_box.x2, p.x), std::max(m_box.y2, p.y));
    const Point step = p - m_at;
    const double length = std::abs(step.x) + std::abs(step.y);
    m_at = p;
    if (length < 1 / 1024.) return;
    if (step.x < 1e-6 || step.y < 1e-6) m_longest_upright = std::max(m_longest_upright, length);
    // Only the shortest step counts: 3 pixels give 0.8, 15 or more give nothing.
    m_shortness = std::max(m_shortness, 1 - length / 15);
    m_length += length;
    m_weighted += length * weight;
  }

  const Rect& Box() const noexcept { return m_box; }
  double Score(int parts) const noexcept {
    // Guards the division, too: where there is length, the box has a perimeter. A rectangle of 10
    // by 10 has three steps, so its score is 30 / 40 * 1/3 * 0.6 * 1 = 0.15, far below artwork.
    if (m_length == 0) return 0;
    const double perimeter = 2 * (m_box.x2 - m_box.x1 + m_box.y2 - m_box.y1);
    return m_weighted / perimeter * m_shortness * std::max(0., 1 - 0.04 * m_longest_upright) * parts;
  }

private:
  bool m_is_empty = true;
  Point m_at;
  Rect m_box;
  double m_longest_upright = 0, m_shortness = 0, m_length = 0, m_weighted = 0;
};

bool IsOpen(uint8_t code) { return code == e_lineto || code == e_cubicto || code == e_conicto; }

class Analyzer {
public:
  Analyzer(PathAnalysis& out, const Matrix2D& matrix, bool closes_parts)
      : m_out(out), m_matrix(matrix), m_closes(closes_parts) {}

  void Run(PathView path) {
    size_t used = 0;
    for (size_t i = 0; i < path.codes.size(); ++i) {
      const uint8_t code = path.codes[i];
      const size_t count = static_cast<size_t>(GetPointNumbers(code));
      // A code that lacks its numbers is left out and uses none up.
      if (path.numbers.size() - used < count) continue;
      const double* const n = path.numbers.data() + used;
      used += count;
      const uint8_t next = i + 1 < path.codes.size() ? path.codes[i + 1] : 0;
      Add(code, n, next);
    }
    if (m_closes && IsOpen(Last())) {
      ++m_out.parts;
      m_out.codes.push_back(e_closepath);
    }
    m_out.box = m_statistics.Box();
    m_out.score = m_statistics.Score(m_out.parts);
  }

private:
  uint8_t Last() const { return m_out.codes.empty() ? uint8_t{0} : m_out.codes.back(); }
  Point ToDevice(const double* n) const {
    Point p{n[0], n[1]};
    m_matrix.Mult(&p.x, &p.y);
    return p;
  }
  void AddPoint(Point p, int weight) {
    m_out.numbers.insert(m_out.numbers.end(), {p.x, p.y});
    m_statistics.Add(p, weight);
  }

  void Add(uint8_t code, const double* n, uint8_t next) {
    switch (code) {
      case e_moveto:
        if (m_closes && (next == 0 || next == e_moveto || next == e_rect)) return;
        // A part left open is counted here, at the next move; a closed one was counted at its
        // close.
        if (IsOpen(Last())) ++m_out.parts;
        m_start = ToDevice(n);
        AddPoint(m_start, 1);
        break;
      case e_lineto: {
        const Point p = ToDevice(n);
        // Corners 0,0 10,0 10,10 0,10 and again 0,0 before the close lose the last one, so the
        // codes match those of a rectangle and the hinter can find a box.
        if (m_closes && (next == 0 || next == e_closepath) && (Last() == e_closepath || ClosesBox(p))) return;
        AddPoint(p, 1);
        break;
      }
      case e_cubicto:
      case e_conicto:
        if (m_closes && (next == 0 || next == e_closepath) && Last() == e_closepath) return;
        m_out.ends_conic = code == e_conicto;
        for (int i = 0; i < GetPointNumbers(code) - 2; i += 2) AddPoint(ToDevice(n + i), 0);
        AddPoint(ToDevice(n + GetPointNumbers(code) - 2), 2);
        break;
      case e_rect:
        return AddRectangle(n[0], n[1], n[2], n[3]);
      case e_closepath:
        if (Last() == e_closepath || Last() == 0) return;
        if (IsOpen(Last())) {
          ++m_out.parts;
          m_statistics.Add(m_start, 1);
        }
        break;
      default:
        return;
    }
    m_out.codes.push_back(code);
  }

  bool ClosesBox(Point p) const {
    static constexpr uint8_t kBox[] = {e_moveto, e_lineto, e_lineto, e_lineto};
    const std::vector<uint8_t>& codes = m_out.codes;
    return codes.size() >= 4 && std::equal(codes.end() - 4, codes.end(), kBox) && p == m_start;
  }

  void AddRectangle(double x, double y, double width, double height) {
    const double corners[4][2] = {{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}};
    for (const auto& corner : corners) AddPoint(ToDevice(corner), 1);
    // Five codes but four points, as a close has none.
    m_out.codes.insert(m_out.codes.end(), {e_moveto, e_lineto, e_lineto, e_lineto, e_closepath});
    ++m_out.parts;
  }

  PathAnalysis& m_out;
  const Matrix2D& m_matrix;
  const bool m_closes;
  Statistics m_statistics;
  Point m_start;
};

}  // namespace

void PathAnalysis::Analyze(PathView path, const Matrix2D& matrix, bool closes_parts) {
  codes.clear();
  numbers.clear();
  box = Rect();
  parts = 0;
  score = 0;
  ends_conic = false;
  // Less than two points draw nothing; the result stays empty, with score 0.
  if (path.codes.empty() || path.numbers.size() < 4) return;
  Analyzer(*this, matrix, closes_parts).Run(path);
}

}  // namespace qox::PDF
