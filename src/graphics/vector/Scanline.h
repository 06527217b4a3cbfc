// One row of a shape: how much of each pixel it covers, from 0 to 255, as spans in the order of x.
#pragma once

#include <cstdint>
#include <cstring>
#include <span>
#include <vector>

namespace qox::inline Geometry {

struct CoverSpan {
  int32_t x;
  int32_t length;         // negative: a uniform span, its pixels share the one cover
  const uint8_t* covers;  // belong to the scanline, or to the shape that it was read from

  bool IsUniform() const noexcept { return length < 0; }
  int32_t Count() const noexcept { return length < 0 ? -length : length; }
  int32_t Last() const noexcept { return x + Count() - 1; }
};

class Scanline {
public:
  Scanline() = default;
  Scanline(Scanline&&) = default;
  Scanline& operator=(Scanline&&) = default;

  void Clear() noexcept {
    m_spans.clear();
    m_used = 0;
  }
  int32_t Y() const noexcept { return m_y; }
  void SetY(int32_t y) noexcept { m_y = y; }
  bool IsEmpty() const noexcept { return m_spans.empty(); }
  std::span<const CoverSpan> Spans() const noexcept { return m_spans; }

  // Pixels are added from left to right; what continues the last span becomes part of it.
  void AddCell(int32_t x, uint8_t cover) { AddCells(x, 1, &cover); }
  void AddCells(int32_t x, int32_t count, const uint8_t* covers) {
    std::memcpy(NewCells(x, count), covers, static_cast<size_t>(count));
  }
  uint8_t* NewCells(int32_t x, int32_t count);  // the caller fills in the covers, at once
  void AddSpan(int32_t x, int32_t count, uint8_t cover);
  // Without a copy: the covers must stay where they are for as long as the row is used.
  void AddView(const CoverSpan& span) { m_spans.push_back(span); }

private:
  void Grow(size_t count);

  std::vector<CoverSpan> m_spans;
  std::vector<uint8_t> m_covers;
  size_t m_used = 0;
  int32_t m_y = 0;
};

inline uint8_t* Scanline::NewCells(int32_t x, int32_t count) {
  if (m_covers.size() - m_used < static_cast<size_t>(count)) Grow(static_cast<size_t>(count));
  uint8_t* const covers = m_covers.data() + m_used;
  m_used += static_cast<size_t>(count);
  if (!m_spans.empty()) {
    CoverSpan& last = m_spans.back();
    if (last.length > 0 && last.x + last.length == x && last.covers + last.length == covers) {
      last.length += count;
      return covers;
    }
  }
  m_spans.push_back({x, count, covers});
  return covers;
}

inline void Scanline::AddSpan(int32_t x, int32_t count, uint8_t cover) {
  if (!m_spans.empty()) {
    CoverSpan& last = m_spans.back();
    if (last.length < 0 && last.x - last.length == x && *last.covers == cover) {
      last.length -= count;
      return;
    }
  }
  if (m_covers.size() == m_used) Grow(1);
  m_covers[m_used] = cover;
  m_spans.push_back({x, -count, &m_covers[m_used++]});
}

}  // namespace qox::inline Geometry
