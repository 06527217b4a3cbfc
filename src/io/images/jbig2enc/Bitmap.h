// Pixels of 1 bit, 1 is black, 32 to a word and the leftmost in its highest bit.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace qox::Filters::JBIG2 {

class Bitmap {
public:
  // All white. A row has a white word behind its last pixel, so that coders can look ahead.
  Bitmap(uint32_t width, uint32_t height)
      : m_width(width), m_height(height), m_stride((size_t{width} + 31) / 32 + 1), m_words(m_stride * height) {}

  uint32_t GetWidth() const { return m_width; }
  uint32_t GetHeight() const { return m_height; }
  size_t GetRowWords() const { return m_stride - 1; }
  uint32_t* GetRow(uint32_t y) { return m_words.data() + y * m_stride; }
  const uint32_t* GetRow(uint32_t y) const { return m_words.data() + y * m_stride; }
  const std::vector<uint32_t>& GetWords() const { return m_words; }

  // The 32 pixels that begin at a place; those outside are white.
  uint32_t GetPixels(int32_t x, int32_t y) const {
    if (y < 0 || y >= static_cast<int32_t>(m_height) || x <= -32) return 0;
    const uint32_t* row = GetRow(y);
    if (x < 0) return row[0] >> -x;
    const size_t index = x / 32;
    if (index >= m_stride) return 0;
    const uint64_t next = index + 1 < m_stride ? row[index + 1] : 0;
    return static_cast<uint32_t>(((uint64_t{row[index]} << 32) | next) >> (32 - x % 32));
  }

  bool operator==(const Bitmap&) const = default;

private:
  uint32_t m_width;
  uint32_t m_height;
  size_t m_stride;
  std::vector<uint32_t> m_words;
};

}  // namespace qox::Filters::JBIG2
