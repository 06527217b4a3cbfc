/*
 * Clips every request to the array before it touches memory. GetView cuts rectangles and CopyIn
 * builds on it; Run cuts the lines of FillRow and FillColumn, from which DrawFrame is put
 * together. Coordinates are 64 bits wide, so that sums of 32-bit positions and lengths can't
 * overflow.
 */
#include "graphics/pixel/PixArray.h"

#include <algorithm>
#include <cstring>

namespace qox {
namespace {

// What a run from `start` covers of the places 0 to `size`.
struct Run {
  // A negative length leaves out the start itself: start 2, length -3 and size 5 give first 0 and
  // end 2, the places 0 and 1. A start at or beyond `size` sets the end to 0, which makes the run
  // empty.
  Run(int64_t start, int64_t length, int64_t size) noexcept
      : first(std::max<int64_t>(std::min(start, start + length), 0)),
        end(start < size ? std::min(std::max(start, start + length), size) : 0) {}

  int64_t first, end;
};

}  // namespace

template <class Pixel>
PixArray<Pixel>::PixArray(void* data, int32_t width, int32_t height, uint32_t stride) noexcept
    : m_data(static_cast<unsigned char*>(data)) {
  // Width and height stay 0 here, so later loops and clipping find nothing to do.
  if (!data || width <= 0 || height <= 0) return;
  m_width = width;
  m_height = height;
  m_stride = stride ? stride : static_cast<uint32_t>(width * sizeof(Pixel));
}

template <class Pixel>
PixArray<Pixel> PixArray<Pixel>::GetView(int64_t x, int64_t y, int64_t width, int64_t height) const noexcept {
  const int64_t left = std::max<int64_t>(x, 0), right = std::min<int64_t>(x + width, m_width);
  const int64_t top = std::max<int64_t>(y, 0), bottom = std::min<int64_t>(y + height, m_height);
  if (left >= right || top >= bottom) return {};
  // The view shares the memory and keeps the stride of the whole array, as its own rows are
  // shorter than their distance.
  return {Row(top) + left, static_cast<int32_t>(right - left), static_cast<int32_t>(bottom - top), m_stride};
}

template <class Pixel>
void PixArray<Pixel>::Clear() const noexcept {
  for (int32_t y = 0; y < m_height; ++y) std::fill_n(Row(y), m_width, Pixel(0));
}

template <class Pixel>
void PixArray<Pixel>::CopyIn(const PixArray& source, int64_t x, int64_t y) const noexcept {
  const PixArray to = GetView(x, y, source.m_width, source.m_height);
  // What is cut off at the left or top must be skipped in the source too: at x = -2, a source
  // three pixels wide gives only its column 2.
  const PixArray from = source.GetView(std::max<int64_t>(-x, 0), std::max<int64_t>(-y, 0), to.m_width, to.m_height);
  const bool from_below = to.m_data > from.m_data;  // rows that are still to be read must not be overwritten
  for (int32_t i = 0; i < to.m_height; ++i) {
    const int32_t row = from_below ? to.m_height - 1 - i : i;
    // Within a row the two may overlap as well, which memcpy doesn't allow.
    std::memmove(to.Row(row), from.Row(row), to.m_width * sizeof(Pixel));
  }
}

template <class Pixel>
void PixArray<Pixel>::FillRow(int64_t x, int64_t y, int64_t length, Pixel value) const noexcept {
  if (y < 0 || y >= m_height) return;
  const Run run(x, length, m_width);
  // A run that ends before the row has its end below its first place: start -5 and length 2 give 0
  // and -3, a range std::fill must not get.
  if (run.first < run.end) std::fill(Row(y) + run.first, Row(y) + run.end, value);
}

template <class Pixel>
void PixArray<Pixel>::FillColumn(int64_t x, int64_t y, int64_t length, Pixel value) const noexcept {
  if (x < 0 || x >= m_width) return;
  const Run run(y, length, m_height);
  for (int64_t row = run.first; row < run.end; ++row) Row(row)[x] = value;
}

template <class Pixel>
void PixArray<Pixel>::DrawFrame(int64_t x, int64_t y, int64_t width, int64_t height, Pixel value) const noexcept {
  // The four runs share no corner: for width and height 2 they hold 2, 2, 1 and 3 pixels, together
  // the outline of a 3 by 3 square.
  FillRow(x, y, width, value);
  FillRow(x, y + height, std::max<int64_t>(width, 0), value);
  FillColumn(x, y + 1, std::max<int64_t>(height - 1, 0), value);
  FillColumn(x + width, y, std::max<int64_t>(height + 1, 0), value);
}

template class PixArray<uint32_t>;
template class PixArray<uint8_t>;

}  // namespace qox
