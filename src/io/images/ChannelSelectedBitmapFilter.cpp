// ChannelSelectedBitmapFilter of ImageCodecs.h: some components of each pixel, in another order.
#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "io/images/ImageCodecs.h"

namespace qox::Filters {
namespace {

// Copies the chosen samples of each pixel in the order of channels; a negative channel gives
// zeros. The others must be below components, as nothing here checks them.
template <size_t SampleBytes>
void Select(const unsigned char* pixel, uint32_t width, uint32_t components, const std::vector<int>& channels,
            unsigned char* out) {
  for (uint32_t x = 0; x < width; ++x, pixel += components * SampleBytes) {
    for (int channel : channels) {
      if (channel < 0) {
        std::memset(out, 0, SampleBytes);
      } else {
        std::memcpy(out, pixel + channel * SampleBytes, SampleBytes);
      }
      out += SampleBytes;
    }
  }
}

void BGRAToRGB(const unsigned char* pixel, uint32_t width, unsigned char* out) {
  for (const unsigned char* end = pixel + 4 * size_t{width}; pixel != end; pixel += 4, out += 3) {
    out[0] = pixel[2];
    out[1] = pixel[1];
    out[2] = pixel[0];
  }
}

size_t RowLength(const ImageLayout& layout, size_t channels) {
  // Rounds up to whole bytes: 3 channels of 10 pixels at 8 bits give (240 + 7) / 8 = 30. A
  // negative depth counts as 0, or it would wrap to a huge length.
  return (channels * layout.width * std::max(layout.bits_per_component, 0) + 7) / 8;
}

}  // namespace

// The base class starts without data because m_selected does not exist yet, and m_selected takes
// its size from the base. The bitmap is read row by row later, so it must outlive this filter.
ChannelSelectedBitmapFilter::ChannelSelectedBitmapFilter(const ImageLayout& layout, ptrdiff_t stride,
                                                         const unsigned char* data, std::vector<int> channels)
    : StridedExtBufFilter(nullptr, 0, RowLength(layout, channels.size()), 0),
      m_layout(layout),
      m_bitmap_stride(stride),
      m_bitmap(data),
      m_channels(std::move(channels)),
      m_selected(m_row_length) {
  m_data = m_selected.data();  // every row passes through here
  m_num_rows = layout.height;
  ReadRow(0);
}

void ChannelSelectedBitmapFilter::ReadRow(uint32_t y) {
  // Process also comes here after the last row, and an image may have no rows; reading on would
  // leave the bitmap.
  if (y >= m_num_rows) return;
  const int bits = m_layout.bits_per_component;
  // Signed, so that a negative stride can walk up through the bitmap.
  const unsigned char* row = m_bitmap + static_cast<ptrdiff_t>(y) * m_bitmap_stride;
  if (bits == 16) {
    Select<2>(row, m_layout.width, m_layout.components, m_channels, m_selected.data());
  } else if (bits != 8) {
    QOX_REQUIRE_AS("m_original_bitmap.BPC() == 16 || m_original_bitmap.BPC() == 8", false,
                   "Unsupported bits per pixel in ChannelSelectedBitmapFilter");
  } else if (m_layout.components == 4 && m_channels == std::vector{2, 1, 0}) {
    // The same result as Select<1> for the channels 2, 1, 0, without a loop over channels.
    BGRAToRGB(row, m_layout.width, m_selected.data());
  } else {
    Select<1>(row, m_layout.width, m_layout.components, m_channels, m_selected.data());
  }
}

size_t ChannelSelectedBitmapFilter::Process() {
  const size_t size = StridedExtBufFilter::Process();
  // Comes after the base's Process, since m_row must already name the next row when the buffer is
  // overwritten.
  ReadRow(m_row);
  return size;
}

void ChannelSelectedBitmapFilter::Reset() {
  StridedExtBufFilter::Reset();
  ReadRow(0);
}

std::unique_ptr<Filter> ChannelSelectedBitmapFilter::CreateInputIterator() {
  return std::make_unique<ChannelSelectedBitmapFilter>(m_layout, m_bitmap_stride, m_bitmap, m_channels);
}

}  // namespace qox::Filters
