// Rows of pixels in memory of somebody else, and the sinks through which renderers write into them. Whatever lies
// outside is clipped.
#pragma once

#include <cstdint>

#include "base/values/Rect.h"

namespace qox {

// The pixels are 32-bit BGRA words or bytes of coverage.
template <class Pixel>
class PixArray {
public:
  PixArray() noexcept = default;
  // `stride` is the number of bytes from one row to the next, a multiple of the pixel's size; 0: nothing lies between.
  PixArray(void* data, int32_t width, int32_t height, uint32_t stride = 0) noexcept;

  int32_t Width() const noexcept { return m_width; }
  int32_t Height() const noexcept { return m_height; }
  uint32_t Stride() const noexcept { return m_stride; }
  Pixel* Row(int64_t y) const noexcept { return reinterpret_cast<Pixel*>(m_data + y * m_stride); }

  // The part that lies inside; an empty array when there is none.
  PixArray GetView(int64_t x, int64_t y, int64_t width, int64_t height) const noexcept;

  void Clear() const noexcept;
  void CopyIn(const PixArray& source, int64_t x, int64_t y) const noexcept;  // the two may overlap
  // A run to the right or downwards, for a negative length the other way; its start may not lie beyond the far edge.
  void FillRow(int64_t x, int64_t y, int64_t length, Pixel value) const noexcept;
  void FillColumn(int64_t x, int64_t y, int64_t length, Pixel value) const noexcept;
  // The outline that covers the columns x to x + width and the rows y to y + height.
  void DrawFrame(int64_t x, int64_t y, int64_t width, int64_t height, Pixel value) const noexcept;

private:
  unsigned char* m_data = nullptr;
  int32_t m_width = 0, m_height = 0;
  uint32_t m_stride = 0;
};

extern template class PixArray<uint32_t>;
extern template class PixArray<uint8_t>;

// Where a renderer writes to, in its own coordinates.
template <class Pixel>
class iPixSink {
public:
  virtual ~iPixSink() = default;
  virtual PixArray<Pixel> GetView(const DeviceRect& rect) = 0;
  virtual void CopyIn(const PixArray<Pixel>& source, int32_t x, int32_t y) = 0;
  virtual void Clear() = 0;
  virtual void HLine(int32_t x, int32_t y, int32_t length, Pixel value) = 0;
  virtual void Frame(const DeviceRect& rect, Pixel value) = 0;
};

// An array whose first pixel has the coordinates of the origin.
template <class Pixel>
class PixArraySink final : public iPixSink<Pixel> {
public:
  explicit PixArraySink(const PixArray<Pixel>& array, int32_t origin_x = 0, int32_t origin_y = 0) noexcept
      : m_array(array), m_x(origin_x), m_y(origin_y) {}

  PixArray<Pixel> GetView(const DeviceRect& r) override {
    return m_array.GetView(r.x - m_x, r.y - m_y, r.width, r.height);
  }
  void CopyIn(const PixArray<Pixel>& source, int32_t x, int32_t y) override {
    m_array.CopyIn(source, x - m_x, y - m_y);
  }
  void Clear() override { m_array.Clear(); }
  void HLine(int32_t x, int32_t y, int32_t length, Pixel value) override {
    m_array.FillRow(x - m_x, y - m_y, length, value);
  }
  void Frame(const DeviceRect& r, Pixel value) override {
    m_array.DrawFrame(r.x - m_x, r.y - m_y, r.width, r.height, value);
  }

private:
  PixArray<Pixel> m_array;
  int64_t m_x, m_y;
};

using iBGRASink = iPixSink<uint32_t>;
using iAlphaSink = iPixSink<uint8_t>;
using PixArrayBGRASink = PixArraySink<uint32_t>;
using PixArrayAlphaSink = PixArraySink<uint8_t>;

}  // namespace qox
