#include "graphics/vector/ScanlineRasterizer.h"

#include <bit>
#include <numeric>
#include <utility>

#include "base/core/Rounding.h"

namespace qox::inline Geometry {
namespace {

constexpr double kScale = ScanlineRasterizer::kUnits;
constexpr double kFarthest = 1 << 22;  // of a clip box; in 1/256 of a pixel it still leaves room in 32 bits
constexpr double kFar = 1e9;           // of a point

// What is no number must go somewhere, too.
double Limited(double v, double limit) noexcept { return v > -limit ? std::min(v, limit) : -limit; }

int32_t ToSubpixel(double v) noexcept { return RoundEven(v * kScale); }

}  // namespace

ScanlineRasterizer::ScanlineRasterizer() {
  std::iota(m_covers.begin(), m_covers.end(), uint8_t{0});
  Reset({-kFarthest, -kFarthest, kFarthest, kFarthest});
}

void ScanlineRasterizer::Reset() noexcept {
  m_outline.edges.clear();
  m_outline.box = {};
  m_state = State::none;
  m_is_sorted = false;
}

void ScanlineRasterizer::Reset(const Rect& clip_box) noexcept {
  Reset();
  m_clip = Rect(Limited(clip_box.x1, kFarthest), Limited(clip_box.y1, kFarthest), Limited(clip_box.x2, kFarthest),
                Limited(clip_box.y2, kFarthest));
  m_clip.Normalize();
  SetRows(INT32_MIN, INT32_MAX);
}

void ScanlineRasterizer::SetGamma(double gamma) noexcept {
  if (!(gamma >= 1e-8)) return;
  for (int i = 0; i < 256; ++i) m_covers[i] = static_cast<uint8_t>(255 * std::pow(i / 255., gamma) + 0.5);
}

void ScanlineRasterizer::MoveTo(double x, double y) {
  if (m_is_sorted) Reset();
  Close();
  m_start_x = m_x = Limited(x, kFar);
  m_start_y = m_y = Limited(y, kFar);
  m_state = State::moved;
}

void ScanlineRasterizer::LineTo(double x, double y) {
  if (m_is_sorted || m_state == State::none) return MoveTo(x, y);
  x = Limited(x, kFar);
  y = Limited(y, kFar);
  const auto is_inside = [&c = m_clip](double px, double py) {
    return px >= c.x1 && px <= c.x2 && py >= c.y1 && py <= c.y2;
  };
  if (is_inside(m_x, m_y) && is_inside(x, y)) {
    AddEdge(m_x, m_y, x, y);
  } else {
    AddClipped(m_x, m_y, x, y);
  }
  m_x = x;
  m_y = y;
  m_state = State::drawn;
}

void ScanlineRasterizer::Close() {
  if (m_state != State::drawn || m_is_sorted) return;
  LineTo(m_start_x, m_start_y);
  m_state = State::closed;
}

void ScanlineRasterizer::AddPath(VertexSource& source) {
  source.Rewind();
  double x = 0, y = 0;
  for (;;) {
    switch (const VertexCommand command = source.Vertex(x, y)) {
      case VertexCommand::stop:
        return;
      case VertexCommand::move_to:
        MoveTo(x, y);
        break;
      case VertexCommand::close_poly:
        Close();
        break;
      default:
        if (IsVertex(command)) LineTo(x, y);
    }
  }
}

// What lies above or below the box is left out. What lies beside it runs along the side: rows are filled from there.
void ScanlineRasterizer::AddClipped(double x1, double y1, double x2, double y2) {
  const Rect& c = m_clip;
  if ((y1 < c.y1 && y2 < c.y1) || (y1 > c.y2 && y2 > c.y2)) return;
  const double dx = x2 - x1, dy = y2 - y1;
  const auto x_at = [=](double y) { return x1 + (y - y1) * dx / dy; };
  const auto y_at = [=](double x) { return y1 + (x - x1) * dy / dx; };
  double from_x = x1, from_y = y1, to_x = x2, to_y = y2;
  const auto clip_y = [&](double& x, double& y) {
    const double edge = std::clamp(y, c.y1, c.y2);
    if (edge != y) x = x_at(edge);
    y = edge;
  };
  clip_y(from_x, from_y);
  clip_y(to_x, to_y);

  const double from_side = std::clamp(from_x, c.x1, c.x2), to_side = std::clamp(to_x, c.x1, c.x2);
  if (from_side == to_side) return AddEdge(from_side, from_y, to_side, to_y);
  const double low = std::min(from_y, to_y), high = std::max(from_y, to_y);
  const double enter_y = from_side == from_x ? from_y : std::clamp(y_at(from_side), low, high);
  const double leave_y = to_side == to_x ? to_y : std::clamp(y_at(to_side), low, high);
  if (enter_y != from_y) AddEdge(from_side, from_y, from_side, enter_y);
  AddEdge(from_side, enter_y, to_side, leave_y);
  if (leave_y != to_y) AddEdge(to_side, leave_y, to_side, to_y);
}

void ScanlineRasterizer::AddEdge(double x1, double y1, double x2, double y2) {
  const Edge e{ToSubpixel(x1), ToSubpixel(y1), ToSubpixel(x2), ToSubpixel(y2)};
  m_outline.box =
      m_outline.box.United({std::min(e.x1, e.x2), std::min(e.y1, e.y2), std::max(e.x1, e.x2), std::max(e.y1, e.y2)});
  if (e.y1 != e.y2 && !m_is_bounds_only) m_outline.edges.push_back(e);
}

void ScanlineRasterizer::AddOutline(const Outline& outline, int32_t dx, int32_t dy) {
  if (m_is_sorted) Reset();
  const PixelBox& b = outline.box;
  if (b.IsEmpty()) return;
  m_outline.box = m_outline.box.United({b.x1 + dx, b.y1 + dy, b.x2 + dx, b.y2 + dy});
  for (const Edge& e : outline.edges) m_outline.edges.push_back({e.x1 + dx, e.y1 + dy, e.x2 + dx, e.y2 + dy});
}

bool ScanlineRasterizer::Rewind() {
  if (!m_is_sorted) {
    Close();
    SortEdges();
    m_is_sorted = true;
  }
  m_active.clear();
  m_next_edge = 0;
  m_next_y = m_bounds.y1;
  return !m_outline.edges.empty();
}

// By their first row
void ScanlineRasterizer::SortEdges() {
  m_bounds = Bounds();
  std::vector<Edge>& edges = m_outline.edges;
  if (edges.empty()) return;
  const auto row_of = [this](const Edge& e) { return static_cast<size_t>((e.Top() >> kShift) - m_bounds.y1); };
  m_row_starts.assign(static_cast<size_t>(m_bounds.y2 - m_bounds.y1) + 2, 0);
  for (const Edge& e : edges) ++m_row_starts[row_of(e) + 1];
  std::partial_sum(m_row_starts.begin(), m_row_starts.end(), m_row_starts.begin());
  m_sorted.resize(edges.size());
  for (const Edge& e : edges) m_sorted[m_row_starts[row_of(e)]++] = e;
  edges.swap(m_sorted);

  // One step more than pixels: an edge within the last pixel ends its cover behind it.
  const size_t width = static_cast<size_t>(m_bounds.x2 - m_bounds.x1) + 2;
  if (m_steps.size() < width) {
    m_steps.resize(width);
    m_marks.resize(width / 64 + 1);
  }
}

// A piece of an edge within the current row. Its height, from -1 to 1, is what it adds to all pixels on its right;
// of the pixels that it crosses, it covers what lies on its right side.
void ScanlineRasterizer::AddPiece(double x1, double x2, double height, double rows_a_column) {
  if (x1 > x2) std::swap(x1, x2);
  const int32_t first = static_cast<int32_t>(x1), last = static_cast<int32_t>(x2);
  float* const steps = m_steps.data();
  uint64_t* const marks = m_marks.data();
  const auto mark = [marks](int32_t x) { marks[x >> 6] |= uint64_t{1} << (x & 63); };
  const auto add = [steps](int32_t x, double part_height, double mean_x) {
    const double left = part_height * mean_x;
    steps[x] += static_cast<float>(part_height - left);
    steps[x + 1] += static_cast<float>(left);
  };
  mark(first);
  mark(last + 1);
  if (first == last) return add(first, height, 0.5 * (x1 + x2) - first);

  const double column = std::copysign(rows_a_column, height);
  const double head = column * (first + 1 - x1), tail = height - head - column * (last - first - 1);
  add(first, head, 0.5 * (x1 - first + 1));
  add(last, tail, 0.5 * (x2 - last));
  mark(last);
  if (last - first == 1) return;
  const float half = static_cast<float>(column * 0.5), whole = static_cast<float>(column);
  steps[first + 1] += half;
  mark(first + 1);
  for (int32_t x = first + 2; x < last; ++x) {
    steps[x] += whole;
    mark(x);
  }
  steps[last] += half;
}

// The edge is on its way even if its first row isn't read.
void ScanlineRasterizer::Start(const Edge& e, bool is_read) {
  const bool is_down = e.y1 < e.y2;
  const int32_t top = is_down ? e.y1 : e.y2, bottom = is_down ? e.y2 : e.y1;
  const double origin = m_bounds.x1 * kScale;
  const double top_x = ((is_down ? e.x1 : e.x2) - origin) / kScale;
  const double bottom_x = ((is_down ? e.x2 : e.x1) - origin) / kScale;
  const double height = (bottom - top) / kScale, width = bottom_x - top_x;
  const float direction = is_down ? 1 : -1;
  const int32_t row_end = (top | ((1 << kShift) - 1)) + 1;
  // Most edges of text end within their first pixel, and need no slope.
  const bool is_in_pixel = bottom <= row_end && static_cast<int32_t>(top_x) == static_cast<int32_t>(bottom_x);
  const double rows_a_column = is_in_pixel || width == 0 ? 0 : std::abs(height / width);
  if (bottom <= row_end) {
    if (is_read) AddPiece(top_x, bottom_x, height * direction, rows_a_column);
    return;
  }

  const double columns_a_row = width / height, first_height = (row_end - top) / kScale;
  const double x = top_x + columns_a_row * first_height;
  if (is_read) AddPiece(top_x, x, first_height * direction, rows_a_column);
  m_active.push_back({x, columns_a_row, rows_a_column, bottom_x, bottom, direction});
}

// Puts the next row that an edge meets into the steps, if it is wanted. It is m_next_y - 1 then. False behind the last
// one. Rows before the first one that is wanted take the same steps, so that those behind them are the same to the last
// bit.
bool ScanlineRasterizer::ReadRow() {
  const std::vector<Edge>& edges = m_outline.edges;
  if (m_active.empty()) {
    if (m_next_edge == edges.size()) return false;
    m_next_y = edges[m_next_edge].Top() >> kShift;
  }
  if (m_next_y > m_last_row) return false;
  const bool is_read = m_next_y >= m_first_row;
  const int32_t row_end = ++m_next_y << kShift;
  for (size_t i = 0; i < m_active.size();) {
    ActiveEdge& e = m_active[i];
    if (e.end_y > row_end) {
      const double x = e.x;
      e.x += e.columns_a_row;
      if (is_read) AddPiece(x, e.x, e.direction, e.rows_a_column);
      ++i;
    } else {
      if (is_read)
        AddPiece(e.x, e.end_x, (e.end_y - (row_end - (1 << kShift))) / kScale * e.direction, e.rows_a_column);
      e = m_active.back();
      m_active.pop_back();
    }
  }
  for (; m_next_edge < edges.size() && edges[m_next_edge].Top() < row_end; ++m_next_edge)
    Start(edges[m_next_edge], is_read);
  return true;
}

// For the sum of the steps up to a pixel
uint8_t ScanlineRasterizer::CoverOf(double sum) const noexcept {
  double area = std::abs(sum);
  if (m_rule == FillRule::even_odd) area = std::abs(area - 2. * static_cast<int32_t>(area * 0.5 + 0.5));
  // The summand outweighs what rounding took from the steps.
  return m_covers[static_cast<size_t>(std::min(static_cast<int32_t>(area * 256 + 1. / 128), 255))];
}

// Calls emit(x, count, cover) for what isn't empty of the next row that has such pixels.
template <class Emit>
bool ScanlineRasterizer::SweepRow(Emit emit) {
  for (bool is_empty = true; is_empty;) {
    if (!ReadRow()) return false;
    if (m_next_y <= m_first_row) continue;
    double sum = 0;
    uint8_t cover = 0;
    int32_t begin = 0;
    const size_t words = static_cast<size_t>(m_bounds.x2 - m_bounds.x1 + 1) / 64 + 1;
    for (size_t w = 0; w < words; ++w) {
      for (uint64_t marks = std::exchange(m_marks[w], 0); marks; marks &= marks - 1) {
        const int32_t x = static_cast<int32_t>(w * 64) + std::countr_zero(marks);
        sum += std::exchange(m_steps[static_cast<size_t>(x)], 0.f);
        const uint8_t next_cover = CoverOf(sum);
        if (next_cover == cover) continue;
        if (cover && x > begin) {
          emit(begin + m_bounds.x1, x - begin, cover);
          is_empty = false;
        }
        begin = x;
        cover = next_cover;
      }
    }
  }
  return true;
}

bool ScanlineRasterizer::Sweep(Scanline& row) {
  row.Clear();
  const bool has_row = SweepRow([&row](int32_t x, int32_t count, uint8_t cover) {
    count == 1 ? row.AddCell(x, cover) : row.AddSpan(x, count, cover);
  });
  row.SetY(m_next_y - 1);
  return has_row;
}

bool ScanlineRasterizer::SweepBinary(Scanline& row) {
  row.Clear();
  const bool has_row = SweepRow([&row](int32_t x, int32_t count, uint8_t) { row.AddSpan(x, count, 255); });
  row.SetY(m_next_y - 1);
  return has_row;
}

void ScanlineRasterizer::Draw(uint8_t* covers, size_t stride) {
  if (!Rewind()) return;
  const size_t width = static_cast<size_t>(m_bounds.x2 - m_bounds.x1) + 1;
  while (ReadRow()) {
    uint8_t* const row = covers + static_cast<size_t>(m_next_y - 1 - m_bounds.y1) * stride;
    double sum = 0;
    for (size_t x = 0; x < width; ++x) {
      sum += m_steps[x];
      row[x] = CoverOf(sum);
    }
    std::fill_n(m_steps.begin(), width + 1, 0.f);
    std::fill_n(m_marks.begin(), width / 64 + 1, 0);
  }
}

}  // namespace qox::inline Geometry
