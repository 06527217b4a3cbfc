// Turns polygons into the exact share of each pixel that they cover, row by row.
//
//   raster.Reset(clip_box);
//   raster.AddPath(source);           // or MoveTo, LineTo, ...; several paths make one shape
//   if (raster.Rewind())
//     while (raster.Sweep(row)) paint(row);
//
// A path added after the rows were read begins a new shape in the same box. Curves must have been flattened.
#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <vector>

#include "graphics/vector/PixelBox.h"
#include "graphics/vector/Scanline.h"
#include "graphics/vector/VertexSource.h"

namespace qox::inline Geometry {

class ScanlineRasterizer {
public:
  enum class FillRule : uint8_t { non_zero, even_odd };
  static constexpr int32_t kUnits = 256;  // in a pixel, for coordinates that are whole numbers
  struct Edge {
    int32_t x1, y1, x2, y2;
    int32_t Top() const noexcept { return y1 < y2 ? y1 : y2; }
  };
  struct Outline {
    std::vector<Edge> edges;  // without level ones
    PixelBox box;             // of the ends of all edges, in units
  };
  using Covers = std::array<uint8_t, 256>;

  ScanlineRasterizer();

  void Reset() noexcept;                      // no shape; box, rule and covers stay
  void Reset(const Rect& clip_box) noexcept;  // the shape ends at this box
  const Rect& ClipBox() const noexcept { return m_clip; }

  void MoveTo(double x, double y);  // closes the polygon before it
  void LineTo(double x, double y);
  void Close();
  void AddPath(VertexSource& source);  // from its first vertex
  // A shape whose rows weren't read yet can be kept, and added again in other places. The box doesn't cut it there.
  const Outline& GetOutline() {
    Close();
    return m_outline;
  }
  void AddOutline(const Outline& outline, int32_t dx, int32_t dy);  // in units

  void SetRule(FillRule rule) noexcept { m_rule = rule; }
  FillRule Rule() const noexcept { return m_rule; }
  // What the rows say for each exact cover
  const Covers& CoverTable() const noexcept { return m_covers; }
  void SetCoverTable(const Covers& covers) noexcept { m_covers = covers; }
  void SetGamma(double gamma) noexcept;  // the table of a power; nothing changes for 0 and less

  // While it is on, shapes have no rows: only their bounds are kept.
  void SetBoundsOnly(bool on) noexcept { m_is_bounds_only = on; }
  PixelBox Bounds() {  // of the pixels that the outline meets
    Close();           // the last edge may be the only one that leads into a part of the clip box
    const PixelBox& b = m_outline.box;
    return {b.x1 >> kShift, b.y1 >> kShift, b.x2 >> kShift, b.y2 >> kShift};
  }

  // Reading gives only these rows, exactly as they are among all others; until the next box.
  void SetRows(int32_t first, int32_t last) noexcept {
    m_first_row = first;
    m_last_row = last;
  }
  bool Rewind();  // false: nothing to draw
  // The next row that has pixels; false at the end.
  bool Sweep(Scanline& row);
  bool SweepBinary(Scanline& row);  // each pixel that isn't empty counts as full
  // All rows at once, into a byte for each pixel of the bounds; those of rows that have nothing stay as they are.
  void Draw(uint8_t* covers, size_t stride);

private:
  static constexpr int kShift = std::countr_zero(uint32_t{kUnits});
  enum class State : uint8_t { none, moved, drawn, closed };
  // An edge that goes on below the current row; x counts pixels from the left of the bounds.
  struct ActiveEdge {
    double x, columns_a_row, rows_a_column;
    double end_x;
    int32_t end_y;
    float direction;
  };

  void AddClipped(double x1, double y1, double x2, double y2);
  void AddEdge(double x1, double y1, double x2, double y2);
  void SortEdges();
  void Start(const Edge& edge, bool is_read);
  void AddPiece(double x1, double x2, double height, double rows_a_column);
  bool ReadRow();
  uint8_t CoverOf(double sum) const noexcept;
  template <class Emit>
  bool SweepRow(Emit emit);

  Outline m_outline;
  std::vector<Edge> m_sorted;
  std::vector<uint32_t> m_row_starts;
  Rect m_clip;
  double m_x = 0, m_y = 0, m_start_x = 0, m_start_y = 0;
  State m_state = State::none;
  FillRule m_rule = FillRule::non_zero;
  bool m_is_bounds_only = false, m_is_sorted = false;
  Covers m_covers;

  // The sweep. m_steps[x] is how much more of the pixel x than of the one before it is covered in this row; the bits of
  // m_marks tell which steps were touched.
  PixelBox m_bounds;
  std::vector<ActiveEdge> m_active;
  std::vector<float> m_steps;
  std::vector<uint64_t> m_marks;
  size_t m_next_edge = 0;
  int32_t m_next_y = 0;
  int32_t m_first_row = INT32_MIN, m_last_row = INT32_MAX;
};

}  // namespace qox::inline Geometry
