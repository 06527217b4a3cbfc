// A shape kept as its rows, such as a clip mask: its size follows the outline, not the area.
#pragma once

#include "graphics/vector/PixelBox.h"
#include "graphics/vector/Scanline.h"

namespace qox::inline Geometry {

class ScanlineRasterizer;
struct CoveragePlane;

class ScanlineStorage {
public:
  ScanlineStorage() = default;
  explicit ScanlineStorage(ScanlineRasterizer& shape);
  explicit ScanlineStorage(const CoveragePlane& shape);

  void Clear() noexcept;
  void Append(const Scanline& row);  // from top to bottom
  bool IsEmpty() const noexcept { return m_rows.empty(); }
  const PixelBox& Bounds() const noexcept { return m_bounds; }
  double Area() const noexcept;  // in pixels
  ScanlineStorage Moved(int32_t dx, int32_t dy) const;

  // The row at y, for any thread: false when the shape has none. Like those of Sweep, its covers stay in this storage.
  bool GetRow(int32_t y, Scanline& row) const;

  // Row after row
  void Rewind() noexcept { m_next = 0; }
  bool Sweep(Scanline& row);
  void SeekRow(int32_t y) noexcept;  // skips the rows above y, never goes back

private:
  struct Row {
    int32_t y;
    size_t first_span;
  };
  struct Span {
    int32_t x, length;
    size_t first_cover;
  };
  size_t FindRow(int32_t y) const noexcept;  // the first one that doesn't lie above y
  void ReadRow(size_t index, Scanline& row) const;

  std::vector<Row> m_rows;
  std::vector<Span> m_spans;
  std::vector<uint8_t> m_covers;
  PixelBox m_bounds;
  size_t m_next = 0;
};

}  // namespace qox::inline Geometry
